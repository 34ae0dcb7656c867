// Takes devices into the mesh, lets them go, and puts them into groups.

import {bytesToHex, hexToBytes} from '@noble/ciphers/utils.js';
import type {Peripheral} from '../../platform/bleCentral/types';
import type {ModelSubscription, StackClaim} from '../../platform/meshStack/types';
import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {messageOf} from '../../utils/messageOf';
import {sleepMs} from '../../utils/timing';
import {claimTimes} from '../claimTimes';
import {CompositionData} from '../compositionData';
import {NodeInfo} from '../nodeInfo';
import {isNode, isOfNetwork} from './beacon';
import {LinkEnded} from './bearer';
import {type ClaimNote, createClaimNotes, type NoteStore} from './claimNotes';
import {createConfiguration} from './configuration';
import {join} from './joining';
import type {ProxyHolder} from './proxy';
import type {createScan} from './scan';
import type {Search} from './search';
import type {Session} from './session';

const log = LOG.extend('MESH');

const FIND_MS = 8000;
const CONNECT_TRIES = 5;
const BETWEEN_TRIES_MS = 1000;
const RESET_TRIES = 3;

class AddressesTaken extends Error {}

const elementsIn = (composition: number[]) => CompositionData.from(composition).elements?.length ?? 0;

interface Parts {
  proxy: ProxyHolder;
  search: Search;
  scan: ReturnType<typeof createScan>;
  store: NoteStore;
  /** Members may sleep until they are called. Gives how to end that. */
  wake?(mac: string): Promise<() => Promise<void>>;
}

