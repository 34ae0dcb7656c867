import type {ClaimContext} from './context';

/** `done` is called with and without an answer. */
export function readGroups({actions}: Pick<ClaimContext, 'actions'>, done?: () => void): void {
  actions.updateDisGroup({}, done, done);
}

/** Learns from the server what it has made of a claim: the network, and then the groups. */
export const readBack = (context: Pick<ClaimContext, 'view' | 'actions'>): void =>
  context.actions.getDevConfig({meshCloudId: context.view().mesh?.cloudId, resolved: () => readGroups(context)});
