// One group: its name, its lights, and its end.

import {useDeferredValue, useEffect, useRef, useState} from 'react';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {getNodesInGroup} from '../../../common/groupQueries';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshGroup} from '../../../common/records';
import {config} from '../../../configs/config';
import {type GroupPage, useGroupOnPage} from '../../../shell/useGroupOnPage';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {OpenBlueTooth, Screen} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {isTelling} from '../../nodes/operations';
import {GroupHead, GroupTools} from './GroupHead';
import {askToDelete, type EditContext, saveName} from './groupEdits';
import {type MembersProps, MeshMembers} from './MeshMembers';
import {ServerMembers} from './ServerMembers';

interface VorentaGroupProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & MembersProps['navigation'] & GroupPage;
  route: {params?: {group?: MeshGroup}};
}

/**
 * Builds a new object on each call, so it needs shallowEqual in useSelector; without it every
 * change in the store would draw the page again.
 */
const pageState = (state: RootState) => {
  const {device, nodesFetched, isCloudCtrl} = viewOf(state);
  return {nodesFetched, isBluetoothOn: device.bluetoothEnabled, isCloudCtrl};
};

const noGroup = {name: ''} as MeshGroup;

export const LayoutComponent = ({navigation, route}: VorentaGroupProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {nodesFetched, isBluetoothOn, isCloudCtrl} = useSelector(pageState, shallowEqual);
  // The group from the route wins over the one selected in the store; the nameless one keeps the
  // page drawable when there is neither.
  const first = () => route.params?.group ?? getState().device.meshGroupSelected ?? noGroup;
  const {group, held, isOver} = useGroupOnPage(first, navigation);

  const [name, setName] = useState(group.name);
  const [search, setSearch] = useState('');
  // A thousand lights are searched behind what is typed.
  const searched = useDeferredValue(search);
  const [isAdding, setAdding] = useState(false);
  const [isWorking, setBusy] = useState(false);
  // Whoever comes back finds what the page has begun. What an earlier run of the app has left may wait for a link for ever.
  const isBusy = isWorking || (!!group.joining?.length && isTelling(actions));
  // Made once and kept, while `group()` reads `held.current` at the time of the call. Long-lived
  // users such as the server object thus see the current group.
  const [edits] = useState<EditContext>(() => ({getState, actions, group: () => held.current}));
  useHiddenTabBar(navigation);

  // The cleanup below belongs to an early render and would save the name from that time; the ref
  // gives it the last text typed.
  const typed = useRef(name);
  typed.current = name;
  useEffect(
    () => () => {
      // Leaving the page saves the name, except after a confirmed deletion. An unchanged name ends
      // inside saveName.
      if (!isOver.current) saveName(edits, typed.current);
    },
    [edits, isOver],
  );

  // This return has to stay below the hooks, which React needs in the same order on every render.
  if (!isBluetoothOn) {
    return (
      <Screen title={group.name} onBack={navigation.goBack}>
        <OpenBlueTooth />
      </Screen>
    );
  }

  // State is read at the time of typing. On a mesh that refuses edits the field keeps its old
  // text.
  const rename = (text: string) => {
    const {mesh, isCloudLogin} = viewOf(getState());
    if (!refusesEdits(mesh, isCloudLogin)) setName(text);
  };
  const remove = async () => {
    setBusy(true);
    await askToDelete(edits, () => {
      // Set before goBack, because closing the page runs the cleanup, which would otherwise rename
      // a group that is about to be deleted.
      isOver.current = true;
      navigation.goBack();
    });
    // The page is free again once the question to delete is up; it does not wait for the user's
    // choice.
    setBusy(false);
  };

  // The server cannot change a group that it has yet to learn of.
  const isByServer = isCloudCtrl && !!group.id;
  // Under the server its count decides, as the phone may not know all members; otherwise the nodes
  // known here do.
  const isEmpty = isByServer ? !group.totalCnt : !getNodesInGroup({group, nodesFetched}).length;
  const tools = <GroupTools {...{search, isBusy, isEmpty}} onSearch={setSearch} onAdd={() => setAdding(true)} />;
  // The list gets the deferred text, while the tools above keep the immediate one so that typing
  // stays fluent.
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
