// Lamps act on a group's command only when they listen to its address. Apps that work through the cloud leave it to the
// server to tell them.

import {type Cloud, isLight} from './cloud';
import type {Node} from './state';

function differences({state}: Cloud, networkId: number) {
  const groups = state.groups.filter((group) => group.addresses[networkId]);
  return state.nodes
    .filter((node) => node.networkId === networkId && isLight(node))
    .flatMap((node): [Node, number, boolean][] => {
      const wanted = groups
        .filter(({lightIds}) => lightIds.includes(node.id))
        .map((group) => group.addresses[networkId]);
      const missing = wanted.filter((address) => !node.listensTo.includes(address));
      const surplus = node.listensTo.filter((address) => !wanted.includes(address));
      return [
        ...missing.map((address): [Node, number, boolean] => [node, address, false]),
        ...surplus.map((address): [Node, number, boolean] => [node, address, true]),
      ];
    });
}

/** One lamp after the other; one that does not answer is tried again the next time. */
async function tell(cloud: Cloud, networkId: number) {
  const tried = new Set<string>();
  for (;;) {
    const next = differences(cloud, networkId).find(
      ([{id}, address, isRemoved]) => !tried.has(`${id} ${address} ${isRemoved}`),
    );
    if (!next || !cloud.gateways.reaches(networkId)) return;
    const [node, address, isRemoved] = next;
    tried.add(`${node.id} ${address} ${isRemoved}`);
    if (await cloud.gateways.setGroup(node, address, isRemoved)) {
      node.listensTo = isRemoved ? node.listensTo.filter((each) => each !== address) : [...node.listensTo, address];
      cloud.changed();
    }
  }
}

const running = new WeakMap<Cloud, Map<number, Promise<void>>>();

/** Ends when every lamp of the network that can be reached listens to its groups. */
export function syncGroups(cloud: Cloud, networkId: number): Promise<void> {
  const runs = running.get(cloud) ?? new Map<number, Promise<void>>();
  running.set(cloud, runs);
  const run = runs.get(networkId) ?? tell(cloud, networkId).finally(() => runs.delete(networkId));
  runs.set(networkId, run);
  return run;
}
