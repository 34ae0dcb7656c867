// Members of a network that is not open, and may be gone from the phone: nobody else has their keys. Whoever wants to take
// one in lets it go first, over a link of its own into that network.

import {hexToBytes} from '@noble/ciphers/utils.js';
import {random} from '../../platform/random';
import {isNode, isOfNetwork} from './beacon';
import type {ClaimNote} from './claimNotes';
import {type NetworkKeys, networkKeys} from './derive';
import {createLeaving} from './leaving';
import {createMemberLinks, type LinkParts} from './memberLinks';
import {createProxy} from './proxy';
import {createScan} from './scan';
import {createSearch} from './search';
import {createSession, type Session} from './session';
import type {Limit} from './turns';

/** No key of an application is needed to let a member go. */
const NO_KEY = '\0'.repeat(16);
/** The phone speaks as somebody new, whose numbers nobody has heard: from here on, this many addresses. */
const STRANGERS = 0x4000;

export function createFormerMembers({central}: Session, wake: LinkParts['wake']) {
  const members = new Map<string, {address: number; network: NetworkKeys}>();
  const networks = new Map<string, NetworkKeys>();

  return {
    /** These are offered from now on. */
    offer(notes: readonly ClaimNote[]): void {
      members.clear();
      for (const {mac, address, netKey} of notes) {
        if (!netKey) continue;
        // Hundreds may have left the same one.
        const network = networks.get(netKey) ?? networkKeys(hexToBytes(netKey));
        networks.set(netKey, network);
        members.set(mac, {address, network});
      }
    },
    /** Whether the device still shows the network that it was removed from. */
    isOne(mac: string, data: Uint8Array): boolean {
      const {address, network} = members.get(mac) ?? {};
      return !!network && (isOfNetwork(data, network) || isNode(data, address ?? 0, network));
    },

    /** Resolves when it has left. */
    async letGo({mac, address, deviceKey, netKey = ''}: ClaimNote, limit: Limit): Promise<void> {
      const session = createSession(central);
      const own = STRANGERS + Math.floor(random.fraction() * STRANGERS);
      session.setMesh([String.fromCharCode(...hexToBytes(netKey)), NO_KEY, own, [], 0, 0]);
      const search = createSearch(session, wake);
      const proxy = createProxy(session, search, () => false);
      const scan = createScan(session);
      const links = createMemberLinks(session, {proxy, search, scan, wake});
      try {
        const leave = createLeaving(session, {proxy, scan, links});
        await leave({mac, address, key: hexToBytes(deviceKey), mayLink: true}, limit);
      } finally {
        proxy.end();
        session.stop();
      }
    },
  };
}
