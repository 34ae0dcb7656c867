// What other phones tell light strings. The last press counts, so this phone must not repeat an older command after it.

import {uptime} from '../../platform/uptime';
import {readFields} from '../packets/fields';
import {bigDataScene, lightStringPackets as packets} from '../packets/lightString';
import type {Said} from './standing';
import type {Heard} from './transport';

/** Other phones repeat their commands too, with pauses no longer than this. */
const SAME_MS = 400;
const EVERYBODY = 0xffff;
/** before the addresses that an effect names, and their number */
const NAMED = 2;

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

/** `tells` hears each press once. */
export function createOthers(tells: (command: Said) => void) {
  const last = new Map<string, {text: string; at: number}>();
  return {
    hear(message: Heard): void {
      // Who is in a group is not known here.
      const command = message.to === EVERYBODY && commandIn(message);
      if (!command) return;
      const who = `${message.from} ${message.opcode}`;
      const text = message.params.join();
      const before = last.get(who);
      last.set(who, {text, at: uptime()});
      if (before?.text !== text || uptime() >= before.at + SAME_MS) tells(command);
    },
  };
}
