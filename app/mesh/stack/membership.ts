// Takes devices into the mesh, lets them go, and puts them into groups.

import {bytesToHex, hexToBytes} from '@noble/ciphers/utils.js';
import type {ModelSubscription, StackClaim} from '../../platform/meshStack/types';
import {LOG} from '../../utils/log';
import {sleepMs} from '../../utils/timing';
import {NodeInfo} from '../nodeInfo';
import {isNode, isOfNetwork} from './beacon';
import {meshServices, openBearer} from './bearer';
import {type ClaimNote, createClaimNotes, type NoteStore} from './claimNotes';
import {createConfiguration} from './configuration';
import type {AccessKey} from './derive';
import {provision} from './provisioning';
import type {createProxy} from './proxy';
import {proxyTypes} from './proxyPdu';
import {type createScan, isNewcomer} from './scan';
import type {Session} from './session';

const log = LOG.extend('MESH');

/** Whoever asked for the claim gives up after a minute; the rest is for letting the device go again. */
const CONFIGURE_UNTIL_MS = 45_000;
const FIND_MS = 8000;
const CONNECT_TRIES = 5;
const BETWEEN_TRIES_MS = 1000;

interface Member {
  address: number;
  key: AccessKey;
}

export function createMembership(
  session: Session,
  proxy: ReturnType<typeof createProxy>,
  scan: ReturnType<typeof createScan>,
  store: NoteStore,
) {
  const {central, devices, deviceKeys} = session;
  const notes = createClaimNotes(store);
  /** MACs of the devices that this run of the app was given; it may still be about to store their records */
  const handedOver = new Set<string>();
  const networkId = () => bytesToHex(session.needMesh().network.networkId);

  /** Connects to this member itself. It shows its address for a while after it has joined, and its network later. */
  async function linkToItself(mac: string, address: number, until: number): Promise<void> {
    const {network} = session.needMesh();
    const id = scan.idOf(mac);
    await proxy.drop();
    for (let attempt = 1; ; attempt++) {
      try {
        const found = await proxy.find(
          (data, peripheral) => isNode(data, address, network) || (peripheral.id === id && isOfNetwork(data, network)),
          FIND_MS,
        );
        if (found === undefined) throw new Error('The device does not show up.');
        await proxy.linkTo(found, () => true);
        return;
      } catch (error) {
        // The first link after joining often fails, or ends at once.
        if (attempt === CONNECT_TRIES || Date.now() + BETWEEN_TRIES_MS > until) throw error;
        await sleepMs(BETWEEN_TRIES_MS);
      }
    }
  }

  /** Runs `work` with a link to the member: that of the mesh, or one to the member itself. */
  async function reach<T>(mac: string, {address}: Member, work: () => Promise<T>): Promise<T> {
    if (session.isLinked()) return work();
    await linkToItself(mac, address, Date.now() + CONFIGURE_UNTIL_MS / 2);
    try {
      return await work();
    } finally {
      await proxy.drop();
    }
  }

  function checkAddresses(address: number, count: number): void {
    const last = address + count - 1;
    const own = session.needMesh().address;
    const isTaken = [...devices.values()].some(
      ({meshAddress, elementCnt}) => meshAddress <= last && meshAddress + Math.max(1, elementCnt) > address,
    );
    if (isTaken || (own >= address && own <= last)) throw new Error('The addresses that the device needs are taken.');
  }

  /** A device that never got its data goes on offering itself, whatever was noted down of it. */
  function isStillNew(mac: string): Promise<boolean> {
    const id = scan.idOf(mac);
    return new Promise((resolve) => {
      let timer: ReturnType<typeof setTimeout> | undefined;
      const end = (isNew: boolean) => {
        clearTimeout(timer);
        endScan();
        resolve(isNew);
      };
      const endScan = central.scan({
        services: meshServices,
        began() {
          timer = setTimeout(() => end(false), FIND_MS);
        },
        found: (peripheral) => peripheral.id === id && end(isNewcomer(peripheral)),
        failed: () => resolve(false),
      });
    });
  }

  /** The device joins the network. Its key is noted before it can have joined. */
  async function join(mac: string, address: number): Promise<ClaimNote> {
    const {network} = session.needMesh();
    const heard: Uint8Array[] = [];
    let wake = () => {};
    let isLost = false;
    const bearer = await openBearer(central, scan.idOf(mac), 'provisioning', {
      received(type, pdu) {
        if (type === proxyTypes.provisioning) heard.push(pdu);
        wake();
      },
      lost() {
        isLost = true;
        wake();
      },
    });
    const next = async (timeoutMs: number): Promise<Uint8Array> => {
      const until = Date.now() + timeoutMs;
      while (!heard.length) {
        if (isLost) throw new Error('The link to the device was lost.');
        const left = until - Date.now();
        if (left <= 0) throw new Error('The device does not answer.');
        await new Promise<void>((resolve) => {
          const timer = setTimeout(resolve, left);
          wake = () => {
            clearTimeout(timer);
            resolve();
          };
        });
      }
      return heard.shift() as Uint8Array;
    };

    let note: ClaimNote | undefined;
    let failure: unknown;
    try {
      await provision(
        {send: (pdu) => bearer.send('provisioning', pdu), next},
        {netKey: network.netKey, ...session.numbers.iv(), address},
        {
          check: (elementCnt) => checkAddresses(address, elementCnt),
          noteKey: async (deviceKey, elementCnt) => {
            const known = {mac, networkId: networkId(), address, elementCnt, deviceKey: bytesToHex(deviceKey)};
            await notes.add(known);
            note = known;
          },
        },
      );
    } catch (error) {
      if (!note) throw error;
      failure = error;
      log.warn('The end of a claim was not heard:', error instanceof Error ? error.message : error);
    } finally {
      await bearer.close().catch(() => undefined);
    }
    if (!note) throw new Error('The device did not join.');
    // The last answer may be lost, while the device has joined: its next advertisement tells. The note stays in any case,
    // until the device agrees on another key.
    if (failure && (await isStillNew(mac))) throw failure;
    return note;
  }

  /** Gives the new member the key of the application, for all its models. */
  async function configure({mac, address, deviceKey}: ClaimNote, given: number[], until: number): Promise<number[]> {
    const member = {address, key: {key: hexToBytes(deviceKey)}};
    const node = createConfiguration(session, member);
    deviceKeys.set(address, member.key);
    for (;;) {
      try {
        await linkToItself(mac, address, until);
        const composition = given.length ? given : await node.composition();
        await node.addApplicationKey(session.needMesh().application.key);
        await node.bindModels(composition);
        return composition;
      } catch (error) {
        if (Date.now() > until) throw error;
        log.warn('A new member was not configured, once more:', error instanceof Error ? error.message : error);
        await sleepMs(BETWEEN_TRIES_MS);
      }
    }
  }

  /** Nobody may keep a device that no record of the app knows. */
  async function letGo({mac, address, deviceKey}: ClaimNote): Promise<void> {
    const member = {address, key: {key: hexToBytes(deviceKey)}};
    deviceKeys.set(address, member.key);
    await reach(mac, member, () => createConfiguration(session, member).reset());
    deviceKeys.delete(address);
    await notes.remove(mac);
  }

  async function claim(node: Record<string, unknown>, given: number[]): Promise<StackClaim> {
    const [mac, address] = [String(node.macAddress).toUpperCase(), Number(node.meshAddress)];
    const until = Date.now() + CONFIGURE_UNTIL_MS;
    // A network that has members may have a new IV index, which the device must be told.
    if (devices.size && !session.numbers.isHeard()) await proxy.learnIndex();
    await proxy.drop();

    const left = (await notes.all()).find((each) => each.mac === mac && each.networkId === networkId());
    const isMember = left?.address === address && !(await isStillNew(mac));
    const note = isMember ? left : await join(mac, address);
    try {
      const composition = await configure(note, given, until);
      const key = [...hexToBytes(note.deviceKey)];
      const info = NodeInfo.of(composition, address, key);
      handedOver.add(mac);
      return {
        meshAddress: address,
        elementCnt: note.elementCnt,
        dhmKey: key,
        nodeInfo: info.toVCNodeInfo(),
        type: info.cpsData.pid,
        particular: {},
        name: String(node.name ?? ''),
      };
    } catch (error) {
      await letGo(note).catch(() => undefined);
      throw error;
    } finally {
      await proxy.drop();
    }
  }

  async function release(node: Record<string, unknown>): Promise<unknown> {
    const address = Number(node.meshAddress);
    const member = {address, key: {key: Uint8Array.from(node.dhmKey as number[])}};
    deviceKeys.set(address, member.key);
    const mac = String(node.macAddress ?? '').toUpperCase();
    await reach(mac, member, () => createConfiguration(session, member).reset());
    devices.delete(address);
    deviceKeys.delete(address);
    if (mac) await notes.remove(mac);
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
     * as the phone is linked to the mesh, so that they can be claimed again.
     */
    async finishClaims(): Promise<void> {
      for (const note of await notes.all()) {
        if (note.networkId !== networkId()) continue;
        const isOnRecord = [...devices.values()].some(
          ({meshAddress, dhmKey}) =>
            meshAddress === note.address && bytesToHex(Uint8Array.from(dhmKey)) === note.deviceKey,
        );
        if (isOnRecord) await notes.remove(note.mac);
        else if (session.isLinked() && !handedOver.has(note.mac))
          await letGo(note).catch((error) => log.warn('A lost device did not answer:', error));
      }
    },
  };
}
