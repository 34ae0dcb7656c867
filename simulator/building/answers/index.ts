import {lightStringAnswers} from './lightString';
import type {Answer} from './reply';
import {sigAnswers} from './sig';
import {vorentaAnswers} from './vorenta';

/** What the devices do with the messages that they understand, by opcode. */
export const answers: Readonly<Record<number, Answer | undefined>> = {
  ...sigAnswers,
  ...vorentaAnswers,
  ...lightStringAnswers,
};
