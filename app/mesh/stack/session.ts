// What the parts of the stack share: the keys of the mesh, the phone's sequence numbers, the link, and who waits for what.

import type {BleCentral} from '../../platform/bleCentral/types';
import type {StackDevice} from '../../platform/meshStack/types';
import type {NetworkBeacon} from './beacon';
import {type AccessKey, applicationKey, type NetworkKeys, networkKeys} from './derive';
import {createEvents} from './events';
import {openNetwork, sealNetwork} from './network';
import {createQueue} from './queue';
import {createSpeech} from './speech';
import {createTransport, type Heard} from './transport';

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

export type Session = ReturnType<typeof createSession>;

export function createSession(central: BleCentral) {
  const events = createEvents();
  const queue = createQueue();
  const devices = new Map<number, StackDevice>();
  const deviceKeys = new Map<number, AccessKey>();
  const timers = new Set<ReturnType<typeof setTimeout>>();
  const listeners = new Set<(message: Heard) => void>();
  let mesh: Mesh | undefined;
  let seq = 0;
  let reportedSeq = 0;
  /** as the last beacon told it; while an update is under way, everybody still sends with the one before */
  let ivIndex = 0;
  let isIvUpdate = false;
  let isIvHeard = false;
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
      speech.hear(message);
      for (const listen of listeners) listen(message);
    },
  });

  const speech = createSpeech({
    queue,
    after,
    isLinked: () => write !== undefined,
    say: async (to, opcode, params, key = needMesh().application, wish = {}) =>
      transport.send(to, opcode, params, key, wish),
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
      speech.cancel();
      transport.cancel();
      mesh = undefined;
      write = undefined;
    },

    say: speech.say,
    send: speech.send,
    ask: speech.ask,
  };
  return session;
}
