import {isVorenta} from '../configs/project';
import {
  model_id_flexModule,
  model_id_gateway,
  model_id_light,
  model_id_sensor,
  modelLabel,
  typeIndicateOldGateway,
  typeIndicateOldLight,
  typeIndicateUnknown,
} from './models';
import type {NodeParticular} from './records';
import {twoWay} from './twoWay';

export type NodeKind = 'light' | 'sensor' | 'flexModule' | 'gateway';

interface Typed {
  node: {t?: number; p?: NodeParticular} | null | undefined;
}

const LASER_LIGHT = 8;
const FLEX_MODULE = 48;

/** What a flexible module is, as the server's `deviceType` and as its `p.t`. */
export const flexModuleDeviceType = twoWay({light: 1, sensor: 2});

const kindOfType = new Map<number | undefined, NodeKind>([
  [typeIndicateOldLight, 'light'],
  [typeIndicateOldGateway, 'gateway'],
  ...model_id_light.map(({value}) => [value, 'light'] as const),
  ...model_id_sensor.map(({value}) => [value, 'sensor'] as const),
  ...model_id_flexModule.map(({value}) => [value, 'flexModule'] as const),
  ...model_id_gateway.map(({value}) => [value, 'gateway'] as const),
]);

const NEWER_LIGHT_STRING = 0x8000;
/** A light string has its kind in the high byte of its type, and its length in the low one. */
const isLightString = (type: number) => (type | NEWER_LIGHT_STRING) >= 0xfa00 && (type | NEWER_LIGHT_STRING) < 0xfe00;

export function getModelIdStringType({node}: Typed): NodeKind {
  const known = kindOfType.get(node?.t);
  if (known) return known;
  const type = node?.t ?? 0;
  if (isLightString(type)) return 'light';
  if (type >= 64) return 'gateway';
  return type >= 32 ? 'sensor' : 'light';
}

/**
 * Lamps that blink and dim by the same messages. A flexible module that drives a light counts, although its kind is
 * "flexModule"; light strings do not.
 */
export function checkNodeIsLight({node}: Typed): boolean {
  const type = node?.t;
  if (type === undefined) return false;
  return (
    type < 32 || type === typeIndicateOldLight || (type === FLEX_MODULE && node?.p?.t === flexModuleDeviceType.light)
  );
}

export const checkNodeIsLightString = ({node}: Typed) => isLightString(node?.t ?? 0);
export const checkNodeIsLaserLight = ({node}: Typed) => node?.t === LASER_LIGHT;
export const checkNodeIsFlexModule = ({node}: Typed) => node?.t === FLEX_MODULE;
/** One that has just been claimed tells its own kind in the place of what it is to be. */
export const checkNodeIsFlexModuleUnconfigured = ({node}: Typed) =>
  node?.t === FLEX_MODULE && (node.p?.t === undefined || node.p.t === FLEX_MODULE);
export const checkNodeIsGateway = ({node}: Typed) => getModelIdStringType({node}) === 'gateway';

/** Label of the model; the type of a gateway says only that it is one. */
export const modelOf = (node: NonNullable<Typed['node']>): string =>
  modelLabel(checkNodeIsGateway({node}) ? node.p?.t : node.t) ?? '';

/** Only lights can blink to show where they are. */
export const denyBlink = ({node}: Typed) => !checkNodeIsLight({node});
export const denyBlinkAndAdjust = denyBlink;

const markers: readonly number[] = [typeIndicateOldLight, typeIndicateOldGateway, typeIndicateUnknown];
/** product id of composition data that names no model */
const PID_WITHOUT_MODEL = 1;

/** The node type, from the product id in its composition data and what the scan said. */
export function cpsDataPid2Type({
  cpsDataPid,
  typeWhenScan,
}: {
  cpsDataPid?: number | null;
  typeWhenScan: number;
}): number {
  if (!isVorenta()) return cpsDataPid || typeWhenScan;
  if (!markers.includes(typeWhenScan) || cpsDataPid === PID_WITHOUT_MODEL) return typeWhenScan;
  return (cpsDataPid ?? 0) & 0xff;
}
