// The life of an order for one lamp, from the press to its end.

import type {Outcome} from './types';

/** waiting: for its turn on the air. told: it is out, the lamp is to be asked. asked: the lamp is to answer. */
export type Stage = 'waiting' | 'told' | 'asked';

const life = [
  // stage, what happens, what follows
  ['waiting', 'goes out', 'told'],
  ['waiting', 'goes out unasked', 'obeyed'],

  ['told', 'question goes out', 'asked'],

  ['asked', 'lamp is as it shall be', 'obeyed'],
  // How brightly it shines is the next question.
  ['asked', 'lamp shines', 'told'],
  ['asked', 'lamp may have missed it', 'waiting'],
  ['asked', 'lamp does otherwise', 'refused'],
  ['asked', 'lamp stays silent', 'silent'],
  // It has answered over the link before, which may hear others than this one, or to a question that was meant for others.
  ['told', 'lamp has answered before', 'obeyed'],
  ['asked', 'lamp has answered before', 'obeyed'],
  // It was told over that one, and only its answer is missing.
  ['asked', 'lamp is out of hearing', 'open'],
  // Question and answer may have gone with the old one,
  ['asked', 'new link', 'told'],
  // and so may what it was told.
  ['told', 'lamp may have missed it', 'waiting'],

  ['waiting', 'newer order', 'overtaken'],
  ['told', 'newer order', 'overtaken'],
  ['asked', 'newer order', 'overtaken'],

  // The user has removed it meanwhile.
  ['waiting', 'lamp leaves', 'overtaken'],
  ['told', 'lamp leaves', 'overtaken'],
  ['asked', 'lamp leaves', 'overtaken'],

  ['waiting', 'no link', 'unlinked'],
  ['told', 'no link', 'unlinked'],
  ['asked', 'no link', 'unlinked'],

  // The app goes away, or has another network open: whoever comes back finds news, and nothing that a lamp has failed to do.
  ['waiting', 'user leaves', 'unlinked'],
  ['told', 'user leaves', 'overtaken'],
  ['asked', 'user leaves', 'overtaken'],
] as const satisfies readonly [Stage, string, Stage | Outcome][];

export type Happening = (typeof life)[number][1];

/** The next stage, or how the order ends; nothing where this changes nothing. */
export const whatFollows = (stage: Stage, happening: Happening): Stage | Outcome | undefined =>
  life.find(([from, what]) => from === stage && what === happening)?.[2];

export const isStage = (next: Stage | Outcome): next is Stage => life.some(([stage]) => stage === next);
