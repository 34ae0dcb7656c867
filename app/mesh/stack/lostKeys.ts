// Nodes write down what they were told a second or two later. One that has lost its power before is a member that is deaf
// to every command, until it is given the key of the application and its bindings once more.

import {bytesToHex} from '@noble/ciphers/utils.js';
import type {StackDevice} from '../../platform/meshStack/types';
import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {messageOf} from '../../utils/messageOf';
import {CompositionData} from '../compositionData';
import {NodeInfo} from '../nodeInfo';
import {meshOpcodes} from '../opcodes';
import {createConfiguration} from './configuration';
import type {Session} from './session';

const log = LOG.extend('MESH');

/** Members that are there have been heard by then. */
const FIRST_MS = 10_000;
/** One is asked at a time, and seldom: what the user wants needs the air. */
const BETWEEN_MS = 5000;
/** until a member that does not answer is asked again, at first; then it takes twice as long each time */
const AGAIN_MS = 30_000;
const LONGEST_MS = 300_000;
/** the same for one that has just joined: whoever installs it may switch it off and on */
const FRESH_MS = 8000;

interface Doubt {
  /** not before */
  at: number;
  waitMs: number;
  /** It was given its keys just now: that it speaks does not say yet that it will keep them. */
  isFresh?: boolean;
}

export function createLostKeys(session: Session, isBusy: () => boolean) {
  const {devices, deviceKeys, queue, events, after} = session;
  /** by address, with the device's key: a new device at the address starts anew */
  const sure = new Map<number, string>();
  const doubts = new Map<number, Doubt>();
  /** members that the app may hand over with its others much later */
  const joined = new Map<number, StackDevice>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Somebody has spoken since the last question: a link over which nothing comes back counts as dead. */
  let isHeard = false;

  const nameOf = ({dhmKey}: StackDevice) => bytesToHex(Uint8Array.from(dhmKey));
  function trust(device: StackDevice): void {
    sure.set(device.meshAddress, nameOf(device));
    doubts.delete(device.meshAddress);
  }
  const isDue = (device: StackDevice) =>
    deviceKeys.has(device.meshAddress) &&
    sure.get(device.meshAddress) !== nameOf(device) &&
    (doubts.get(device.meshAddress)?.at ?? 0) <= uptime();

  const memberAt = (address: number) => devices.get(address) ?? joined.get(address);
  const members = () => [...joined.values(), ...devices.values()].filter((each) => memberAt(each.meshAddress) === each);

  session.listen(({from, isConfiguration}) => {
    isHeard = true;
    const device = memberAt(from);
    if (device && !isConfiguration && !doubts.get(from)?.isFresh) trust(device);
  });

  /** Rejects when it does not answer. */
  async function check(device: StackDevice): Promise<void> {
    const {meshAddress: address} = device;
    const key = deviceKeys.get(address);
    if (!key) return;
    const node = createConfiguration(session, {address, key});
    const {nodeInfo} = device;
    const known = nodeInfo.length ? CompositionData.toBytes(NodeInfo.from(nodeInfo).cpsData) : await node.composition();
    if (await node.hasKeys(known)) return trust(device);
    log.warn(`The member @${address} has lost its keys, and gets them again.`);
    doubts.set(address, {at: uptime() + AGAIN_MS, waitMs: AGAIN_MS, isFresh: true});
    await node.addApplicationKey(session.needMesh().application.key);
    for (const bind of node.bindings(known)) await bind();
    // Its answer tells the app that it is there.
    void session.send(address, meshOpcodes.G_ONOFF_GET, []);
  }

  async function look(): Promise<void> {
    const device = isHeard && !queue.length() && !isBusy() ? members().find(isDue) : undefined;
    if (!device) return;
    isHeard = false;
    const {waitMs = AGAIN_MS, ...rest} = doubts.get(device.meshAddress) ?? {};
    const next = {...rest, at: uptime() + waitMs, waitMs: Math.min(2 * waitMs, LONGEST_MS)};
    doubts.set(device.meshAddress, next);
    await check(device).catch((error) => log.debug('A member may be without power:', messageOf(error)));
  }

  const goOn = (ms: number) => {
    clearTimeout(timer);
    timer = after(ms, () => void (session.isLinked() && look().finally(() => goOn(BETWEEN_MS))));
  };
  /** What has just joined may be pressed next, and is looked at as soon as it has written down its keys. */
  function firstIn(): number {
    const dues = [...doubts.values()].flatMap(({at, isFresh}) => (isFresh ? at - uptime() : []));
    return Math.max(0, Math.min(FIRST_MS, ...dues));
  }
  events.add('deviceStatusLogin', () => {
    // The node at the other end has answered just now. It may be the only one, and deaf to all questions.
    isHeard = true;
    goOn(firstIn());
  });

  return {
    /** It has got its keys, and may lose its power before it has written them down. */
    given(device: StackDevice): void {
      const {meshAddress: address} = device;
      joined.set(address, device);
      sure.delete(address);
      doubts.set(address, {at: uptime() + BETWEEN_MS, waitMs: FRESH_MS, isFresh: true});
    },
  };
}
