import type {Building} from './building';
import {type Device, isThere} from './device';

export const ALL_NODES = 0xffff;
const GROUPS_FROM = 0xc000;
const VENDOR_MODELS: Record<number, number | undefined> = {741: 0x010002e5, 529: 0x0211};

export const isUnicast = (address: number) => address < 0x8000;

/** A secured message on the air. What a device does with it is a function, so that the bytes need not be invented. */
export interface Message<A> {
  netKey: string;
  /** key of an application, or the device's own for configuration */
  appKey?: string;
  deviceKey?: string;
  from: number;
  to: number;
  sno: number;
  opcode: number;
  /** Gives the answer, nothing when the device stays silent. */
  act(device: Device, isRefused: boolean): A | undefined;
}

export interface Arrival<A> {
  from: number;
  answer: A;
}

const companyOf = (opcode: number) => opcode >> 8;

export function isAddressed({membership}: Device, {to, opcode}: Pick<Message<unknown>, 'to' | 'opcode'>): boolean {
  if (!membership) return false;
  if (to === ALL_NODES) return true;
  if (to < GROUPS_FROM) return to >= membership.address && to < membership.address + membership.elementCnt;
  const subscribed = membership.groups[to] ?? [];
  const vendorModel = opcode > 0xffff ? VENDOR_MODELS[companyOf(opcode)] : undefined;
  // SIG models on one element share their subscriptions.
  return vendorModel === undefined
    ? subscribed.some((id) => id >= 0x1000 && id < 0x1400)
    : subscribed.includes(vendorModel);
}

function isReadable({membership}: Device, {netKey, appKey, deviceKey}: Message<unknown>): boolean {
  if (membership?.netKey !== netKey) return false;
  return deviceKey === undefined ? membership.appKey === appKey : membership.deviceKey === deviceKey;
}

function isFresh({membership}: Device, {from, sno}: Message<unknown>): boolean {
  if (!membership || sno <= (membership.heard[from] ?? -1)) return false;
  membership.heard[from] = sno;
  return true;
}

const FIRST_ANSWER_MS = 60;
/** Answers of many nodes to one question spread out, else they would drown each other. */
const ANSWER_SPACING_MS = 4;
/** Answers that come this close together are handed over together. */
const BUNCH_MS = 50;
const LATE_MS = 10_000;

/** Lets every node that the message reaches act, and hands over the answers as they come in. */
export function broadcast<A>(building: Building, message: Message<A>, arrived: (arrivals: Arrival<A>[]) => void) {
  const {opcode} = message;

  function reach(devices: Device[]) {
    const bunches = new Map<number, Arrival<A>[]>();
    const deliver = (ms: number, arrival: Arrival<A>) => {
      const due = Math.ceil(ms / BUNCH_MS) * BUNCH_MS;
      const bunch = bunches.get(due);
      if (bunch) bunch.push(arrival);
      else bunches.set(due, [arrival]);
    };

    const hearers = devices.filter((device) => isThere(device) && isFresh(device, message));
    const spread = Math.max(FIRST_ANSWER_MS, hearers.length * ANSWER_SPACING_MS);
    for (const device of hearers) {
      const from = isUnicast(message.to) ? message.to : (device.membership?.address ?? 0);
      const answer = message.act(device, Boolean(building.strike('refused', device, opcode)));
      if (answer === undefined) continue;
      if (device.membership) device.membership.sno++;
      if (building.strike('unanswered', device, opcode)) continue;
      const late = building.strike('late', device, opcode);
      const ms = FIRST_ANSWER_MS + building.random() * spread + (late ? (late.ms ?? LATE_MS) : 0);
      const arrival = {from: building.strike('wrongSender', device, opcode) ? from + 1 : from, answer};
      deliver(ms, arrival);
      if (building.strike('twice', device, opcode)) deliver(ms + 2 * BUNCH_MS, arrival);
    }
    if (hearers.length) building.touch();
    for (const [ms, arrivals] of bunches) setTimeout(() => arrived(arrivals), ms);
  }

  const atOnce: Device[] = [];
  for (const device of building.state.devices) {
    const isMeant = isThere(device) && isAddressed(device, message) && isReadable(device, message);
    if (!isMeant || building.strike('lost', device, opcode)) continue;
    const delay = building.strike('delayed', device, opcode);
    // What has come from the same sender meanwhile makes it a replay.
    if (delay) setTimeout(() => reach([device]), delay.ms ?? LATE_MS);
    else atOnce.push(device);
  }
  reach(atOnce);
}
