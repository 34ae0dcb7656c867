import {uptime} from '../../app/platform/uptime';
import {isAddressed} from '../building/air';
import type {Building} from '../building/building';
import type {Device} from '../building/device';
import {join, ofText} from './bytes';
import {configurationWorks} from './configuration';
import {elementsOf} from './elements';
import {fading, withFading} from './fading';
import {type Answer, numberOf, octetsOf, readOpcode, workFor} from './models';
import {type NetworkKeys, type NetworkMessage, networkKeys, sealNetwork} from './networkLayer';
import {type AccessMessage, createTransport, indexIn, isUnicast} from './transport';

const ALL_NODES = 0xffff;
const TTL = 7;
/** A command that comes again within this time, with its number, is the same one. */
const SAME_MS = 6000;
const ANSWER_MS = 20;
/** Answers to a question to many spread out over this time, for each node that hears it. */
const SPREAD_MS = 4;
const LATE_MS = 10_000;

const derived = new Map<string, NetworkKeys>();
/** Keys of a network; all its nodes share the work. */
export function keysOf(netKey: string): NetworkKeys {
  const keys = derived.get(netKey) ?? networkKeys(ofText(netKey));
  derived.set(netKey, keys);
  return keys;
}

export type MeshNode = ReturnType<typeof createNode>;

/** A device as a node of its mesh. `sent` takes what it sends, to others and to phones that are linked to it. */
export function createNode(
  building: Building,
  device: Device,
  sent: (pdu: Uint8Array, message: NetworkMessage) => void,
  left: () => void,
  /** The answer to this address goes out over the device's own link. */
  isLinkedTo: (address: number) => boolean,
) {
  /** the last command of each sender to each model */
  const obeyed = new Map<string, {transaction: number; at: number}>();

  const transport = createTransport({
    membership: () => device.membership,
    received,
    isFull: () => !!building.strike('refused', device, 'air'),
    send(message) {
      if (!device.membership) return;
      const {netKey} = device.membership;
      const whole = {...message, ttl: TTL, seq: ++device.membership.sno};
      sent(sealNetwork(keysOf(netKey), indexIn(device.membership), whole), whole);
    },
  });

  function answer({src, dst, isByDeviceKey}: AccessMessage, element: number, {opcode, params}: Answer, of: number) {
    if (building.strike('unanswered', device, of)) return;
    const late = building.strike('late', device, of);
    const spread = isUnicast(dst) ? ANSWER_MS : ANSWER_MS + building.state.devices.length * SPREAD_MS;
    const ms = ANSWER_MS + building.random() * spread + (late ? (late.ms ?? LATE_MS) : 0);
    const speaker = building.strike('wrongSender', device, of) ? element + 1 : element;
    const say = () => transport.send(speaker, src, join(octetsOf(opcode), params), isByDeviceKey);
    setTimeout(say, ms);
    if (building.strike('twice', device, of)) setTimeout(say, ms + ANSWER_MS);
  }

  function configure(heard: AccessMessage, opcode: string, params: Uint8Array) {
    const {membership} = device;
    const work = configurationWorks[opcode];
    if (!membership || !work || heard.dst !== membership.address) return;
    const of = numberOf(opcode);
    const isRefused = !!building.strike('refused', device, of);
    const status = work(device, membership, params, {
      isRefused,
      stays: isLinkedTo(heard.src) && !!building.strike('refused', device, 'leaving'),
      left() {
        transport.forget();
        left();
        building.touch();
      },
    });
    building.touch();
    if (status) answer(heard, membership.address, {opcode: status[0], params: status[1]}, of);
  }

  /** The elements that a message is for, each with the models that may read it. */
  function addressed({dst}: AccessMessage, opcode: string): [number, number[]][] {
    const {membership} = device;
    if (!membership) return [];
    const {address, bindings} = membership;
    const elements = elementsOf(device).map((models, index): [number, number[]] => [
      address + index,
      models.filter((model) => !bindings || bindings[address + index]?.includes(model)),
    ]);
    if (isUnicast(dst)) return elements.filter(([element]) => element === dst);
    if (dst !== ALL_NODES && !isAddressed(device, {to: dst, opcode: numberOf(opcode)})) return [];
    return elements.slice(0, 1);
  }

  /** The same command again changes nothing, though its answer may be missing still. */
  function isRepeated({src, dst}: AccessMessage, model: number, transaction: number | undefined): boolean {
    if (transaction === undefined) return false;
    const kind = [src, dst, model].join();
    const last = obeyed.get(kind);
    if (last?.transaction === transaction && uptime() - last.at < SAME_MS) return true;
    obeyed.set(kind, {transaction, at: uptime()});
    return false;
  }

  function act(heard: AccessMessage, opcode: string, params: Uint8Array) {
    const of = numberOf(opcode);
    for (const [element, models] of addressed(heard, opcode)) {
      const work = workFor(opcode, models);
      if (!work) continue;
      const {transactionAt} = work;
      const transaction = transactionAt === undefined ? undefined : params[transactionAt];
      const isRefused = isRepeated(heard, work.model, transaction) || !!building.strike('refused', device, of);
      const {laserKey} = building.state;
      const reply = fading(device, () => work.act(device, params, {isRefused, laserKey}));
      building.touch();
      if (reply && !work.isSilent) answer(heard, element, withFading(device, reply), of);
    }
  }

  function received(heard: AccessMessage) {
    const opcode = readOpcode(heard.message);
    const params = heard.message.subarray(opcode.length / 2);
    const of = numberOf(opcode);
    const take = () => (heard.isByDeviceKey ? configure : act)(heard, opcode, params);
    if (building.strike('lost', device, of)) return;
    const delay = building.strike('delayed', device, of);
    if (delay) setTimeout(take, delay.ms ?? LATE_MS);
    else take();
  }

  return {
    device,
    /** Takes a message of its network that is meant for it; tells whether others may want it too. */
    hear(message: NetworkMessage, pdu: Uint8Array): boolean {
      const {membership} = device;
      if (!membership) return false;
      const {address, elementCnt, groups} = membership;
      const isOwn = (each: number) => each >= address && each < address + elementCnt;
      if (isOwn(message.src)) return false;
      const {dst} = message;
      const isMeant = isOwn(dst) || dst === ALL_NODES || groups[dst];
      if (isMeant && !building.strike('refused', device, 'sender')) transport.receive(message, pdu);
      return !isOwn(dst);
    },
  };
}
