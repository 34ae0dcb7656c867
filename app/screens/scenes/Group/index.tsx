// One group: its name, icon and number, who is in it, and how its light strings hang together. Name, icon and number are
// saved when the page is left.

import {useEffect, useMemo, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {findSameGroup, getNodesInGroup} from '../../../common/groupQueries';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {viewOf} from '../../../mesh/runtime/view';
import {alerts} from '../../../platform/alerts';
import {margin, size, space} from '../../../shell/theme';
import {WToast} from '../../../shell/toasts/WToast';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {useLeaving} from '../../../shell/useLeaving';
import {BluetoothOff, Button, Card, Icon, Screen, Switch, Text} from '../../../shell/widgets';
import {ChoiceDialog} from '../../../shell/widgets/ChoiceDialog';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {MeshNodeList, type MeshNodeListProps} from '../../nodes';
import {type BackedSelection, restoreSelection} from '../shared/backedSelection';
import {CascadeCanvas} from './CascadeCanvas';
import {AddDialog, IconDialog, MoveDialog} from './GroupDialogs';
import {GroupHead} from './GroupHead';
import {getGroupAddrSlash, groupAddrs, shownAddress} from './groupAddress';
import {draftOf, editOf, moveTargets, nodesToAdd} from './groupRules';
import {deleteGroup, moveNode} from './groupWork';
import {useCascade} from './useCascade';

interface GroupProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & NonNullable<MeshNodeListProps['navigation']> & {goBack(): void};
  route: {params?: BackedSelection};
}

const noGroups: readonly MeshGroup[] = [];
const noGroup = {name: '', b_program_lists: [] as MeshGroup['b_program_lists']} as MeshGroup;

const pageState = (state: RootState) => {
  const {mesh, device, nodesFetched, isCloudLogin} = viewOf(state);
  return {
    mesh,
    isCloudLogin,
    groups: mesh?.b_screen_groups ?? noGroups,
    nodesFetched,
    driver: device.meshModule,
    isBluetoothOn: device.bluetoothEnabled,
  };
};

const rowIcons = {
  iconEditNode: <Icon name="pencil-outline" />,
  iconMove2Group: <Icon name="swap-horizontal" />,
  iconDel4Group: <Icon name="minus-circle-outline" />,
};
const powerIcons = {iconOpen: <Icon name="lightbulb" />, iconClose: <Icon name="lightbulb-outline" />};

type Open = 'icon' | 'number' | 'add' | {node: MeshNode};

