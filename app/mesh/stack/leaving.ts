// A member leaves the network. That it has answered is no proof: some do so over their own link, and stay.

import {t} from '../../configs/t';
import {sleepMs, sleepWhile} from '../../utils/timing';
import {NeedsRestart, NotHeard} from '../driverFailure';
import {LinkEnded} from './bearer';
import {createConfiguration} from './configuration';
import type {createMemberLinks, LinkParts} from './memberLinks';
import type {Session} from './session';
import type {Limit} from './turns';

const TRIES = 3;
/** Whoever leaves ends its link at once. */
const FAREWELL_MS = 2000;
const LOOK_MS = 50;
const LISTEN_MS = 8000;

interface Leaving {
  mac: string;
  address: number;
  key: Uint8Array;
  /** Without a link into the mesh, or where that proves nothing, there may be another one. */
  mayLink: boolean;
}

export function createLeaving(
  session: Session,
  {proxy, scan, links}: Pick<LinkParts, 'proxy' | 'scan'> & {links: ReturnType<typeof createMemberLinks>},
) {
  const hasEnded = async (address: number): Promise<boolean> => {
    await sleepWhile(() => proxy.speaker() === address, FAREWELL_MS, LOOK_MS);
    return proxy.endedBy() === address;
  };

  /** Resolves when the device has left, and rejects when it may still be a member. */
  return async function leave({mac, address, key, mayLink}: Leaving, limit: Limit): Promise<void> {
    session.deviceKeys.set(address, {key});
    const node = createConfiguration(session, {address, key: {key}});
    // A phone that has begun many scans lets the next one wait, for longer than an answer is worth.
    const isFree = async () => {
      if (!mac || !limit.has()) return false;
      return Promise.race([scan.isNew(mac).catch(() => false), sleepMs(LISTEN_MS).then(() => false)]);
    };
    let isOwnLink = false;

    /** Gives whether it has left; rejects without an answer. */
    async function tell(): Promise<boolean> {
      const isItself = proxy.speaker() === address;
      await node.reset();
      limit.letFinish?.();
      return !isItself || (await hasEnded(address)) || (await isFree());
    }
    async function tellUntilAnswered(): Promise<boolean> {
      for (let attempt = 1; ; attempt++) {
        try {
          if (!session.isLinked()) {
            if (!mayLink) throw new LinkEnded('The link to the mesh was lost.');
            // It may have left already, or its last answer was lost.
            if (await isFree()) return true;
            isOwnLink = true;
            await links.toItself(mac, address, limit);
          }
          return await tell();
        } catch (error) {
          if (await isFree()) return true;
          if (attempt === TRIES || !limit.has()) throw error;
          // The node that the phone is linked to may not hear it, while the phone does. Else the others keep their link.
          if (!mayLink || attempt < TRIES - 1 || !session.isLinked()) continue;
          if (!(await links.isNear(mac, address))) throw new NotHeard();
          await proxy.drop();
        }
      }
    }

    try {
      if (await tellUntilAnswered()) return;
      isOwnLink = mayLink;
      // Told through another member, it does leave.
      if (mayLink && (await links.toAnother(mac, address, limit)) && (await tell().catch(isFree))) return;
      // Where nobody hears it as a member any more, it has left in its own time.
      if (mac && !(await links.isNear(mac, address))) return;
      throw new NeedsRestart(t('DeviceHasNotLeftTheMesh'));
    } finally {
      if (isOwnLink) await proxy.drop();
    }
  };
}
