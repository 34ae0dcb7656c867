// Lamps that change their light by degrees tell the state now, the one that they go to, and the time left.

import {uptime} from '../../app/platform/uptime';
import {toWord} from '../building/answers/sig';
import {type Device, levelOf} from '../building/device';
import {join, little} from './bytes';
import {type Answer, shiftLevel} from './models';

const STEP_MS = 100;
const MOST_STEPS = 62;

const fades = new WeakMap<Device, {from: number; since: number}>();

const leftOf = (device: Device) => {
  const fade = fades.get(device);
  return fade && device.fadeMs ? Math.max(0, fade.since + device.fadeMs - uptime()) : 0;
};
/** percent */
function shining(device: Device): number {
  const {from = 0} = fades.get(device) ?? {};
  const to = levelOf(device);
  return to + ((from - to) * leftOf(device)) / (device.fadeMs ?? 1);
}

/** Lets the device act, and notes where its light sets out from. */
export function fading<T>(device: Device, act: () => T): T {
  const [from, before] = [shining(device), levelOf(device)];
  const outcome = act();
  if (device.fadeMs && levelOf(device) !== before) fades.set(device, {from, since: uptime()});
  return outcome;
}

/** Present states by the opcode of the status that tells them. */
const presents: Record<string, ((percent: number) => Uint8Array) | undefined> = {
  '8204': (percent) => Uint8Array.of(Number(percent > 0)),
  '8208': (percent) => little(shiftLevel(toWord(percent)), 2),
  '824e': (percent) => little(toWord(percent), 2),
};

export function withFading(device: Device, {opcode, params}: Answer): Answer {
  const left = leftOf(device);
  const present = presents[opcode]?.(shining(device));
  if (!left || !present) return {opcode, params};
  return {opcode, params: join(present, params, [Math.min(MOST_STEPS, Math.ceil(left / STEP_MS))])};
}
