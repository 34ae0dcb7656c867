// Takes devices into the mesh, lets them go, and puts them into groups: one after the other, as each needs the radio for itself.

import {hexToBytes} from '@noble/ciphers/utils.js';
import type {ModelSubscription, StackClaim, StackDevice} from '../../platform/meshStack/types';
import {uptime} from '../../platform/uptime';
import {claimTimes} from '../claimTimes';
import {createClaiming} from './claiming';
import type {ClaimNote, NoteStore} from './claimNotes';
import {createConfiguration} from './configuration';
import {createKeptLink} from './keptLink';
import {createLeaving} from './leaving';
import {createLostMembers} from './lostMembers';
import {createMemberLinks, type LinkParts} from './memberLinks';
import type {Session} from './session';
import {createTidying} from './tidying';
import {createTurns, type Limit, within} from './turns';

interface Parts extends LinkParts {
  store: NoteStore;
  /** The device was given all that it needs. */
  joined(device: StackDevice): void;
}

export function createMembership(session: Session, parts: Parts) {
  const {proxy, scan} = parts;
  const {devices, deviceKeys} = session;
  /** devices that join or leave, those included that wait for their turn */
  let changes = 0;
  const isChanging = () => changes > 0;
  const inTurn = createTurns();
  const links = createMemberLinks(session, parts);
  const leave = createLeaving(session, {proxy, scan, links});
  const lost = createLostMembers(session, parts);
  const kept = createKeptLink(session, parts, isChanging, lost.isLost);

  function breakOff(mac: string): void {
    proxy.giveUp();
    void proxy.drop();
    if (mac) session.central.disconnect(scan.idOf(mac)).catch(() => undefined);
  }

  /** When this ends, the device has left. */
  async function letGo(note: ClaimNote, limit: Limit, mayLink = true): Promise<void> {
    const {mac, address, deviceKey} = note;
    await leave({mac, address, key: hexToBytes(deviceKey), mayLink}, limit);
    await lost.noteLeft(note);
  }

  const claiming = createClaiming(session, {...parts, links, lost, kept, letGo, breakOff});
  const tidying = createTidying(session, {lost, inTurn, letGo, isChanging});

  async function release(node: Record<string, unknown>): Promise<unknown> {
    const meshAddress = Number(node.meshAddress);
    const {elementCnt = 1} = devices.get(meshAddress) ?? {};
    const device = {
      macAddress: String(node.macAddress ?? ''),
      meshAddress,
      elementCnt,
      dhmKey: node.dhmKey as number[],
    };
    const note = lost.noteOf(device, 0);
    await within(
      claimTimes.release,
      () => breakOff(note.mac),
      (limit) => letGo(note, limit),
    );
    devices.delete(meshAddress);
    lost.inHand.delete(note.mac);
    return true;
  }

  /** It begins when whatever else needs the radio has ended, and has its time from now on. */
  async function change(isUrgent: boolean, work: (waitedMs: number) => Promise<unknown>): Promise<unknown> {
    const since = uptime();
    changes++;
    // What nobody waits for can wait itself. It is broken off where the link is of no more use.
    if (tidying.isUnderWay() && isUrgent) void proxy.drop();
    try {
      return await inTurn(() => {
        proxy.giveUp();
        // Whoever lists devices may go on while another one leaves.
        if (isUrgent) scan.stop();
        return work(uptime() - since);
      });
    } finally {
      changes--;
    }
  }

  return {
    configNode: (
      node: Record<string, unknown>,
      composition: number[],
      _elementCnt: number,
      toClaim: boolean,
    ): Promise<StackClaim> =>
      change(toClaim, (waitedMs) =>
        toClaim ? claiming.claim(node, composition, claimTimes.configure - waitedMs) : release(node),
      ) as Promise<StackClaim>,
    stopClaim: claiming.stopClaim,
    keepKey: lost.keepKey,
    keepLink: kept.keep,
    /** Devices are joining or leaving, and nobody else may use the radio. */
    isChanging,

    async setNodeGroupAddr(isRemoved: boolean, address: number, group: number, models: ModelSubscription[]) {
      const key = deviceKeys.get(address);
      if (!key || !models.length) throw new Error('The node or its models are not known.');
      const node = createConfiguration(session, {address, key});
      for (const {elementAddr, modelId, isSig} of models) {
        await node.subscribe({element: elementAddr, modelId, isSig}, group, isRemoved);
      }
      return true;
    },

    /** To be called when the app has handed over its records. */
    lookForLost: lost.look,

    /** The phone is linked to the mesh. */
    linked(): void {
      kept.startAnew();
      tidying.linked();
    },
  };
}
