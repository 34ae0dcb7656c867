import {config} from '../../configs/config';
import type {ClaimContext} from './context';

const FIRST_PAGE = 10;

/** Reads as many groups as are known. `done` is called with and without an answer. */
export function readGroups({view, actions}: Pick<ClaimContext, 'view' | 'actions'>, done?: () => void): void {
  const {oldAppServerAddr, oldAppLoginName} = config;
  const pageSize = Math.max(FIRST_PAGE, view().mesh?.b_screen_groups.length ?? 0);
  actions.updateDisGroup({pageSize}, {oldAppServerAddr, oldAppLoginName}, done, done);
}

/** Learns from the server what it has made of a claim: the network, and then the groups. */
export const readBack = (context: Pick<ClaimContext, 'view' | 'actions'>): void =>
  context.actions.getDevConfig({meshCloudId: context.view().mesh?.cloudId, resolved: () => readGroups(context)});
