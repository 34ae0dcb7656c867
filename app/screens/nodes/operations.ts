// What pages use of this room without its looks.

import type {Actions} from '../../cloud/actions';
import type {MeshGroup} from '../../common/records';
import type {RootState} from '../../store/rootReducer';
import {createNodeList} from './list/instance';
import type {MeshNodeListInstance} from './list/types';

interface Surroundings {
  getState(): RootState;
  actions: Actions;
  /** that members join and leave */
  group: MeshGroup;
}

/** What a list of members can do, where none is drawn. */
export const operationsOn = ({getState, actions, group}: Surroundings): MeshNodeListInstance =>
  createNodeList({getState, actions, props: () => ({isClaimed: true, group})}).list;
