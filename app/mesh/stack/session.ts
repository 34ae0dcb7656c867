// What the parts of the stack share: the keys of the mesh, the phone's sequence numbers, the link, and who waits for what.

import type {BleCentral} from '../../platform/bleCentral/types';
import type {StackDevice} from '../../platform/meshStack/types';
import type {NetworkBeacon} from './beacon';
import {type AccessKey, applicationKey, type NetworkKeys, networkKeys} from './derive';
import {createEvents} from './events';
import {openNetwork, sealNetwork} from './network';
import {createQueue} from './queue';
import {createTransport, type Heard, isUnicast} from './transport';

const KEY_LENGTH = 16;
const LAST_SEQ = 0xffffff;
/**
 * Sequence numbers are reported before they are used, this many at a time: whoever starts again from the last report
 * never uses one twice.
 */
const SEQ_STEP = 128;
const SEQ_MARGIN = 32;
/** A beacon may be this far ahead of a phone that was away; a made-up one is mostly further. */
const IV_AHEAD = 42;
const TRY_MS = 1280;
/** Nobody acknowledges what a group hears, and lamps listen only part of the time. */
const GROUP_TIMES = 3;
const BETWEEN_REPEATS_MS = 100;

export interface Mesh {
  network: NetworkKeys;
  application: AccessKey;
  /** the phone's own address */
  address: number;
}

export interface Question {
  to: number;
  opcode: number;
  params: ArrayLike<number>;
  answerOpcode: number;
  /** absent: the key of the application */
  key?: AccessKey;
  isAnswer?(params: number[]): boolean;
  /** how often it is said again */
  retries?: number;
  tryMs?: number;
  /** Waits in the queue, as what a user wants does; configuration has its own pace. */
  isQueued?: boolean;
  isImmediate?: boolean;
}

/** The app writes keys as texts whose character codes are the octets. */
export function keyBytes(text: string): Uint8Array {
  const codes = Array.from(text, (character) => character.charCodeAt(0));
  if (codes.length !== KEY_LENGTH || codes.some((code) => code > 0xff)) throw new Error('A mesh key has 16 octets.');
  return Uint8Array.from(codes);
}

export type Session = ReturnType<typeof createSession>;

