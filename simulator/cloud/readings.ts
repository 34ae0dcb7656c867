// What nodes publish, as the server keeps it: numbers in base units.

import {profileCfg2Ascii, profileOfCloud} from '../../app/common/driverProfile';
import {modelType} from '../../app/common/models';
import {readDriverProfile} from '../../app/mesh/packets/driverProfile';
import {readFields} from '../../app/mesh/packets/fields';
import {readStaticInfo} from '../../app/mesh/packets/staticInfo';
import {telemetryLayouts, vorentaPackets} from '../../app/mesh/packets/vorenta';
import type {Reply} from '../building/answers/reply';
import {telemetryLayoutOf} from '../building/answers/telemetry';
import {fitRatios, type Node} from './state';

/**
 * Keyed by the layout names that telemetryLayoutOf gives. The layouts scale the same quantity
 * differently, so each has its own divisors: a raw current of 35 in light1 and of 350 in light3
 * are both 0.35.
 */
const telemetry = {
  light1(params: number[]) {
    // Taken out by name so that `rest` holds just the values that need no conversion; `unused` is
    // dropped.
    const {failure1, failure2, channels, inputCurrent, powerFactor, unused, ...rest} = readFields(
      telemetryLayouts.light1,
      params,
    );
    return {
      ...rest,
      inputCurrent: inputCurrent / 1000,
      powerFactor: powerFactor / 1000,
      failureMode: [failure1, failure2],
      voltage: channels.map(({voltage}) => voltage / 10),
      current: channels.map(({current}) => current / 100),
    };
  },
  light3(params: number[]) {
    const {channels, inputCurrent, powerFactor, ...rest} = readFields(telemetryLayouts.light3, params);
    return {
      ...rest,
      inputCurrent: inputCurrent / 1000,
      powerFactor: powerFactor / 100,
      failureMode: channels.map(({failure}) => failure),
      voltage: channels.map(({voltage}) => voltage),
      current: channels.map(({current}) => current / 1000),
      ledPower: channels.map(({power}) => power),
    };
  },
  sensor2(params: number[]) {
    const {humidity, temperature, CO2, illuminance} = readFields(telemetryLayouts.sensor2, params);
    return {humidity: humidity / 10, temperature: temperature / 10, CO2, illuminance};
  },
};

/** Label of the device model. */
export const modelOf = ({staticInfo}: Node) => staticInfo?.version?.find(({type}) => type === 'BASE')?.model;

/**
 * Needs the static info and the profile that the node already holds, for they choose the layout.
 * With a layout that has no reader here, the info becomes empty and earlier failures are cleared.
 */
function dynamicInfo(node: Node, params: number[]): Partial<Node> {
  const {driverType = 0} = profileOfCloud(node.profileCfg ?? {});
  const layout = telemetryLayoutOf(modelType(modelOf(node)) ?? 0, driverType);
  const info = telemetry[layout as keyof typeof telemetry]?.(params) ?? {};
  return {dynamicInfo: info, failureMode: 'failureMode' in info ? info.failureMode : []};
}

/**
 * Ratios are percentages of the common level: level 50 with a ratio of 33 shines at 16.5, shown as
 * 17.
 */
type Levels = Pick<Node, 'level' | 'levels'>;

/** The channels as they shine. Rounded up, so that none that is on goes dark at 1 %. */
export const shownLevels = ({level, levels}: Levels) => levels.map((ratio) => Math.ceil((ratio * level) / 100));
/**
 * Length and order count, not just the values.
 */
export const areSame = (one: number[], other: number[]) => one.join() === other.join();

/** Many pairs of level and ratios shine alike: the one that was asked for holds, else the one before. */
function light(node: Node, [level = 0, ...shown]: number[]): Partial<Node> {
  // A message without channels changes nothing.
  if (!shown.length) return {};
  // At level 0 the ratios cannot be worked out, and dividing by it would fail. The node keeps its
  // level and `wanted`, so it can come back as it was.
  if (!level) return {onOff: false, levels: fitRatios(node.levels, shown.length)};
  const {wanted = node} = node;
  // `wanted` is tried first, then the present state. Working backwards would drift: level 50 and
  // ratio 33 show 17, which gives back 34.
  const asked = [wanted, node].find((each) => areSame(shownLevels(each), shown));
  // With no match the ratios come from the message: level 50 with channels 25 and 50 gives 50 and
  // 100.
  const {level: askedLevel, levels} = asked ?? {level, levels: shown.map((each) => Math.round((each * 100) / level))};
  // The wish is spent once the node shines, whether or not it was matched; the explicit undefined
  // makes Object.assign overwrite it.
  return {onOff: true, level: askedLevel, levels, wanted: undefined};
}

const {VD_NODE_STATIC_INFO_GET, VD_NODE_PROFILE_CFG_GET, VD_NODE_GEN_CFG_GET, VD_NODE_DYNAMIC_INFO_GET} =
  vorentaPackets;

/**
 * Each reader returns just the fields to change and leaves the node itself alone; takeMessages
 * does the writing.
 */
const readers: Record<number, ((node: Node, params: number[]) => Partial<Node>) | undefined> = {
  [VD_NODE_STATIC_INFO_GET.opcode]: (_, params) => ({staticInfo: readStaticInfo(params)}),
  [VD_NODE_PROFILE_CFG_GET.opcode]: (_, params) => ({
    profileCfg: profileCfg2Ascii({profileCfg: readDriverProfile(params)}),
  }),
  [VD_NODE_GEN_CFG_GET.opcode]: light,
  [VD_NODE_DYNAMIC_INFO_GET.opcode]: dynamicInfo,
};

/**
 * Each message is applied before the next is read, so static info and profile have to come ahead
 * of the dynamic info that depends on them. An opcode without a reader yields undefined, which
 * Object.assign ignores.
 */
export function takeMessages(node: Node, messages: Reply[]) {
  for (const {opcode, params} of messages) Object.assign(node, readers[opcode]?.(node, params));
}
