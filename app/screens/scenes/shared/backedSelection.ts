// Editing a group selects it. Who opens the editor hands it what was selected before, to be selected again at its end.

import {useState} from 'react';
import {useStore} from 'react-redux';
import type {Actions} from '../../../cloud/actions';
import {findSameGroup} from '../../../common/groupQueries';
import type {MeshGroup, MeshNode} from '../../../common/records';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';

export interface BackedSelection {
  groupSelectedBacked?: MeshGroup;
  nodeSelectedBacked?: MeshNode;
  /** selected once the edited one is deleted, where that stays selected otherwise */
  groupAfterDeletion?: MeshGroup;
}

/** What is selected as the page opens. */
export function useBackedSelection(): BackedSelection {
  const {getState} = useStore<RootState>();
  const [backed] = useState(() => {
    const {meshGroupSelected: groupSelectedBacked, nodeSelected: nodeSelectedBacked} = getState().device;
    return {groupSelectedBacked, nodeSelectedBacked};
  });
  return backed;
}

/** Selects the same group and node as they are by now; one that is gone leaves the selection as it is. */
export function restoreSelection(state: RootState, actions: Actions, backed: BackedSelection): void {
  const {mesh, nodesFetched} = viewOf(state);
  const group = backed.groupSelectedBacked && findSameGroup(mesh?.b_screen_groups, backed.groupSelectedBacked);
  const node = nodesFetched.find(({m}) => m === backed.nodeSelectedBacked?.m);
  if (group) actions.selectMeshGroup(group);
  if (node) actions.selectMeshNode(node);
}
