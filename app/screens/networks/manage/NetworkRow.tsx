/*
 * Draws one network of a list: its name and device count, and below them its gateway if it has one
 * in use. The caller decides what a press does and passes in the tools beside either line, for
 * which `NetworkTool` gives the common look. The store is asked only whether the network is being
 * read just now.
 */
import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {isUnread} from '../../../common/meshQueries';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import type {MeshConfig} from '../../../common/records';
import {t} from '../../../configs/t';
import {type ColorName, colors, margin, radius, size, space} from '../../../shell/theme';
import {Icon, type IconName, MovingBar, Picture, Press, Text, TouchArea} from '../../../shell/widgets';
import {gatewaysInUse} from '../../../store/cloudFlags';
import {isBeingRead} from '../../../store/openNetwork';
import type {RootState} from '../../../store/rootReducer';

/**
 * Without `checked` the tool is a button; with it, even when false, it is a switch that tells its
 * position to screen readers.
 */
interface NetworkToolProps {
  icon: IconName;
  label: string;
  color?: ColorName;
  /**
   * Name of the colour behind the icon, looked up in the theme.
   */
  ground?: ColorName;
  /** for one that switches */
  checked?: boolean;
  onPress(): void;
}

/** A sign beside a network that does something with it. */
export const NetworkTool = ({icon, label, color = 'ink', ground = 'wall', checked, onPress}: NetworkToolProps) => (
  <Press
    role={checked === undefined ? 'button' : 'switch'}
    aria-checked={checked}
    label={label}
    onPress={onPress}
    style={styles.touch}
  >
    <View style={[styles.tile, {backgroundColor: colors[ground]}]}>
      <Icon name={icon} size={size.iconSmall} color={color} />
    </View>
  </Press>
);

interface NetworkRowProps {
  mesh: MeshConfig;
  isOpen: boolean;
  onPress(): void;
  /**
   * Goes to the whole row and to its words, as `onPress` does.
   */
  onLongPress?: () => void;
  /** beside the name, and beside the gateway */
  tools?: ReactNode;
  gatewayTools?: ReactNode;
}

/** A network with the number of its devices, and its gateway. */
export const NetworkRow = (props: NetworkRowProps) => {
  const {mesh, isOpen, onPress, onLongPress, tools, gatewayTools} = props;
  const {name} = mesh.c_client_config;
  const isReading = useSelector((state: RootState) => isBeingRead(state, mesh));
  // The nodes of an unread network are not counted; its stored total stands in, so a total of 12
  // shows as 12. Once it is read, only valid nodes count.
  const count = isUnread(mesh) ? mesh.lightTotalCnt : nodesOf(mesh).filter(isValid).length;
  // Just the first gateway is shown. With none, this is undefined: the second line and
  // `gatewayTools` are left out, and the spoken label ends after the word for devices.
  const [gateway] = gatewaysInUse(mesh);
  // Shared by the row and the words inside it, so that a touch beside the words does the same. The
  // words alone carry the label.
  const press = {onPress, onLongPress};
  return (
    <TouchArea {...press} style={styles.row}>
      <View style={styles.line}>
        <Press
          {...press}
          label={[`${name} ${count}`, t('Device'), gateway?.m].filter(Boolean).join(', ')}
          aria-current={isOpen || undefined}
          style={styles.words}
        >
          <View style={styles.line}>
            <View style={styles.start}>{isOpen && <Icon name="arrow-right" />}</View>
            <Text kind="name" numberOfLines={1} style={[styles.name, isOpen && styles.open]}>
              {name}
            </Text>
            {isReading && <MovingBar width={39} label={t('FetchingDataFromServer')} />}
            <Text kind="count">{count}</Text>
          </View>
        </Press>
        {tools}
      </View>
      {gateway && (
        <View style={styles.line}>
          <View style={styles.start} />
          <Picture name="device-gateway" width={28} height={28} />
          <Text kind="second" color="soft" style={styles.words}>
            {gateway.m}
          </Text>
          {gatewayTools}
        </View>
      )}
    </TouchArea>
  );
};

const TILE = 36;

/**
 * `start` keeps its width without the arrow, so names line up whether or not their network is
 * open, and the gateway's picture begins below the name.
 */
const styles = StyleSheet.create({
  row: {paddingHorizontal: margin.card - 4, paddingVertical: space.s},
  line: {flexDirection: 'row', alignItems: 'center', gap: space.s, minHeight: size.touch},
  start: {width: size.icon},
  words: {flex: 1},
  name: {flex: 1},
  open: {fontWeight: '700'},
  touch: {alignItems: 'flex-end'},
  tile: {width: TILE, height: TILE, borderRadius: radius.tile, alignItems: 'center', justifyContent: 'center'},
});
