// What the server has yet to learn: who has joined, who has left, and which groups there are, since it gave no answer.

import {tellGroups} from '../../cloud/vorenta/lateGroups';
import {tellReleases} from '../../cloud/vorenta/lateReleases';
import {withoutRefused} from '../../cloud/vorenta/withoutRefused';
import {getModelIdStringType} from '../../common/nodeKinds';
import type {MeshNode} from '../../common/records';
import {outcome} from '../../store/outcome';
import {isUnanswered} from '../../store/serverFailure';
import type {ClaimContext} from './context';
import {isRegistered, register} from './registration';

const MOST_AT_ONCE = 100;

/** A placeholder of the server's own is none of them. */
function unregistered(context: ClaimContext): MeshNode[] {
  const {mesh, nodesFetched, gateways, isCloudLogin} = context.view();
  if (!isCloudLogin || !mesh?.cloudId) return [];
  return [...nodesFetched, ...gateways].filter((node) => !isRegistered(context, mesh, node) && !node.if && node.k);
}

/** Rejects when it does not take all of it now. */
export async function tellServer(context: ClaimContext): Promise<void> {
  const {mesh} = context.view();
  // Another phone may have claimed them anew since: then the server's list gives its keys to the records here.
  if (unregistered(context).length) {
    await outcome(context.actions.getDevConfig, {meshCloudId: mesh?.cloudId, isUnasked: true});
  }
  const forgotten = unregistered(context);
  const failures: unknown[] = [];
  const note = (failure: unknown) => void failures.push(failure);
  for (const kind of new Set(forgotten.map((node) => getModelIdStringType({node})))) {
    const nodes = forgotten.filter((node) => getModelIdStringType({node}) === kind).slice(0, MOST_AT_ONCE);
    const add = async (part: readonly MeshNode[]) => {
      const ids = await register(context, mesh, part);
      context.actions.saveMeshNodes(part.map(({m}, place) => ({m, id: ids[place]})));
    };
    await withoutRefused(add, note)(nodes);
  }
  await tellReleases(context).catch(note);
  await tellGroups(context).catch(note);
  // Who was silent may answer soon, whatever was refused.
  if (failures.length) throw failures.find(isUnanswered) ?? failures[0];
}
