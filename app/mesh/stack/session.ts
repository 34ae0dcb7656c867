// What the parts of the stack share: the keys of the mesh, the phone's sequence numbers, the link, and who waits for what.

import {equalBytes} from '@noble/ciphers/utils.js';
import type {BleCentral} from '../../platform/bleCentral/types';
import type {StackDevice} from '../../platform/meshStack/types';
import {readFields} from '../packets/fields';
import {vorentaPackets} from '../packets/vorenta';
import type {ServiceName} from './bearer';
import {type AccessKey, applicationKey, type NetworkKeys, networkKeys} from './derive';
import {createEvents} from './events';
import {createLine} from './line';
import {isCommand} from './messageKinds';
import {type NetworkPdu, openNetwork, sealNetwork} from './network';
import {createNumbers} from './numbers';
import {createOthers, createWishes} from './others';
import {createQueue} from './queue';
import {createSpeech} from './speech';
import {meantBy, type Said} from './standing';
import {createTransport, type Heard} from './transport';

const KEY_LENGTH = 16;
export interface Mesh {
  network: NetworkKeys;
  application: AccessKey;
  /** the phone's own address */
  address: number;
}

/** The app writes keys as texts whose character codes are the octets. */
export function keyBytes(text: string): Uint8Array {
  const codes = Array.from(text, (character) => character.charCodeAt(0));
  if (codes.length !== KEY_LENGTH || codes.some((code) => code > 0xff)) throw new Error('A mesh key has 16 octets.');
  return Uint8Array.from(codes);
}

type Write = (pdu: Uint8Array) => Promise<void>;
export type Session = ReturnType<typeof createSession>;

