// What other phones tell light strings. The last press counts, so this phone must not repeat an older command after it.
// Who has pressed at the same time does not know which press was the last: the higher address decides for both. It goes
// on until the other one is silent, and that one gives way as soon as it hears that.
// Lamps are not told again and again: of these it is found out here since when a phone wants what it says, and the orders decide.

import type {OtherPress} from '../../platform/meshStack/types';
import {uptime} from '../../platform/uptime';
import {readFields} from '../packets/fields';
import {bigDataScene, lightStringPackets as packets} from '../packets/lightString';
import {isUnicast} from './network';
import {isUndoing, type Said} from './standing';
import type {Heard} from './transport';

/** Other phones repeat their commands too. With some of them lost the next one comes within this time, */
const SAME_MS = 500;
/** and so much later for each octet. */
const SAME_MS_MORE = 40;
/** Lamps on the way may hold up what a phone says. When it says the same so much later, somebody has pressed again. */
const PAUSE_MS = 1000;
/** Two phones hear each other's first words that late. */
const TOGETHER_MS = 100;
/** Whoever has heard this phone, and gives way, is silent by then. */
const SILENT_MS = 350;
const EVERYBODY = 0xffff;
/** before the addresses that an effect names, and their number */
const NAMED = 2;

interface Ports {
  /** the phone's own */
  address(): number;
  /** Gives what this phone goes on to say all the same. */
  rivals(command: Rival): readonly Said[];
  /** Called each time that another phone says so. `own`: what this one goes on to say against it. */
  told(command: Said, own: readonly Said[]): void;
}

interface Press {
  text: string;
  command: Said;
  /** One level goes to each string by itself. */
  to: Set<number>;
  /** when it was heard first */
  since: number;
}

/** What a phone says without a longer pause. Its short messages wait while long ones go out. */
interface Talk {
  presses: readonly Press[];
  /** when it was heard last */
  at: number;
}

/** Colours stand before them: the longest list that fits is the true one. */
function namedByEffect(params: readonly number[]): number[] {
  const start = params.findIndex((mark, at) => mark === NAMED && params[at + 1] === params.length - at - 2);
  return start < 0 ? [] : params.slice(start + 2);
}

/** Nothing where it changes no light. Nobody is named where all are meant. */
function commandIn({to, opcode, params}: Heard): Said | undefined {
  const said = {to, isUnanswered: true};
  if (opcode === packets.brightness.opcode) return {...said, topic: 'level'};
  if (opcode === packets.onOff.opcode) {
    return {...said, topic: 'power', meant: readFields(packets.onOff.request, params).addresses};
  }
  if (opcode !== packets.scene.opcode || params[0] === bigDataScene) return undefined;
  return {...said, topic: 'effect', meant: namedByEffect(params)};
}

/** What another phone tells strings, each time that it says so */
export interface Rival extends Said {
  /** when it was heard first */
  since: number;
  /** Where both have pressed at the same time, its command holds. */
  isHigher: boolean;
}

/** Whether this phone, which says something else since then, leaves it to the other one. Long messages are heard later. */
export const givesWay = (own: {since: number; takesMs?: number}, {since, isHigher}: Rival): boolean => {
  const lateMs = 2 * (own.takesMs ?? 0);
  return isHigher ? uptime() >= own.since + SILENT_MS + lateMs : since >= own.since + TOGETHER_MS + lateMs;
};

export function createOthers({address, rivals, told}: Ports) {
  const talks = new Map<number, Talk>();
  return {
    hear(message: Heard): void {
      const {from, to, opcode, params} = message;
      // Who is in a group is not known here.
      const command = (isUnicast(to) || to === EVERYBODY) && commandIn(message);
      if (!command) return;
      const text = `${opcode} ${params}`;
      const {presses, at} = talks.get(from) ?? {presses: [], at: 0};
      const isGoingOn = uptime() < at + SAME_MS + SAME_MS_MORE * params.length;
      const before = isGoingOn ? presses : [];
      const press = before.find((each) => each.text === text) ?? {text, command, to: new Set(), since: uptime()};
      command.isOneOfMany = press.to.add(to).size > 1;
      // What it has undone itself is a new press when it says it again.
      const isUndone = (older: Press) => isUndoing({...older.command, alsoTo: [...older.to]}, command);
      const others = before.filter((each) => each !== press && !isUndone(each));
      talks.set(from, {presses: [...others, press], at: uptime()});
      told(command, rivals({...command, since: press.since, isHigher: from > address()}));
    },
  };
}

/** What a phone wants of a lamp or group: it says so in one message for each number of channels, and each of them several times. */
interface Wish {
  /** when it was heard first, and last */
  since: number;
  at: number;
  /** the messages by opcode and length, and which of them was heard last */
  said: Map<string, string>;
  kind: string;
}

/** Takes each command of this phone and of others, and gives since when that phone says so. */
export function createWishes(address: () => number) {
  const wishes = new Map<string, Wish>();
  return ({from, to, opcode, params}: Omit<Heard, 'isConfiguration'>): OtherPress => {
    const now = uptime();
    const [kind, text] = [`${opcode} ${params.length}`, `${params}`];
    const last = wishes.get(`${from} ${to}`);
    const before = last?.said.get(kind);
    const isGoingOn = last && now < last.at + PAUSE_MS && (!before || (before === text && last.kind === kind));
    const wish = isGoingOn ? last : {since: now, said: new Map()};
    wish.said.set(kind, text);
    wishes.set(`${from} ${to}`, Object.assign(wish, {at: now, kind}));
    const isSame = wishes.get(`${address()} ${to}`)?.said.get(kind) === text;
    return {since: wish.since, isHigher: from > address(), isSame};
  };
}
