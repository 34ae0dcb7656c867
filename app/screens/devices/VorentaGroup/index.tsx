// One group: its name, its lights, and its end.

import {useDeferredValue, useEffect, useRef, useState} from 'react';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {findSameGroup, getNodesInGroup} from '../../../common/groupQueries';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshGroup} from '../../../common/records';
import {config} from '../../../configs/config';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {OpenBlueTooth, Screen} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {GroupHead, GroupTools} from './GroupHead';
import {askToDelete, type EditContext, saveName} from './groupEdits';
import {type MembersProps, MeshMembers} from './MeshMembers';
import {ServerMembers} from './ServerMembers';

interface VorentaGroupProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & MembersProps['navigation'] & {goBack(): void};
  route: {params?: {group?: MeshGroup}};
}

const pageState = (state: RootState) => {
  const {mesh, device, nodesFetched, isCloudCtrl} = viewOf(state);
  return {
    nodesFetched,
    groups: mesh?.b_screen_groups,
    selected: device.meshGroupSelected,
    isBluetoothOn: device.bluetoothEnabled,
    isCloudCtrl,
  };
};

const noGroup = {name: ''} as MeshGroup;

export const LayoutComponent = ({navigation, route}: VorentaGroupProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {groups, nodesFetched, selected, isBluetoothOn, isCloudCtrl} = useSelector(pageState, shallowEqual);
  const held = useRef<MeshGroup>(undefined);
  // One that was deleted elsewhere stays as it was last.
  const before = held.current ?? route.params?.group ?? selected ?? noGroup;
  held.current = findSameGroup(groups, before) ?? before;
  const group = held.current;

  const [name, setName] = useState(group.name);
  const [search, setSearch] = useState('');
  // A thousand lights are searched behind what is typed.
  const searched = useDeferredValue(search);
  const [isAdding, setAdding] = useState(false);
  const [isWorking, setBusy] = useState(false);
  // Whoever comes back finds what the page has begun, also after a restart: it goes on when the phone is linked. Without the
  // group, the lamps would listen to an address that the next one gets.
  const isBusy = isWorking || !!group.joining?.length;
  const [edits] = useState<EditContext>(() => ({getState, actions, group: () => held.current ?? noGroup}));
  useHiddenTabBar(navigation);

  const typed = useRef(name);
  typed.current = name;
  const isDeleted = useRef(false);
  useEffect(
    () => () => {
      if (!isDeleted.current) saveName(edits, typed.current);
    },
    [edits],
  );

  if (!isBluetoothOn) {
    return (
      <Screen title={group.name} onBack={navigation.goBack}>
        <OpenBlueTooth />
      </Screen>
    );
  }

  const rename = (text: string) => {
    const {mesh, isCloudLogin} = viewOf(getState());
    if (!refusesEdits(mesh, isCloudLogin)) setName(text);
  };
  const remove = async () => {
    setBusy(true);
    await askToDelete(edits, () => {
      isDeleted.current = true;
      navigation.goBack();
    });
    setBusy(false);
  };

  // The server cannot change a group that it has yet to learn of.
  const isByServer = isCloudCtrl && !!group.id;
  const isEmpty = isByServer ? !group.totalCnt : !getNodesInGroup({group, nodesFetched}).length;
  const tools = <GroupTools {...{search, isBusy, isEmpty}} onSearch={setSearch} onAdd={() => setAdding(true)} />;
  const members = {group, search: searched, tools, onClear: () => setSearch(''), isAdding, setAdding, isBusy, setBusy};
  return (
    <Screen name={name}>
      <GroupHead
        group={group}
        hasAddress={!isByServer && group.group_address !== config.groupAddress2GenLater}
        name={name}
        onName={rename}
        onNameEnd={() => setName(name.trim())}
        onBack={navigation.goBack}
        onDelete={remove}
        isBusy={isBusy}
      />
      {isByServer ? <ServerMembers {...members} edits={edits} /> : <MeshMembers {...members} navigation={navigation} />}
    </Screen>
  );
};