export function createSession(central: BleCentral) {
  const events = createEvents();
  const queue = createQueue();
  const line = createLine();
  const devices = new Map<number, StackDevice>();
  const deviceKeys = new Map<number, AccessKey>();
  /** with what is to be done in their place when the stack stops */
  const timers = new Map<ReturnType<typeof setTimeout>, (() => void) | undefined>();
  const listeners = new Set<(message: Heard) => void>();
  /** They hear what is meant for others. */
  const overhearers = new Set<(message: Heard) => void>();
  /** What the phone rightly remembers that a device offers, by the id that it gives it; nothing where that is in doubt. */
  const knownAs = new Map<string, ServiceName | undefined>();
  /** Nodes that have told their beacon and ignored the phone, since a node has served it last. */
  const ignoredBy = new Set<string>();
  /** MACs of members that have answered the phone at its address: they have room for it. */
  const hearers = new Set<string>();
  /** MACs of those that the last search has heard, the best first */
  const inReach = new Set<string>();
  /** MACs of members that were asked whether they have room, the one whose turn comes first again before the others */
  const asked = new Set<string>();
  let mesh: Mesh | undefined;
  let write: Write | undefined;
  /** a second link, while it is compared with the first, or was left for that a moment ago */
  let writeBeside: Write | undefined;
  /** Meanwhile these say only which of the two they hear. */
  let isCompared = (_address: number) => false;

  function needMesh(): Mesh {
    if (!mesh) throw new Error('The mesh stack has no network.');
    return mesh;
  }

  /** Nothing runs on after the stack was destroyed. `stopped`: what the next start counts on, where `run` would have seen to it. */
  function after(ms: number, run: () => void, stopped?: () => void) {
    const timer = setTimeout(() => {
      timers.delete(timer);
      run();
    }, ms);
    timers.set(timer, stopped);
    return timer;
  }

  const numbers = createNumbers((report) => {
    const news = {...report, provisionerAddress: mesh?.address};
    after(0, () => events.emit('saveOrUpdateJS', news));
  });

  const wishOf = createWishes(() => mesh?.address ?? 0);
  function noteCommand(message: Heard): void {
    const {to, opcode, params} = message;
    const {VD_NODE_LEVELS_SET} = vorentaPackets;
    const told = opcode === VD_NODE_LEVELS_SET.opcode && {
      levels: readFields(VD_NODE_LEVELS_SET.request, params).levels,
    };
    if (isCommand(opcode)) events.emit('lampsToldByOthers', {address: to, press: wishOf(message), ...told});
  }

  const transport = createTransport({
    address: () => mesh?.address ?? 0,
    nextNumber: numbers.next,
    send: async (pdu) => {
      if (!write && !writeBeside) throw new Error('The phone is not linked to the mesh.');
      speech.said(pdu.dst);
      line.join();
      const sealed = sealNetwork(pdu, needMesh().network);
      // Nodes that hear it twice take it once.
      const beside = writeBeside?.(sealed);
      beside?.catch(() => undefined);
      await (write ? write(sealed) : beside);
    },
    passMs: () => speech.passMs(),
    applicationKeys: () => (mesh ? [mesh.application] : []),
    deviceKey: (address) => deviceKeys.get(address),
    overheard(message) {
      noteCommand(message);
      others.hear(message);
      for (const listen of overhearers) listen(message);
    },
    heard(message) {
      const speaker = message.to === mesh?.address && devices.get(message.from);
      if (speaker) hearers.add(speaker.macAddress.toUpperCase());
      noteCommand(message);
      speech.hear(message);
      others.hear(message);
      if (!isCompared(message.from)) for (const listen of listeners) listen(message);
    },
  });

  const speech = createSpeech({
    queue,
    after,
    isLinked: () => write !== undefined,
    isBegun: transport.isBegun,
    lineMs: line.lineMs,
    say: async (to, opcode, params, key = needMesh().application, wish = {}) =>
      transport.send(to, opcode, params, key, wish),
  });

  const others = createOthers({
    address: () => mesh?.address ?? 0,
    rivals: (command) => [...speech.rivals(command), ...transport.rivals(command)],
    told(command, own) {
      const addressesOf = (said: Said) => meantBy(said) ?? [...devices.keys()];
      const rivalled = own.flatMap(addressesOf);
      const addresses = addressesOf(command).filter((address) => !rivalled.includes(address));
      events.emit('switchedByOthers', {addresses, isDimming: command.topic === 'level'});
    },
  });

  /** A node that has joined anew counts from 0, under an address whose earlier numbers may be high. */
  function setDevices(members: readonly StackDevice[]): void {
    const before = new Map(deviceKeys);
    devices.clear();
    deviceKeys.clear();
    for (const device of members) {
      const {meshAddress, elementCnt, dhmKey} = device;
      devices.set(meshAddress, device);
      if (dhmKey.length !== KEY_LENGTH) continue;
      const key = Uint8Array.from(dhmKey);
      deviceKeys.set(meshAddress, {key});
      const known = before.get(meshAddress);
      if (known && equalBytes(known.key, key)) continue;
      for (let element = 0; element < elementCnt; element++) transport.forget(meshAddress + element);
    }
  }

  const session = {
    central,
    events,
    queue,
    devices,
    deviceKeys,
    knownAs,
    ignoredBy,
    hearers,
    inReach,
    asked,
    after,
    numbers,
    mesh: () => mesh,
    needMesh,
    isLinked: () => write !== undefined,
    /** Whatever is not urgent waits: a message to many is on its way in pieces. */
    isBegun: transport.isBegun,

    listen(heard: (message: Heard) => void) {
      listeners.add(heard);
    },
    overhear(heard: (message: Heard) => void) {
      overhearers.add(heard);
    },

    setMesh([netKey, appKey, address, newDevices, startSeq, startIndex]: [
      string,
      string,
      number,
      StackDevice[],
      number,
      number,
    ]): void {
      const network = networkKeys(keyBytes(netKey));
      const isSameNetwork = mesh !== undefined && keyBytes(netKey).every((byte, i) => byte === mesh?.network.netKey[i]);
      const isSameSource = isSameNetwork && mesh?.address === address;
      numbers.take(startSeq, startIndex, {isSameNetwork, isSameSource});
      if (!isSameNetwork) {
        transport.reset();
        speech.forgetPace();
      }
      if (!isSameSource) {
        ignoredBy.clear();
        hearers.clear();
        asked.clear();
      }
      mesh = {network, application: applicationKey(keyBytes(appKey)), address};
      setDevices(newDevices);
    },

    /** The link to the mesh, or its end. */
    setLink(send: Write | undefined): void {
      write = send;
      transport.reset();
      if (!send) speech.loseLink();
    },
    /**
     * What is said goes over this link as well, as long as there is another. What those `compared` say meanwhile is for nobody
     * else: they may have heard nothing before. Gives how to end that.
     */
    setLinkBeside(send: Write, compared: typeof isCompared = () => false): () => void {
      writeBeside = send;
      isCompared = compared;
      return () => {
        if (writeBeside !== send) return;
        writeBeside = undefined;
        isCompared = () => false;
      };
    },
    /** Gives who has sent it, and with which number. */
    receive(data: Uint8Array): Pick<NetworkPdu, 'src' | 'seq' | 'ivIndex'> | undefined {
      const pdu = mesh && openNetwork(data, mesh.network, numbers.iv().ivIndex);
      if (pdu && pdu.src !== mesh?.address) line.join();
      if (pdu) transport.receive(pdu);
      return pdu;
    },

    stop(): void {
      for (const [timer, stopped] of timers) {
        clearTimeout(timer);
        stopped?.();
      }
      timers.clear();
      queue.clear();
      speech.cancel();
      transport.cancel();
      mesh = undefined;
      write = undefined;
    },

    /** What waits never goes out. */
    dropWaiting(): void {
      queue.clear();
      transport.dropCommands();
    },
    messageMs: speech.messageMs,
    lineMs: line.lineMs,
    say: speech.say,
    send(...[to, opcode, params, how]: Parameters<typeof speech.send>) {
      if (isCommand(opcode)) wishOf({from: mesh?.address ?? 0, to, opcode, params: Array.from(params)});
      return speech.send(to, opcode, params, how);
    },
    ask: speech.ask,
  };
  return session;
}
