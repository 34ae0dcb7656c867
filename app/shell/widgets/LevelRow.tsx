import {Level} from './Level';
import type {LevelProps} from './levelFaces';

interface LevelRowProps extends Omit<LevelProps, 'face' | 'format'> {
  disabled?: boolean;
}

/** A level with its name above it, that reads as the share of the largest one: "72.00%". */
export const LevelRow = ({disabled, max = 100, ...level}: LevelRowProps) => (
  <Level
    kind="titled"
    face={disabled ? 'disabled' : 'on'}
    max={max}
    format={(value) => `${((value * 100) / max).toFixed(2)}%`}
    {...level}
  />
);
