import {onTestFinished} from 'vitest';
import {type Config, config} from './config';
import type {InUse} from './inUse';

/** For tests: the rest of this one runs in another edition, or with another switch. */
export function buildWith(changes: Partial<Omit<Config, keyof InUse>>): void {
  const build = Object.getPrototypeOf(config);
  const before = Object.getOwnPropertyDescriptors(build);
  for (const [key, value] of Object.entries(changes)) {
    Object.defineProperty(build, key, {value, configurable: true, enumerable: true});
  }
  onTestFinished(() => void Object.defineProperties(build, before));
}
