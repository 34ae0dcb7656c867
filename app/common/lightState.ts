// What can be set on a lamp, a group or an area: the same for all three, whatever their records call it.

import type {ChnCfg, ControlledNode, MeshNode} from './records';

export interface LightState {
  isOn: boolean;
  /** percent */
  level: number;
  /** share of each channel, percent of the level */
  ratios: readonly number[];
  /** ms that a change takes; null: at once */
  transitionMs: number | null;
}

const FULL = 100;

/** Whether a lamp is on does not stand in its record: the lamp tells it. */
export const stateOfNode = ({l, cl, d}: MeshNode, isOn = false): LightState => ({
  isOn,
  level: l ?? FULL,
  ratios: cl ?? [],
  transitionMs: d ?? null,
});

/** Groups and areas are alike. */
interface Lit {
  onOff?: boolean | 0 | 1;
  level?: number;
  chnCfg?: Partial<ChnCfg>;
  transitionTime?: number | null;
}

export const stateOfGroup = ({onOff, level, chnCfg, transitionTime}: Lit): LightState => ({
  isOn: !!onOff,
  level: level ?? FULL,
  ratios: chnCfg?.chn ?? [],
  transitionMs: transitionTime ?? null,
});

/** Whether lamps that are so shine alike. */
export const shinesLike = (one: LightState, other: LightState): boolean =>
  one.isOn === other.isOn && (!one.isOn || (one.level === other.level && `${one.ratios}` === `${other.ratios}`));

/** The record as it would be; what is absent stays as it is. */
export const nodeWith = (node: MeshNode, {isOn, level, ratios, transitionMs}: Partial<LightState>): ControlledNode => ({
  ...node,
  ...(isOn !== undefined && {o: isOn ? 1 : 0}),
  ...(level !== undefined && {l: level}),
  ...(ratios && {cl: [...ratios]}),
  ...(transitionMs !== undefined && {d: transitionMs}),
});

export const groupWith = <G extends Lit>(group: G, {isOn, level, ratios, transitionMs}: Partial<LightState>): G => ({
  ...group,
  ...(isOn !== undefined && {onOff: isOn ? 1 : 0}),
  ...(level !== undefined && {level}),
  ...(ratios && group.chnCfg && {chnCfg: {...group.chnCfg, chn: [...ratios]}}),
  ...(transitionMs !== undefined && {transitionTime: transitionMs}),
});
