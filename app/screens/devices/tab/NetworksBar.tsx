/*
 * Draws the bar that names the current network, lets the user switch to another and offers a menu
 * to add, delete or rename. It keeps no state of its own: the networks come in as props, each
 * choice goes out through a callback, and only the names of hidden networks are read from the
 * store. The picker works with network keys, so a switch reports a key, while locking and renaming
 * hand over the whole mesh. A current network without sn gets no menu.
 */
import {StyleSheet, useWindowDimensions, View} from 'react-native';
import {useSelector} from 'react-redux';
import {careAboutNoEditable} from '../../../common/meshQueries';
import {networkKey} from '../../../common/networkKey';
import type {MeshConfig} from '../../../common/records';
import {t} from '../../../configs/t';
import {namesOfHidden} from '../../../shell/lostNetworks';
import {colors, margin, radius, shadow, size, space} from '../../../shell/theme';
import {EasyCustomPicker, Icon, Menu, Picture, Press, Text, useLargeType, useLying} from '../../../shell/widgets';

interface NetworksBarProps {
  /** the current one */
  mesh?: MeshConfig;
  /** those to choose from */
  meshs: readonly MeshConfig[];
  isCloudLogin: boolean;
  onSwitch(key: string): void;
  onLock(mesh: MeshConfig): void;
  onAdd(): void;
  onDelete(): void;
  /**
   * Gets the mesh that was drawn, unlike onAdd and onDelete, which get nothing.
   */
  onRename(mesh: MeshConfig): void;
}

/** More options than this scroll. */
const OPTIONS_SHOWN = 6;
/**
 * In points, and set only when the list is longer than OPTIONS_SHOWN: 7 options get this fixed
 * height, 6 take the height they need.
 */
const OPTIONS_HEIGHT = 255;

/**
 * The switch stands for being editable, so it is checked when the mesh is not locked. It takes the
 * place of the plain gateway picture only where careAboutNoEditable holds for the mesh; an
 * unlocked one shows that same picture, but can be pressed.
 */
const Lock = ({isLocked, onPress}: {isLocked: boolean; onPress(): void}) => (
  <Press role="switch" label={t('Edit')} aria-checked={!isLocked} onPress={onPress} style={styles.lock}>
    {isLocked ? (
      <View style={styles.badge}>
        <Icon name="lock" size={size.iconSmall} />
      </View>
    ) : (
      <Picture name="device-gateway" width={28} height={28} />
    )}
  </Press>
);

/** Whoever has set up networks without a server looks for them here too. */
const Elsewhere = ({names}: {names: string}) => (
  <View style={styles.elsewhere}>
    <Text kind="second" color="soft">{`${t('ServerlessMode')}: ${names}`}</Text>
  </View>
);

/** Which network is open, the others, and what can be done with it. */
export const NetworksBar = (props: NetworksBarProps) => {
  const {mesh, meshs, isCloudLogin, onSwitch, onLock} = props;
  // Sizes the name box and the list of options: on a window 360 wide the box takes 180 beside the
  // menu, or 288 when the current network has no sn and thus no menu. The list of options is half
  // the window wide, here 180.
  const {width} = useWindowDimensions();
  // Lying down, or with large type, the box fills the room that is left in the bar instead of
  // taking a share of the window.
  const isLying = useLying();
  const isLarge = useLargeType();
  // When this is empty, the picker gets no footer at all.
  const hidden = useSelector(namesOfHidden);
  // Leaves out networks without sn and maps the others in one pass. The value must come from
  // networkKey, as itemValue does, or the picker could not match the current network to its
  // option.
  const options = meshs.flatMap((each) => (each.sn ? {label: each.c_client_config.name, value: networkKey(each)} : []));
  return (
    <View style={styles.bar}>
      <View style={[styles.box, isLying || isLarge ? styles.grow : {width: width * (mesh?.sn ? 0.5 : 0.8)}]}>
        {mesh && careAboutNoEditable({mesh, isCloudLogin}) ? (
          <Lock isLocked={!!mesh.noEditable} onPress={() => onLock(mesh)} />
        ) : (
          <Picture name="device-gateway" width={28} height={28} />
        )}
        <EasyCustomPicker
          // With a new name or network it begins anew.
          key={`${mesh && networkKey(mesh)} ${mesh?.c_client_config.name}`}
          label={t('SwitchMesh')}
          options={options}
          itemValue={mesh && networkKey(mesh)}
          showsValueOnly
          renderFooter={hidden ? () => <Elsewhere names={hidden} /> : undefined}
          fieldPlaceholderText={t('SwitchMesh')}
          onChange={(option) => option && onSwitch(option.value)}
          styleFieldContainer={styles.field}
          styleFieldLabel={styles.name}
          styleModalContainer={[{width: width / 2}, options.length > OPTIONS_SHOWN && {height: OPTIONS_HEIGHT}]}
        />
      </View>
      {mesh?.sn && (
        <Menu
          label={t('More')}
          items={[
            {text: t('AddMesh'), onPress: props.onAdd},
            {text: t('DeleteMesh'), onPress: props.onDelete},
            {text: t('RenameMesh'), onPress: () => props.onRename(mesh)},
          ]}
        />
      )}
    </View>
  );
};

/**
 * In field, minWidth 0 lets a long name shrink within the box instead of widening it. The badge
 * has a radius of half its side, which makes it a circle.
 */
const styles = StyleSheet.create({
  bar: {flexDirection: 'row', alignItems: 'center', gap: space.s, paddingHorizontal: margin.page, paddingTop: 10},
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: size.field,
    paddingLeft: space.m,
    borderRadius: radius.pill,
    backgroundColor: colors.surface,
    boxShadow: shadow.card,
  },
  grow: {flex: 1},
  lock: {alignItems: 'center', marginLeft: -space.s},
  badge: {
    width: 32,
    height: 32,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.warning,
  },
  field: {
    flex: 1,
    minWidth: 0,
    // Leaves the name that is proposed for a new network one line on a small phone.
    gap: space.xs,
    paddingLeft: space.s,
    paddingRight: space.xs,
    borderWidth: 0,
    backgroundColor: 'transparent',
  },
  name: {fontWeight: '500'},
  elsewhere: {
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
  },
});
