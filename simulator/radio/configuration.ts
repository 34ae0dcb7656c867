import {type Device, leaveNetwork, type Membership, restart, storeSoon} from '../building/device';
import {compositionOf} from '../building/identity';
import {join, little, readLittle, toText} from './bytes';
import {elementsOf} from './elements';

// Codes of the statuses.
const DONE = 0x00;
const NO_SUCH_ELEMENT = 0x01;
const NO_SUCH_MODEL = 0x02;
const NO_SUCH_KEY = 0x03;
const NO_SUCH_NETWORK = 0x04;
const NO_ROOM = 0x05;
const OTHER_KEY_THERE = 0x06;
const TAKES_NO_GROUPS = 0x08;
const FAILED = 0x10;
const TAKES_NO_KEYS = 0x0d;

/** between the last word to the network and the restart without it */
const FAREWELL_MS = 200;
/** Models that speak with the key of the device: they configure it. */
const isConfiguring = (model: number) => model === 0x0000 || model === 0x0001;
const isGroup = (address: number) => address >= 0xc000 && address < 0xff00;

interface Circumstances {
  isRefused: boolean;
  /** It answers, and forgets to leave. */
  stays: boolean;
  /** The device has left its network. */
  left(): void;
}
type Work = (
  device: Device,
  own: Membership,
  params: Uint8Array,
  how: Circumstances,
) => [string, Uint8Array] | undefined;

/** Both messages about models end in the id, of two octets or of four. */
function statusOf(device: Device, own: Membership, element: number, model: number): number {
  const models = elementsOf(device)[element - own.address];
  if (!models) return NO_SUCH_ELEMENT;
  return models.includes(model) ? DONE : NO_SUCH_MODEL;
}

const readTarget = (params: Uint8Array) => ({
  element: readLittle(params, 0, 2),
  subject: readLittle(params, 2, 2),
  model: readLittle(params, 4, params.length - 4),
});

const without = (list: readonly number[] = [], value: number) => list.filter((each) => each !== value);

const changeKey =
  (isBound: boolean): Work =>
  (device, own, params, {isRefused}) => {
    const {element, subject, model} = readTarget(params);
    let status = statusOf(device, own, element, model);
    if (!status && isConfiguring(model)) status = TAKES_NO_KEYS;
    if (!status && (subject !== 0 || !own.appKey)) status = NO_SUCH_KEY;
    if (isRefused) status = FAILED;
    if (!status && own.bindings) {
      storeSoon(own);
      const others = without(own.bindings[element], model);
      own.bindings[element] = isBound ? [...others, model] : others;
    }
    return ['803e', join([status], params)];
  };

const changeGroup =
  (isMember: boolean): Work =>
  (device, own, params, {isRefused}) => {
    const {element, subject, model} = readTarget(params);
    let status = statusOf(device, own, element, model);
    if (!status && !isGroup(subject)) status = NO_SUCH_ELEMENT;
    if (!status && isConfiguring(model)) status = TAKES_NO_GROUPS;
    if (isRefused) status = FAILED;
    if (!status) {
      storeSoon(own);
      const others = without(own.groups[subject], model);
      own.groups[subject] = isMember ? [...others, model] : others;
      if (!own.groups[subject].length) delete own.groups[subject];
    }
    return ['801f', join([status], params)];
  };

/** The keys that a model takes: element and model, in the question as in the answer. */
const tellKeys =
  (answer: string): Work =>
  (device, own, params) => {
    const [element, model] = [readLittle(params, 0, 2), readLittle(params, 2, params.length - 2)];
    const status = statusOf(device, own, element, model);
    const isBound = !status && own.appKey && (!own.bindings || own.bindings[element]?.includes(model));
    return [answer, join([status], params, isBound ? little(0, 2) : [])];
  };

/** What the network asks of a node with the key of the device, by opcode as sent; with the answer. */
export const configurationWorks: Record<string, Work | undefined> = {
  '8008': (device) => ['02', join([0], compositionOf(device))],

  // Index of the network key, 12 bits, that of the application, 12 bits, and the key. There is room for one.
  '00': (_, own, params, {isRefused}) => {
    const indexes = readLittle(params, 0, 3);
    const key = toText(params.subarray(3, 19));
    let status = DONE;
    if (indexes & 0xfff) status = NO_SUCH_NETWORK;
    else if (indexes) status = NO_ROOM;
    else if (own.appKey && own.appKey !== key) status = OTHER_KEY_THERE;
    if (isRefused) status = FAILED;
    if (!status && own.appKey !== key) {
      storeSoon(own);
      own.appKey = key;
    }
    return ['8003', join([status], little(indexes, 3))];
  },
  // Index of the network key; the answer lists those of the application keys.
  '8001': (_, own, params) => ['8002', join([DONE], params, own.appKey ? little(0, 2) : [])],
  '804b': tellKeys('804c'),
  '804d': tellKeys('804e'),
  '803d': changeKey(true),
  '803f': changeKey(false),
  '801b': changeGroup(true),
  '801c': changeGroup(false),

  '8049': (device, _own, _params, {isRefused, stays, left}) => {
    if (isRefused) return undefined;
    if (!stays)
      setTimeout(() => {
        leaveNetwork(device);
        restart(device);
        left();
      }, FAREWELL_MS);
    return ['804a', new Uint8Array()];
  },
};