export function createMembership(session: Session, {proxy, search, scan, store, wake}: Parts) {
  const {devices, deviceKeys} = session;
  const notes = createClaimNotes(store);
  /** MACs of the devices that are being claimed, or that the app was given: it may still be about to store their records */
  const inHand = new Set<string>();
  const networkId = () => bytesToHex(session.needMesh().network.networkId);

  async function tryLinks(mac: string, address: number, until: number): Promise<void> {
    const {network} = session.needMesh();
    const known = scan.idOf(mac);
    // It shows its address for a while after it has joined, and its network later.
    const isIt = (data: Uint8Array, {id}: Peripheral) =>
      isNode(data, address, network) || (id === known && isOfNetwork(data, network));
    await proxy.drop();
    for (let attempt = 1; ; attempt++) {
      try {
        // Most keep their MAC, and phones connect at once to those that they have heard. Else its advertisement tells.
        const isDirect = scan.hasHeard(mac) && attempt % 2 === 1;
        const id = isDirect ? known : (await search.find(isIt, FIND_MS))[0];
        if (id === undefined) throw new Error('The device does not show up.');
        const speaker = await proxy.linkTo(id);
        if (speaker === address) return;
        await proxy.drop();
        throw new Error('Another member has answered.');
      } catch (error) {
        // The first link after joining often fails, or ends at once.
        if (attempt === CONNECT_TRIES || uptime() + BETWEEN_TRIES_MS > until) throw error;
        await sleepMs(BETWEEN_TRIES_MS);
      }
    }
  }

  /** Connects to this member itself. */
  async function linkToItself(mac: string, address: number, until: number): Promise<void> {
    const call = mac ? wake?.(mac) : undefined;
    const endCall = await call?.catch((error) => log.warn('A member cannot be called:', error));
    try {
      await tryLinks(mac, address, until);
    } finally {
      await endCall?.().catch(() => undefined);
    }
  }

  function checkAddresses(address: number, count: number): void {
    const last = address + count - 1;
    const own = session.needMesh().address;
    const isTaken = [...devices.values()].some(
      ({meshAddress, elementCnt}) => meshAddress <= last && meshAddress + Math.max(1, elementCnt) > address,
    );
    if (isTaken || (own >= address && own <= last))
      throw new AddressesTaken('The addresses that the device needs are taken.');
  }

  /** The device joins the network. Its key is noted before it can have joined. */
  async function takeIn(mac: string, address: number, until: number): Promise<ClaimNote> {
    const check = (elementCnt: number) => checkAddresses(address, elementCnt);
    for (let attempt = 1; ; attempt++) {
      try {
        const {note, failure} = await join(session, {id: scan.idOf(mac), mac, address}, {check, noteDown: notes.add});
        // The last answer may be lost, while the device has joined: its next advertisement tells. The note stays in any
        // case, until the device agrees on another key.
        if (failure && (await scan.isNew(mac))) throw failure;
        return note;
      } catch (error) {
        const isFinal = !(error instanceof LinkEnded) || attempt === CONNECT_TRIES;
        if (isFinal || uptime() + BETWEEN_TRIES_MS > until) throw error;
        log.warn('A device did not join, once more:', error.message);
        await sleepMs(BETWEEN_TRIES_MS);
      }
    }
  }

  /**
   * Gives the new member the key of the application, for all its models. Gives its composition data, which may name more
   * elements than it has announced.
   */
  async function configure({mac, address, deviceKey}: ClaimNote, given: number[], until: number): Promise<number[]> {
    const member = {address, key: {key: hexToBytes(deviceKey)}};
    const node = createConfiguration(session, member);
    deviceKeys.set(address, member.key);
    for (;;) {
      try {
        await linkToItself(mac, address, until);
        const composition = given.length ? given : await node.composition();
        checkAddresses(address, elementsIn(composition));
        await node.addApplicationKey(session.needMesh().application.key);
        await node.bindModels(composition);
        return composition;
      } catch (error) {
        if (error instanceof AddressesTaken || uptime() > until) throw error;
        log.warn('A new member was not configured, once more:', messageOf(error));
        await sleepMs(BETWEEN_TRIES_MS);
      }
    }
  }

  /**
   * The device leaves the network: it says so, or offers itself to the next one. `mayLink`: without a link into the mesh
   * there may be one to the device itself.
   */
  async function reset(mac: string, address: number, key: Uint8Array, mayLink = true): Promise<void> {
    deviceKeys.set(address, {key});
    const until = uptime() + claimTimes.configure / 2;
    let isOwnLink = false;
    const node = createConfiguration(session, {address, key: {key}});
    try {
      for (let attempt = 1; ; attempt++) {
        try {
          if (!session.isLinked()) {
            if (!mayLink) throw new LinkEnded('The link to the mesh was lost.');
            isOwnLink = true;
            await linkToItself(mac, address, until);
          }
          await node.reset();
          break;
        } catch (error) {
          if (mac && (await scan.isNew(mac).catch(() => false))) break;
          if (attempt === RESET_TRIES || uptime() > until) throw error;
        }
      }
    } finally {
      if (isOwnLink) await proxy.drop();
    }
    deviceKeys.delete(address);
    if (mac) await notes.remove(mac);
  }

  /** Nobody may keep a device that no record of the app knows. */
  const letGo = ({mac, address, deviceKey}: ClaimNote, mayLink?: boolean) =>
    reset(mac, address, hexToBytes(deviceKey), mayLink);

  async function claim(node: Record<string, unknown>, given: number[]): Promise<StackClaim> {
    const [mac, address] = [String(node.macAddress).toUpperCase(), Number(node.meshAddress)];
    const until = uptime() + claimTimes.configure;
    inHand.add(mac);
    let note: ClaimNote | undefined;
    try {
      // A network that has members may have a new IV index, which the device must be told.
      if (devices.size && !session.numbers.isHeard()) await proxy.learnIndex();
      await proxy.drop();

      const left = (await notes.all()).find((each) => each.mac === mac && each.networkId === networkId());
      const isMember = left !== undefined && !(await scan.isNew(mac));
      // An earlier claim has given it an address that the app has forgotten since.
      if (isMember && left.address !== address) await letGo(left);
      note = isMember && left.address === address ? left : await takeIn(mac, address, until);
      const composition = await configure(note, given, until);
      const key = [...hexToBytes(note.deviceKey)];
      const info = NodeInfo.of(composition, address, key);
      return {
        meshAddress: address,
        elementCnt: Math.max(note.elementCnt, elementsIn(composition)),
        dhmKey: key,
        nodeInfo: info.toVCNodeInfo(),
        type: info.cpsData.pid,
        particular: {},
        name: String(node.name ?? ''),
      };
    } catch (error) {
      if (note) await letGo(note).catch(() => undefined);
      inHand.delete(mac);
      throw error;
    } finally {
      await proxy.drop();
    }
  }

  async function release(node: Record<string, unknown>): Promise<unknown> {
    const address = Number(node.meshAddress);
    const mac = String(node.macAddress ?? '').toUpperCase();
    await reset(mac, address, Uint8Array.from(node.dhmKey as number[]));
    devices.delete(address);
    return true;
  }

  return {
    configNode: (
      node: Record<string, unknown>,
      composition: number[],
      _elementCnt: number,
      toClaim: boolean,
    ): Promise<StackClaim> => (toClaim ? claim(node, composition) : (release(node) as Promise<never>)),

    async setNodeGroupAddr(isRemoved: boolean, address: number, group: number, models: ModelSubscription[]) {
      const key = deviceKeys.get(address);
      if (!key || !models.length) throw new Error('The node or its models are not known.');
      const node = createConfiguration(session, {address, key});
      for (const {elementAddr, modelId, isSig} of models) {
        await node.subscribe({element: elementAddr, modelId, isSig}, group, isRemoved);
      }
      return true;
    },

    /**
     * Claims that the app did not live to see the end of: those it has a record of are done; the others are let go as soon
     * as the phone is linked to the mesh, so that they can be claimed again. Until then it may be linked through them.
     */
    async finishClaims(): Promise<void> {
      const left = (await notes.all()).filter((note) => note.networkId === networkId());
      const isOnRecord = ({address, deviceKey}: ClaimNote) => {
        const {dhmKey} = devices.get(address) ?? {};
        return dhmKey !== undefined && bytesToHex(Uint8Array.from(dhmKey)) === deviceKey;
      };
      for (const note of left) if (!isOnRecord(note)) deviceKeys.set(note.address, {key: hexToBytes(note.deviceKey)});
      for (const note of left) {
        if (isOnRecord(note)) await notes.remove(note.mac);
        else if (session.isLinked() && !inHand.has(note.mac))
          await letGo(note, false).catch((error) => log.warn('A lost device did not answer:', error));
      }
    },
  };
}