export const LayoutComponent = ({navigation, route}: GroupProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {mesh, isCloudLogin, groups, nodesFetched, driver, isBluetoothOn} = useSelector(pageState, shallowEqual);
  const held = useRef(getState().device.meshGroupSelected ?? groups[0] ?? noGroup);
  // One that was deleted elsewhere stays as it was last.
  held.current = findSameGroup(groups, held.current) ?? held.current;
  const group = held.current;
  const members = useMemo(() => getNodesInGroup({group, nodesFetched}), [group, nodesFetched]);
  const cascade = useCascade(group);

  const [draft, setDraft] = useState(() => draftOf(group, driver));
  const [storedName, setStoredName] = useState(group.name);
  if (storedName !== group.name) {
    setStoredName(group.name);
    setDraft({...draft, name: group.name});
  }
  const [open, setOpen] = useState<Open>();
  const close = () => setOpen(undefined);
  const lastTarget = useRef<string>(undefined);
  useHiddenTabBar(navigation);

  const isDeleted = useRef(false);
  useLeaving(navigation, () => {
    const now = findSameGroup(viewOf(getState()).mesh?.b_screen_groups, held.current);
    if (isDeleted.current || !now) return;
    const {request, refusal} = editOf(now, draft, {groups: viewOf(getState()).mesh?.b_screen_groups ?? [], driver});
    if (refusal) say(refusal, {about: now.name, isError: true});
    if (!request) return;
    held.current = {...now, name: request.newName ?? now.name};
    actions.saveMeshGroup(request);
  });
  const [backed] = useState(route.params ?? {});
  useEffect(() => () => restoreSelection(getState(), actions, backed), [getState, actions, backed]);

  if (!isBluetoothOn) return <BluetoothOff title={t('Group')} onBack={navigation.goBack} />;

  const work = {getState, actions};
  const change = (changed: Partial<typeof draft>) => {
    if (!refusesEdits(mesh, isCloudLogin)) setDraft({...draft, ...changed});
  };

  const remove = async () => {
    if (draft.name.trim() !== group.name || !findSameGroup(groups, group)) return say('NotDeleted');
    if (!(await deleteGroup(work, group))) return;
    isDeleted.current = true;
    restoreSelection(getState(), actions, backed);
    navigation.goBack();
  };
  const askToDelete = () => {
    if (refusesEdits(mesh, isCloudLogin)) return;
    const cascaded = group.is_cascaded ? `(${t('WillTryDiscascade')})` : '';
    const message = members.length ? t('RemoveDevicesFromGroupThenDeleteGroup') + cascaded : t('DeleteGroup');
    alerts.alert(t('Remind'), message, [{text: t('Cancel')}, {text: t('Confirm'), onPress: () => void remove()}]);
  };
  const share = () => {
    const message = t(group.id || group.is_all_group ? 'UpdateGroupOnServer' : 'CreateGroupOnServer');
    const upload = () =>
      void VorentaController.createOrUpdateOneGroup({actions, gatewaySn: mesh?.sn, groupSelected: group, nodesFetched});
    alerts.alert(t('Remind'), message, [{text: t('Cancel')}, {text: t('Confirm'), onPress: upload}]);
  };
  const targets = moveTargets(group, groups);
  const remindMe = ({n, a}: MeshNode) => {
    WToast.show({data: n, backgroundColor: '#666666', position: 'top'});
    if (getState().device.connected && a) driver?.remind({meshAddress: a});
  };

  const {hwGroupAddrEditOnly} = config;
  const isFixed = group.is_all_group || !!group.id;
  const canCascade = config.cascadeNodes && !!driver?.cascadeLightStringGroup;
  const controls = () => {
    if (cascade.isOn) {
      return (
        <>
          <Text color="barSoft" style={styles.words}>
            {t('DragToModifyLayout')}
          </Text>
          <Button label={t('Save')} onPress={cascade.save} busy={cascade.isSaving} />
        </>
      );
    }
    if (hwGroupAddrEditOnly) {
      return (
        <>
          <Text color="barSoft" style={styles.words}>
            {t('GroupAddress')}
          </Text>
          <Button
            kind="smallOnWall"
            label={getGroupAddrSlash(group.group_address, draft.number ?? 0)}
            onPress={() => setOpen('number')}
          />
        </>
      );
    }
    return (
      <>
        {(!group.is_all_group || !!group.id) && (
          <Button
            kind="smallOnWall"
            icon="share-variant-outline"
            label={t('Share')}
            onPress={share}
            disabled={!mesh?.sn}
          />
        )}
        {!group.is_all_group && (
          <Button kind="smallOnWall" icon="plus" label={t('AddDevices')} onPress={() => setOpen('add')} />
        )}
      </>
    );
  };

  return (
    <Screen
      title={t('Group')}
      onBack={navigation.goBack}
      right={isFixed ? undefined : {image: 'trash-can-outline', label: t('DeleteGroup'), onPress: askToDelete}}
    >
      <GroupHead
        group={group}
        icon={draft.icon}
        onIcon={() => setOpen('icon')}
        address={shownAddress(group.group_address, driver)}
        name={draft.name}
        onName={isFixed ? undefined : (name) => change({name})}
      />
      <View style={styles.controls}>{controls()}</View>
      <View style={styles.body}>
        {!hwGroupAddrEditOnly &&
          (cascade.isOn ? (
            <CascadeCanvas layout={cascade.layout} onDragRelease={cascade.onDragRelease} onPress={remindMe} />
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
                targets.length ? setOpen({node: node as MeshNode}) : say('PleaseAddSomeNewGroupFirst')
              }
              {...rowIcons}
              {...(config.ipfsBackend && powerIcons)}
            />
          ))}
      </View>
      {canCascade && (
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
      )}

      {open === 'icon' && (
        <IconDialog
          icon={draft.icon}
          onClose={close}
          onChoose={(icon) => {
            change({icon});
            close();
          }}
        />
      )}
      {open === 'number' && driver && (
        <ChoiceDialog
          visible
          title={t('SelectOneAddress')}
          options={groupAddrs(driver).map((key) => ({key, label: String(key)}))}
          chosen={draft.number}
          onClose={close}
          onChoose={(number) => {
            change({number});
            close();
          }}
        />
      )}
      {open === 'add' && (
        <AddDialog group={group} nodes={nodesToAdd(group, {groups, nodesFetched})} {...{navigation}} onClose={close} />
      )}
      {typeof open === 'object' && (
        <MoveDialog
          targets={targets}
          first={lastTarget.current}
          onClose={close}
          onApply={(target) => {
            close();
            lastTarget.current = target?.name;
            if (target) void moveNode(work, group, open.node, target);
          }}
        />
      )}
    </Screen>
  );
};

const styles = StyleSheet.create({
  controls: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: space.s,
    paddingHorizontal: margin.page,
    paddingBottom: space.s,
  },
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
