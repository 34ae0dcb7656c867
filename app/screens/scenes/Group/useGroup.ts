// The group that the page is about, and what is done to it. Name, icon and number are a draft until the page is left.

import {useEffect, useMemo, useState} from 'react';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {renameGroup} from '../../../cloud/vorenta/uploadGroup';
import {findSameGroup, getNodesInGroup} from '../../../common/groupQueries';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {WToast} from '../../../shell/toasts/WToast';
import {type GroupPage, useGroupOnPage} from '../../../shell/useGroupOnPage';
import {useLeaving} from '../../../shell/useLeaving';
import {cloudFlags} from '../../../store/cloudFlags';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';
import {type BackedSelection, restoreSelection} from '../shared/backedSelection';
import {draftOf, editOf, moveTargets} from './groupRules';
import {ask, askToDelete, deleteGroup, moveNode} from './groupWork';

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

type Navigation = Parameters<typeof useLeaving>[0] & GroupPage;

export function useGroup(navigation: Navigation, backed: BackedSelection) {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {mesh, isCloudLogin, groups, nodesFetched, driver, isBluetoothOn} = useSelector(pageState, shallowEqual);
  const work = {getState, actions};

  const first = () => getState().device.meshGroupSelected ?? groups[0] ?? noGroup;
  const {group, held, isOver} = useGroupOnPage(first, navigation);
  const members = useMemo(() => getNodesInGroup({group, nodesFetched}), [group, nodesFetched]);

  const [draft, setDraft] = useState(() => draftOf(group, driver));
  const [storedName, setStoredName] = useState(group.name);
  if (storedName !== group.name) {
    setStoredName(group.name);
    setDraft({...draft, name: group.name});
  }

  useLeaving(navigation, () => {
    const present = viewOf(getState()).mesh?.b_screen_groups ?? noGroups;
    const now = findSameGroup(present, held.current);
    if (isOver.current || !now) return;
    const {request, refusal} = editOf(now, draft, {groups: present, driver});
    if (refusal) say(refusal, {about: now.name, isError: true});
    if (!request) return;
    held.current = {...now, name: request.newName ?? now.name};
    renameGroup({actions, isCloudLogin: cloudFlags(getState()).isCloudLogin}, now, request);
  });
  useEffect(() => () => restoreSelection(getState(), actions, backed), [getState, actions, backed]);

  async function remove(): Promise<void> {
    if (draft.name.trim() !== group.name) return say('NotDeleted');
    isOver.current = true;
    if (!(await deleteGroup(work, group))) {
      isOver.current = false;
      return;
    }
    restoreSelection(getState(), actions, {groupSelectedBacked: backed.groupAfterDeletion, ...backed});
    navigation.goBack();
  }

  return {
    group,
    groups,
    members,
    nodesFetched,
    driver,
    isBluetoothOn,
    draft,
    /** the groups that a member may move to */
    targets: moveTargets(group, groups),

    change(changed: Partial<typeof draft>): void {
      if (!refusesEdits(mesh, isCloudLogin)) setDraft({...draft, ...changed});
    },
    askToDelete(): void {
      if (!refusesEdits(mesh, isCloudLogin)) askToDelete(group, members, () => void remove());
    },
    /** Nothing while the mesh has no name that a server knows. */
    share: mesh?.sn
      ? () =>
          ask(t(group.id || group.is_all_group ? 'UpdateGroupOnServer' : 'CreateGroupOnServer'), () => {
            const request = {actions, gatewaySn: mesh.sn, groupSelected: group, nodesFetched};
            void VorentaController.createOrUpdateOneGroup(request);
          })
      : undefined,
    /** The lamp shows itself, and its name stands on the page for a moment. */
    remind({n, a}: MeshNode): void {
      WToast.show({data: n, backgroundColor: '#666666', position: 'top'});
      if (getState().device.connected && a) driver?.remind({meshAddress: a});
    },
    move: (node: MeshNode, target: MeshGroup) => void moveNode(work, group, node, target),
  };
}

export type OpenGroup = ReturnType<typeof useGroup>;
