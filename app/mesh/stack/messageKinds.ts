// How often a message is said follows from what it is: a question, a command that lamps may be told without answering, or
// anything else. The tables of messages tell.

import {meshOpcodes, messages} from '../opcodes';
import {bigDataScene, lightStringPackets} from '../packets/lightString';
import type {Packet} from '../packets/packet';
import {vorentaPackets} from '../packets/vorenta';

const questions = new Set<number>();
const commands = new Map<number, {silent: number; answer: number}>();
for (const [opcode, kind, answer] of Object.values(messages)) {
  if (kind === 'question') questions.add(opcode);
  else if (kind) commands.set(opcode, {silent: meshOpcodes[kind], answer: meshOpcodes[answer]});
}
const packets: Packet[] = [...Object.values(vorentaPackets), ...Object.values(lightStringPackets)];
for (const {opcode, isQuestion} of packets) if (isQuestion) questions.add(opcode);
const ownCommands = new Set(packets.flatMap(({opcode, isCommand}) => (isCommand ? opcode : [])));

/** Once is enough. */
export const isQuestion = (opcode: number) => questions.has(opcode);

/** in place of an effect: which files have you? */
const FILES = 5;

/** Whether lamps may shine otherwise after it, for longer than light strings blink. */
export const isChange = (opcode: number, {0: scene, 1: step}: ArrayLike<number>) =>
  !isQuestion(opcode) &&
  opcode !== lightStringPackets.remind.opcode &&
  !(opcode === lightStringPackets.scene.opcode && scene === bigDataScene && step === FILES);

/** The same command for lamps that are not to answer; where there is none, the command itself. */
export const withoutAnswer = (opcode: number) => commands.get(opcode)?.silent ?? opcode;

const silentCommands = new Set([...commands.values()].map(({silent}) => silent));
/** Lamps may do otherwise after it. */
export const isCommand = (opcode: number) =>
  commands.has(opcode) || silentCommands.has(opcode) || ownCommands.has(opcode);

/** What a lamp answers to a command that has both kinds. */
export const answerTo = (opcode: number) => commands.get(opcode)?.answer;
