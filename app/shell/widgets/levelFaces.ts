import {colors} from '../theme';

/**
 * Colours say what the lamp does: green on ink is on, purple is off, grey cannot be used, or may be otherwise by now
 * (`unheard`). `empty` has no lamp yet: the owner says so when − or + is pressed.
 */
export type LevelFace = 'on' | 'off' | 'unheard' | 'empty' | 'disabled';

export interface LevelProps {
  /** what is set: "Reception" */
  label: string;
  value: number;
  /** of several lamps that differ: the lowest value, and `value` is the highest */
  lowest?: number;
  min?: number;
  max?: number;
  face: LevelFace;
  /** the value is on its way to the lamp */
  running?: boolean;
  /** how a value reads; "80%" unless told otherwise */
  format?: (value: number) => string;
  /** each value passed while the finger moves */
  onChange?: (value: number) => void;
  /** the value chosen; the owner takes it over at once. `isStep`: by a press, and more may follow quickly. */
  onDone: (value: number, isStep?: boolean) => void;
}

export const percent = (value: number) => `${value}%`;

/** "80%"; "30–80%" of lamps that differ, in two lines, so that − and + keep their places when they are alike again */
export const readingOf = ({
  value,
  lowest,
  format = percent,
}: Pick<LevelProps, 'value' | 'lowest' | 'format'>): string =>
  lowest === undefined ? format(value) : `${lowest}–\n${format(value)}`;

/** Where a step begins. The first one makes lamps alike that differ, so that none of them goes the other way. */
export const stepStart = ({value, lowest}: Pick<LevelProps, 'value' | 'lowest'>, by: number): number =>
  lowest === undefined ? value : by < 0 ? lowest + 1 : value - 1;

const grey = {
  fill: colors.disabled,
  groove: colors.groove,
  ring: colors.disabledRing,
  height: 4,
  capsule: colors.inset,
  digits: 'hint',
} as const;

export const faces = {
  on: {
    fill: colors.on,
    groove: colors.grooveOn,
    ring: colors.socket,
    height: 8,
    capsule: colors.socket,
    digits: 'on',
    sign: 'white',
  },
  off: {
    fill: colors.off,
    groove: colors.groove,
    ring: colors.edge,
    height: 4,
    capsule: colors.inset,
    digits: 'off',
    sign: 'ink',
  },
  unheard: {...grey, sign: 'ink'},
  empty: {...grey, sign: 'ink'},
  disabled: {...grey, sign: 'disabled'},
} as const;

export const isLocked = (face: LevelFace) => face === 'disabled' || face === 'empty';
