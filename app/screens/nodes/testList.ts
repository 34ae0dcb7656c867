// For tests: a node list without its drawing, in the simulated building.

import {provide} from '../../platform/backing';
import type {Claiming} from '../../runtime/claims/testClaims';
import {pass} from '../../runtime/testPhone';
import {createNodeList} from './list/instance';
import type {MeshNodeListProps} from './list/props';

const SCAN_MS = 16_000;

export function openList({store, actions}: Pick<Claiming, 'store' | 'actions'>, props: MeshNodeListProps = {}) {
  provide({keepAwake: {activate: () => undefined, deactivate: () => undefined}});
  const {list, context, controls, follow} = createNodeList({
    getState: store.getState,
    actions,
    props: () => props,
  });
  return {
    list,
    controls,
    follow,
    async scan(): Promise<void> {
      void list.refreshMeshNodes();
      await pass(SCAN_MS);
    },
    /** Ticks by MAC; all that are listed when none is given. */
    tick(...macs: string[]): void {
      for (const node of list.getNodes()) if (!macs.length || macs.includes(node.m)) list.onCheckBox(node);
    },
    /** by MAC: what stands on the rows that a run has left */
    failures: () => Object.fromEntries(context.run.get().failures),
    /** by MAC: whose row looks like running, as it is told of a group */
    told: () => [...context.run.get().told],
    /** what the dialogs hold */
    state: context.own.get,
    type: context.own.set,
    ticked: () => list.getSelected().map(({m}) => m),
    /** Claims or removes to the end. */
    async run(): Promise<void> {
      void list.config();
      do await pass(1000);
      while (list.configing);
    },
  };
}