export function createSession(central: BleCentral) {
  const events = createEvents();
  const queue = createQueue();
  const devices = new Map<number, StackDevice>();
  const deviceKeys = new Map<number, AccessKey>();
  const timers = new Set<ReturnType<typeof setTimeout>>();
  /** ends of the questions that wait for their answers */
  const open = new Set<{hear(message: Heard): void; fail(reason: string): void}>();
  const listeners = new Set<(message: Heard) => void>();
  let mesh: Mesh | undefined;
  let seq = 0;
  let reportedSeq = 0;
  /** as the last beacon told it; while an update is under way, everybody still sends with the one before */
  let ivIndex = 0;
  let isIvUpdate = false;
  let isIvHeard = false;
  let repetition: ReturnType<typeof setTimeout> | undefined;
  let write: ((pdu: Uint8Array) => Promise<void>) | undefined;

  const sendingIndex = () => (isIvUpdate ? ivIndex - 1 : ivIndex);

  function needMesh(): Mesh {
    if (!mesh) throw new Error('The mesh stack has no network.');
    return mesh;
  }

  /** Nothing runs on after the stack was destroyed. */
  function after(ms: number, run: () => void) {
    const timer = setTimeout(() => {
      timers.delete(timer);
      run();
    }, ms);
    timers.add(timer);
    return timer;
  }

  function reportSeq(): void {
    reportedSeq = Math.min(seq + SEQ_STEP, LAST_SEQ);
    after(0, () => events.emit('saveOrUpdateJS', {provisionerSno: reportedSeq, provisionerIvIndex: sendingIndex()}));
  }

  function nextNumber() {
    if (seq >= LAST_SEQ) throw new Error('The phone has used up its sequence numbers until the IV index rises.');
    seq++;
    if (seq > reportedSeq - SEQ_MARGIN) reportSeq();
    return {seq, ivIndex: sendingIndex()};
  }

  const transport = createTransport({
    address: () => mesh?.address ?? 0,
    nextNumber,
    send: async (pdu) => {
      if (!write) throw new Error('The phone is not linked to the mesh.');
      await write(sealNetwork(pdu, needMesh().network));
    },
    applicationKeys: () => (mesh ? [mesh.application] : []),
    deviceKey: (address) => deviceKeys.get(address),
    heard(message) {
      for (const question of [...open]) question.hear(message);
      for (const listen of listeners) listen(message);
    },
  });

  function rise({ivIndex: told, isIvUpdate: isUpdating}: NetworkBeacon): void {
    isIvHeard = true;
    if (told < ivIndex || (told === ivIndex && isUpdating === isIvUpdate)) return;
    // The app writes 0 for a network whose index it never learnt.
    if (ivIndex > 0 && told > ivIndex + IV_AHEAD) return;
    const before = sendingIndex();
    ivIndex = told;
    isIvUpdate = isUpdating && told > 0;
    // Numbers may begin anew now. Only those that run short need it; a gap costs nothing.
    if (sendingIndex() > before && seq > LAST_SEQ / 2) seq = 0;
    if (sendingIndex() !== before) reportSeq();
  }

  const session = {
    central,
    events,
    queue,
    devices,
    deviceKeys,
    after,
    reportSeq,
    nextNumber,
    rise,
    mesh: () => mesh,
    needMesh,
    isLinked: () => write !== undefined,
    isIvHeard: () => isIvHeard,
    iv: () => ({ivIndex, flags: isIvUpdate ? 2 : 0}),

    listen(heard: (message: Heard) => void) {
      listeners.add(heard);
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
      seq = isSameSource ? Math.max(seq, startSeq) : startSeq;
      reportedSeq = isSameSource ? reportedSeq : 0;
      if (!isSameNetwork) {
        isIvHeard = false;
        isIvUpdate = false;
        ivIndex = startIndex;
        transport.reset();
      } else if (startIndex > sendingIndex()) {
        ivIndex = startIndex;
        isIvUpdate = false;
      }
      mesh = {network, application: applicationKey(keyBytes(appKey)), address};
      devices.clear();
      deviceKeys.clear();
      for (const device of newDevices) {
        devices.set(device.meshAddress, device);
        if (device.dhmKey.length === KEY_LENGTH)
          deviceKeys.set(device.meshAddress, {key: Uint8Array.from(device.dhmKey)});
      }
    },

    /** The link to the mesh, or its end. */
    setLink(send: typeof write): void {
      write = send;
      transport.reset();
    },
    receive(data: Uint8Array): void {
      const pdu = mesh && openNetwork(data, mesh.network, ivIndex);
      if (pdu) transport.receive(pdu);
    },

    stop(): void {
      for (const timer of timers) clearTimeout(timer);
      timers.clear();
      queue.clear();
      for (const {fail} of [...open]) fail('cancelled');
      transport.cancel();
      mesh = undefined;
      write = undefined;
    },

    /** Says something at once. Without a link it goes nowhere. */
    say: (to: number, opcode: number, params: ArrayLike<number>, key: AccessKey = needMesh().application) =>
      transport.send(to, opcode, params, key),

    /** Says it in turn. What follows ends its repetitions, which would undo it. */
    send(to: number, opcode: number, params: ArrayLike<number>, isImmediate = false): void {
      const say = (left: number) => {
        if (!write) return;
        session.say(to, opcode, params).catch(() => undefined);
        if (left > 1) repetition = after(BETWEEN_REPEATS_MS, () => say(left - 1));
      };
      const send = () => {
        clearTimeout(repetition);
        say(isUnicast(to) ? 1 : GROUP_TIMES);
      };
      queue.add({send, drop: () => undefined}, isImmediate);
    },

    /** Says it again until the answer is there. */
    ask({
      to,
      opcode,
      params,
      answerOpcode,
      key,
      isAnswer,
      retries = 2,
      tryMs = TRY_MS,
      isQueued,
      isImmediate,
    }: Question) {
      return new Promise<{opcode: number; meshAddress: number; params: number[]}>((resolve, reject) => {
        let triesLeft = retries;
        let timer: ReturnType<typeof setTimeout> | undefined;
        const end = () => {
          clearTimeout(timer);
          open.delete(question);
        };
        const question = {
          hear({from, opcode: heard, params: told, isConfiguration}: Heard) {
            if (heard !== answerOpcode || isConfiguration !== (key !== undefined && key.aid === undefined)) return;
            if ((isUnicast(to) && from !== to) || isAnswer?.(told) === false) return;
            end();
            resolve({opcode: heard, meshAddress: from, params: told});
          },
          fail(reason: string) {
            end();
            reject(new Error(`${reason}: opcode ${opcode.toString(16)} @${to.toString(16)}`));
          },
        };
        const attempt = (isFirst: boolean) => {
          const send = () => {
            if (!open.has(question)) return;
            // What cannot be sent now may be later: the link comes back, or the last try ends.
            session.say(to, opcode, params, key).catch(() => undefined);
            timer = setTimeout(() => (triesLeft-- > 0 ? attempt(false) : question.fail('no answer')), tryMs);
          };
          if (isQueued) queue.add({send, drop: () => question.fail('cancelled')}, !isFirst || isImmediate === true);
          else send();
        };
        open.add(question);
        attempt(true);
      });
    },
  };
  return session;
}
