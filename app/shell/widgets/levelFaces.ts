import {colors} from '../theme';

/**
 * Colours say what the lamp does: green on ink is on, purple is off, grey cannot be used. `empty` has no lamp yet: the
 * owner says so when − or + is pressed.
 */
export type LevelFace = 'on' | 'off' | 'empty' | 'disabled';

export interface LevelProps {
  /** what is set: "Reception" */
  label: string;
  value: number;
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
  empty: {...grey, sign: 'ink'},
  disabled: {...grey, sign: 'disabled'},
} as const;

export const isLocked = (face: LevelFace) => face === 'disabled' || face === 'empty';
