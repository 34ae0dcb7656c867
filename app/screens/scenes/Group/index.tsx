// One group: its name, icon and number, who is in it, and how its light strings hang together.

import {useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {margin, size, space} from '../../../shell/theme';
import type {GroupPage} from '../../../shell/useGroupOnPage';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {BluetoothOff, Card, Icon, ListFrame, Screen, Switch, Text} from '../../../shell/widgets';
import {ChoiceDialog} from '../../../shell/widgets/ChoiceDialog';
import {say} from '../../../utils/say';
import {MeshNodeList, type MeshNodeListProps} from '../../nodes';
import type {BackedSelection} from '../shared/backedSelection';
import {CascadeCanvas} from './CascadeCanvas';
import {GroupControls} from './GroupControls';
import {AddDialog, IconDialog, MoveDialog} from './GroupDialogs';
import {GroupHead} from './GroupHead';
import {groupAddrs, shownAddress} from './groupAddress';
import {nodesToAdd} from './groupRules';
import {useCascade} from './useCascade';
import {useGroup} from './useGroup';

interface GroupProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & NonNullable<MeshNodeListProps['navigation']> & GroupPage;
  route: {params?: BackedSelection};
}

const rowIcons = {
  iconEditNode: <Icon name="pencil-outline" />,
  iconMove2Group: <Icon name="swap-horizontal" />,
  iconDel4Group: <Icon name="minus-circle-outline" />,
};
const powerIcons = {iconOpen: <Icon name="lightbulb" />, iconClose: <Icon name="lightbulb-outline" />};

type Open = 'icon' | 'number' | 'add' | {node: MeshNode};

export const LayoutComponent = ({navigation, route}: GroupProps) => {
  const [backed] = useState(route.params ?? {});
  const open = useGroup(navigation, backed);
  const {group, groups, members, nodesFetched, driver, draft, change, targets} = open;
  const cascade = useCascade(group);
  const [dialog, setDialog] = useState<Open>();
  const close = () => setDialog(undefined);
  const choose = (changed: Partial<typeof draft>) => {
    change(changed);
    close();
  };
  const lastTarget = useRef<string>(undefined);
  useHiddenTabBar(navigation);

  if (!open.isBluetoothOn) return <BluetoothOff title={t('Group')} onBack={navigation.goBack} />;

  const isFixed = group.is_all_group || !!group.id;
  const canCascade = config.cascadeNodes && !!driver?.cascadeLightStringGroup;
  return (
    <Screen
      title={t('Group')}
      onBack={navigation.goBack}
      right={isFixed ? undefined : {image: 'trash-can-outline', label: t('DeleteGroup'), onPress: open.askToDelete}}
    >
      <ListFrame
        head={
          <>
            <GroupHead
              group={group}
              icon={draft.icon}
              onIcon={() => setDialog('icon')}
              address={shownAddress(group.group_address, driver)}
              name={draft.name}
              onName={isFixed ? undefined : (name) => change({name})}
            />
            <GroupControls
              {...{group, draft, cascade}}
              share={open.share}
              onNumber={() => setDialog('number')}
              onAdd={() => setDialog('add')}
            />
          </>
        }
        foot={
          canCascade && (
            <Card style={styles.cascade}>
              <Text kind="strong" style={styles.words}>
                {t('ForCascade')}
              </Text>
              <Switch
                label={t('ForCascade')}
                value={cascade.isOn}
                running={cascade.isSaving}
                disabled={cascade.isSaving}
                onChange={(toOn) => void cascade.switchTo(toOn)}
              />
            </Card>
          )
        }
      >
        <View style={styles.body}>
          {!config.hwGroupAddrEditOnly &&
            (cascade.isOn ? (
              <CascadeCanvas layout={cascade.layout} onDragRelease={cascade.onDragRelease} onPress={open.remind} />
            ) : (
              <MeshNodeList
                // A list holds its group by the name.
                key={group.name}
                isClaimed
                noCheckBox
                showMeshAddress
                group={group}
                nodesInGroup={members}
                navigation={navigation}
                moveNode2Group={(node) =>
                  targets.length ? setDialog({node: node as MeshNode}) : say('PleaseAddSomeNewGroupFirst')
                }
                {...rowIcons}
                {...(config.ipfsBackend && powerIcons)}
              />
            ))}
        </View>
      </ListFrame>

      {dialog === 'icon' && <IconDialog icon={draft.icon} onClose={close} onChoose={(icon) => choose({icon})} />}
      {dialog === 'number' && driver && (
        <ChoiceDialog
          visible
          title={t('SelectOneAddress')}
          options={groupAddrs(driver).map((key) => ({key, label: String(key)}))}
          chosen={draft.number}
          onClose={close}
          onChoose={(number) => choose({number})}
        />
      )}
      {dialog === 'add' && (
        <AddDialog group={group} nodes={nodesToAdd(group, {groups, nodesFetched})} {...{navigation}} onClose={close} />
      )}
      {typeof dialog === 'object' && (
        <MoveDialog
          targets={targets}
          first={lastTarget.current}
          onClose={close}
          onApply={(target) => {
            close();
            lastTarget.current = target?.name;
            if (target) open.move(dialog.node, target);
          }}
        />
      )}
    </Screen>
  );
};

const styles = StyleSheet.create({
  words: {flex: 1},
  body: {flex: 1, minHeight: 0},
  cascade: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: size.field,
    margin: margin.page,
    paddingVertical: space.s,
  },
});
