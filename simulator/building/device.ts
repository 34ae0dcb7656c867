import type {Values} from '../../app/mesh/packets/fields';
import type {profileLayouts} from '../../app/mesh/packets/vorenta';
import type {StackAlarm} from '../../app/platform/meshStack/types';
import {uptime} from '../../app/platform/uptime';
import type {Uplinks} from './uplinks';

/** What a device keeps of the network that it belongs to. */
export interface Membership {
  netKey: string;
  appKey: string;
  /** 32 hex digits */
  deviceKey: string;
  /** unicast address of its first element */
  address: number;
  elementCnt: number;
  /** ids of the models subscribed, by group address */
  groups: Record<number, number[]>;
  /**
   * Last sequence number heard of each source, with the IV index above its 24 bits; a message with one not above it is
   * dropped as a replay.
   */
  heard: Record<number, number>;
  /** its own sequence number */
  sno: number;
  /** 0 where absent */
  ivIndex?: number;
  /** Models that take messages with the key of the application, by element address; absent: all of them. */
  bindings?: Record<number, number[]>;
  /** What it still finds in its memory when it loses its power before this time. */
  stored?: {until: number} & Pick<Membership, 'appKey' | 'bindings' | 'groups'>;
}

export interface LightString {
  bulbs: number;
  /** Every bulb has a white light beside its coloured ones. */
  hasWhite?: boolean;
  scene: number;
  speed: number;
  /** bytes of the effect behind scene and speed */
  effect: number[];
  brightness: number;
  /** node that reports what is shown */
  syncAddress?: number;
  cascade?: Record<string, number>;
  attributes?: Record<string, number>;
  /** runs of painted bulbs: those that it keeps, and those that are being tried out */
  custom?: number[];
  edited?: number[];
  files: {type: number; version: number; name: string; content: number[]}[];
  /** chunks of a file on its way, by place */
  chunks: (number[] | null)[];
}

/** A device of the building; plain data, so that it outlives the page. */
export interface Device {
  /** upper case with colons */
  mac: string;
  /** value of the device model; light strings: product id */
  type: number;
  /** two characters */
  version: string;
  /** Its firmware is too old to name its model while it advertises. */
  isOld?: boolean;
  /** Another maker has built it: lightness beside the level, and the colour temperature at an element of its own. */
  isOfOthers?: boolean;
  /** versions of its firmware by the type of the image; absent: as delivered */
  images?: Record<string, string>;
  isPowered: boolean;
  isInReach: boolean;
  rssi: number;
  /** Radio carries one step along the building; 0 where absent. */
  place?: number;
  isOn: boolean;
  /** percent, one a channel; kept while off */
  levels: number[];
  /** ms that the last change was told to take */
  transitionMs?: number;
  /** ms over which it changes its light by itself, whatever it was told */
  fadeMs?: number;
  /** percent */
  colorTemp?: number;
  /** hue, saturation, lightness, each 0..65535 */
  color?: [number, number, number];
  /** ms by which its clock is ahead of the phone's; absent until the clock was set */
  clockAhead?: number;
  alarms: StackAlarm[];
  profile: Values<typeof profileLayouts.current>;
  /** address of the cloud server that a gateway was told */
  server?: string;
  /** how a gateway reaches it; absent: as delivered */
  uplinks?: Uplinks;
  /** It tells over its direct connection what it does. */
  isPrinting?: boolean;
  /** lines a second of that; 1 where absent */
  printRate?: number;
  /** a key in hex that it prints behind each line, byte by byte */
  printedKey?: string;
  /** how many it has printed since it was told to */
  printed?: number;
  /** what the factory has written onto its tag, though it is of another device */
  wrongRecord?: string;
  /** times in ms until which it blinks, and is away because it restarts */
  blinksUntil?: number;
  awayUntil?: number;
  /** Somebody has begun to take it in since it has power. */
  wasAsked?: boolean;
  membership?: Membership;
  string?: LightString;
}

export type DeviceKind = 'light' | 'sensor' | 'flexModule' | 'gateway' | 'lightString';

const LASER = 8;
const FLEX_MODULE = 48;
const RESTART_MS = 3000;

export function kindOf({type}: Pick<Device, 'type'>): DeviceKind {
  if (type >= 0x7a00) return 'lightString';
  if (type >= 64) return 'gateway';
  if (type === FLEX_MODULE) return 'flexModule';
  return type >= 32 ? 'sensor' : 'light';
}

export const isLaser = ({type}: Device) => type === LASER;
export const isThere = ({isPowered, isInReach, awayUntil = 0}: Device) =>
  isPowered && isInReach && awayUntil <= uptime();
export const isNear = ({place: one = 0}: Pick<Device, 'place'>, {place: other = 0}: Pick<Device, 'place'>) =>
  Math.abs(one - other) <= 1;
/** Without a word; whoever restarts ends its links first. */
export const isGone = ({isPowered, isInReach}: Device) => !isPowered || !isInReach;

export const restart = (device: Device) => {
  device.awayUntil = uptime() + RESTART_MS;
};

/** It takes nodes so long to write down what they were told. */
const STORE_MS = 2000;

/** To be called before a node is told a key, a binding or a group. */
export function storeSoon(own: Membership) {
  const {appKey, bindings, groups, stored} = own;
  if (stored && stored.until > uptime()) return;
  own.stored = {until: uptime() + STORE_MS, ...structuredClone({appKey, bindings, groups})};
}

function loseUnstored(own: Membership) {
  const {until = 0, ...stored} = own.stored ?? {};
  if (until > uptime()) Object.assign(own, stored);
  delete own.stored;
}

export function leaveNetwork(device: Device) {
  delete device.membership;
  device.alarms = [];
}

/** Sets percent levels; all 0 switches off and keeps what was set before. */
export function setLevels(device: Device, levels: number[], transitionMs?: number) {
  device.isOn = levels.some((level) => level > 0);
  if (device.isOn) device.levels = levels.map((level) => Math.min(100, level));
  device.transitionMs = transitionMs;
}

/** Brightest channel as it shines now, percent. */
export const levelOf = ({isOn, isPowered, levels}: Device) => (isOn && isPowered ? Math.max(0, ...levels) : 0);

/** power-up level that means: as before */
export const PREVIOUS_LEVEL = 255;

export function setPower(device: Device, isPowered: boolean) {
  const {powerUpLevel} = device.profile;
  if (isPowered && !device.isPowered && powerUpLevel !== PREVIOUS_LEVEL) {
    setLevels(
      device,
      device.levels.map(() => powerUpLevel),
    );
  }
  if (!isPowered) {
    delete device.wasAsked;
    if (device.membership) loseUnstored(device.membership);
  }
  device.isPowered = isPowered;
}
