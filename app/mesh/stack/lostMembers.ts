// Members that no record of the app knows: from claims whose end it did not live to see, and those that it has forgotten. They
// offer themselves to nobody, and can be claimed all the same, as their keys are written down.

import {bytesToHex, hexToBytes} from '@noble/ciphers/utils.js';
import type {StackDevice} from '../../platform/meshStack/types';
import {LOG} from '../../utils/log';
import {isNode, isOfNetwork} from './beacon';
import {ASKS, type ClaimNote, createClaimNotes, type NoteStore} from './claimNotes';
import {createFormerMembers} from './formerMembers';
import type {LinkParts} from './memberLinks';
import type {Session} from './session';

const log = LOG.extend('MESH');

interface Parts extends Pick<LinkParts, 'scan' | 'wake'> {
  store: NoteStore;
}

export type LostMembers = ReturnType<typeof createLostMembers>;

export function createLostMembers(session: Session, {scan, wake, store}: Parts) {
  const {devices, deviceKeys} = session;
  const notes = createClaimNotes(store);
  const former = createFormerMembers(session, wake);
  /** their addresses, by MAC */
  const lost = new Map<string, number>();
  /** MACs of the devices that are being claimed, or that the app was given: it may still be about to store their records */
  const inHand = new Set<string>();
  const networkId = () => bytesToHex(session.needMesh().network.networkId);
  /** It can be let go when its network is gone. */
  const withoutRecord = (note: ClaimNote) => ({...note, netKey: bytesToHex(session.needMesh().network.netKey)});

  scan.offerToo((mac, data) => {
    const [address, {network}] = [lost.get(mac), session.needMesh()];
    const isOnRecord = () => [...devices.values()].some(({macAddress}) => macAddress.toUpperCase() === mac);
    const isLost = address !== undefined && (isOfNetwork(data, network) || isNode(data, address, network));
    return (isLost || former.isOne(mac, data)) && !inHand.has(mac) && !isOnRecord();
  });

  const noteOf = (
    {macAddress, meshAddress, elementCnt, dhmKey}: Omit<StackDevice, 'nodeInfo'>,
    asks: number,
  ): ClaimNote => ({
    mac: macAddress.toUpperCase(),
    networkId: networkId(),
    address: meshAddress,
    elementCnt,
    deviceKey: bytesToHex(Uint8Array.from(dhmKey)),
    asks,
  });

  return {
    inHand,
    noteDown: notes.add,
    noteAsked: notes.noteAsked,
    noteOf,
    isOfThisNetwork: (note: ClaimNote) => note.networkId === networkId(),
    noteAt: async (mac: string) => (await notes.all()).find((each) => each.mac === mac),
    /** Address of a lost member. */
    addressOf: (mac: string) => lost.get(mac),
    isLost: (address: number) => [...lost].some(([mac, at]) => at === address && !inHand.has(mac)),

    /** Its claim has failed: it may be a member. */
    leaveBehind: (note: ClaimNote) => notes.add(withoutRecord(note)),
    /** It has left, whatever becomes of the note. */
    async noteLeft(note: ClaimNote): Promise<void> {
      deviceKeys.delete(note.address);
      if (!note.mac) return;
      lost.set(note.mac, note.address);
      const left = {...withoutRecord(note), asks: 0, hasLeft: true};
      await notes.add(left).catch((error) => log.warn('A note is not kept:', error));
    },
    /** The same for a member of another network, which it leaves now. */
    async letFormerGo(note: ClaimNote, limit: Parameters<typeof former.letGo>[1]): Promise<void> {
      await former.letGo(note, limit);
      await notes.add({...note, asks: 0, hasLeft: true});
    },

    /** The app is about to forget the device. */
    async keepKey(device: StackDevice, isToLeave: boolean): Promise<void> {
      const note = noteOf(device, isToLeave ? ASKS : 0);
      await notes.add(withoutRecord(note));
      devices.delete(note.address);
      inHand.delete(note.mac);
      lost.set(note.mac, note.address);
    },

    /**
     * To be called when the app has handed over its records: claims that it has a record of are done. Gives the notes of all
     * others. The phone may be linked through them.
     */
    async look(): Promise<ClaimNote[]> {
      const own = networkId();
      const all = await notes.all();
      former.offer(all.filter((note) => note.networkId !== own));
      const left = all.filter((note) => note.networkId === own);
      const isOnRecord = ({address, deviceKey}: ClaimNote) => {
        const {dhmKey} = devices.get(address) ?? {};
        return dhmKey !== undefined && bytesToHex(Uint8Array.from(dhmKey)) === deviceKey;
      };
      const done = new Set(left.filter(isOnRecord));
      const forgotten = left
        .filter((note) => !done.has(note) && !note.netKey && !inHand.has(note.mac))
        .map(withoutRecord);
      lost.clear();
      // Where another member has the address by now, its own key counts.
      for (const note of left.filter((each) => !done.has(each) && !devices.has(each.address))) {
        deviceKeys.set(note.address, {key: hexToBytes(note.deviceKey)});
        lost.set(note.mac, note.address);
      }
      for (const {mac} of done) await notes.remove(mac);
      if (forgotten.length) await notes.add(...forgotten);
      return left;
    },
  };
}
