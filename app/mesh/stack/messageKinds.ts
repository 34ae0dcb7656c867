// What the name of a message tells of it.

import {lightStringOpcodes, meshOpcodes} from '../opcodes';
import {vorentaPackets} from '../packets/vorenta';

const opcodes: Record<string, number | undefined> = {
  ...meshOpcodes,
  ...lightStringOpcodes,
  ...Object.fromEntries(Object.entries(vorentaPackets).map(([name, {opcode}]) => [name, opcode])),
};
const names = new Map(Object.entries(opcodes).map(([name, opcode]) => [opcode, name]));

/** It changes nothing: everybody who hears it answers, and once is enough. */
export const isQuestion = (opcode: number) => !!names.get(opcode)?.endsWith('_GET');

const silentKind = (opcode: number) => opcodes[`${names.get(opcode)}_NOACK`];

/** The same command for lamps that are not to answer; where there is none, the command itself. */
export const withoutAnswer = (opcode: number) => silentKind(opcode) ?? opcode;

/** What a lamp answers to a command that has both kinds. */
export const answerTo = (opcode: number) =>
  silentKind(opcode) && opcodes[names.get(opcode)?.replace(/_SET$/, '_STATUS') ?? ''];
