// Takes a device into the mesh, from the first word to the last key, and lets it go again where that fails.

import {hexToBytes} from '@noble/ciphers/utils.js';
import type {StackClaim, StackDevice} from '../../platform/meshStack/types';
import {claimTimes} from '../claimTimes';
import {NeedsRestart, NotHeard} from '../driverFailure';
import {NodeInfo} from '../nodeInfo';
import {elementsIn} from './addresses';
import type {ClaimNote} from './claimNotes';
import type {KeptLink} from './keptLink';
import type {LostMembers} from './lostMembers';
import type {createMemberLinks, LinkParts} from './memberLinks';
import {configure} from './newMember';
import type {Session} from './session';
import {HEARD_MS, takeIn} from './takingIn';
import {type Limit, within} from './turns';

/** A claim that is stopped ends by then, also with slow connections, or the device is silent. */
const FINISHED_MS = 5000;

interface Parts extends Pick<LinkParts, 'proxy' | 'scan'> {
  links: ReturnType<typeof createMemberLinks>;
  lost: LostMembers;
  kept: KeptLink;
  letGo(note: ClaimNote, limit: Limit): Promise<void>;
  /** Ends every link that work on this device may wait for. */
  breakOff(mac: string): void;
  /** The device was given all that it needs. */
  joined(device: StackDevice): void;
}

export function createClaiming(session: Session, parts: Parts) {
  const {proxy, scan, lost, kept, letGo, breakOff, joined} = parts;
  let stopClaim: (() => void) | undefined;

  /**
   * The note of a device that belongs to the network already, though the app has no record of it. A member of another one
   * leaves that first.
   */
  async function earlierClaim(mac: string, address: number, limit: Limit): Promise<ClaimNote | undefined> {
    const left = await lost.noteAt(mac);
    const isOfThis = left !== undefined && lost.isOfThisNetwork(left);
    if (!left || !(isOfThis || left.netKey)) return undefined;
    if ((left.hasLeft && scan.wasNew(mac)) || (await scan.isNew(mac))) return undefined;
    if (!isOfThis) {
      await proxy.drop();
      await lost.letFormerGo(left, limit);
      return undefined;
    }
    if (left.address === address) return left;
    // The app has forgotten since which address it had chosen. A device that cannot leave is welcome as it is.
    return letGo(left, limit).then(
      () => undefined,
      (error) => {
        if (error instanceof NeedsRestart) return left;
        throw error;
      },
    );
  }

  async function claim(node: Record<string, unknown>, given: number[], ms: number): Promise<StackClaim> {
    const mac = String(node.macAddress).toUpperCase();
    const end = () => breakOff(mac);
    lost.inHand.add(mac);
    let note: ClaimNote | undefined;
    let isStopped = false;
    let hasJoined = false;
    /** Nothing has begun with the device: a claim that is stopped now has left no trace. */
    let isReaching = true;
    let finishing: ReturnType<typeof setTimeout> | undefined;
    let isOver = false;
    const breakItOff = () => {
      isOver = true;
      end();
    };
    const stopped = new Promise<never>((_, reject) => {
      stopClaim = () => {
        if (isStopped) return;
        isStopped = true;
        if (!isReaching) {
          finishing = setTimeout(breakItOff, FINISHED_MS);
          return;
        }
        end();
        reject(new Error('The claim was stopped.'));
      };
    });
    stopped.catch(() => undefined);
    try {
      return await within(ms, end, async (time) => {
        const limit = {...time, has: (needed = 0) => !isStopped && time.has(needed)};
        // Until the device is heard, the lamps of the house keep their link, unless that leads through it.
        const known = lost.addressOf(mac);
        if (proxy.node() === scan.idOf(mac) || (known !== undefined && proxy.speaker() === known)) await proxy.drop();
        await Promise.race([scan.expect(mac, HEARD_MS), stopped]);
        // A network that has members may have a new IV index, which the device must be told.
        if (session.devices.size && !session.numbers.isHeard()) await proxy.learnIndex();
        if (!kept.keep(mac)) await proxy.drop();
        const wanted = Number(node.meshAddress);
        const begun = () => {
          isReaching = false;
        };
        const earlier = await earlierClaim(mac, wanted, limit);
        const {isSilent, ...taken} = earlier
          ? {note: earlier, isSilent: true}
          : await takeIn(session, {mac, address: wanted}, {...parts, begun, noteDown: lost.noteDown}, limit);
        note = taken.note;
        begun();
        const {address, deviceKey, elementCnt} = note;
        // One that has joined is told the rest also when the claim was stopped, as long as it answers.
        const rest = {...time, has: (needed?: number) => !isOver && time.has(needed)};
        const composition = await configure(session, parts, note, {given, isSilent}, rest);
        const key = [...hexToBytes(deviceKey)];
        const info = NodeInfo.of(composition, address, key);
        const member = {
          meshAddress: address,
          elementCnt: Math.max(elementCnt, elementsIn(composition)),
          dhmKey: key,
          nodeInfo: info.toVCNodeInfo(),
        };
        joined({...member, macAddress: mac});
        hasJoined = true;
        return {...member, type: info.cpsData.pid, particular: {}, name: String(node.name ?? '')};
      });
    } catch (error) {
      const member = note;
      if (member) await lost.leaveBehind(member).catch(() => undefined);
      // Nobody may keep a device that no record of the app knows. One that is silent is told when the phone is linked again.
      const isSilent = error instanceof NotHeard || error instanceof NeedsRestart;
      if (member && !isStopped && !isSilent)
        await within(claimTimes.letGo, end, (limit) => letGo(member, limit)).catch(() => undefined);
      lost.inHand.delete(mac);
      throw error;
    } finally {
      clearTimeout(finishing);
      stopClaim = undefined;
      if (!hasJoined || !kept.keep()) await proxy.drop();
    }
  }

  return {claim, stopClaim: () => stopClaim?.()};
}
