// Levels as the lamps of the mesh take them.

import type {MeshCommand, MeshModule} from '../../common/meshModule';
import type {LampOrder} from '../../mesh/orders/types';
import {padArrayToLength} from '../../utils/lists';
import {messageTo} from './messages';

interface Shine {
  /** percent */
  level: number;
  /** of each channel, percent of the level; further channels have all of it */
  ratios?: readonly number[] | null;
  channels: number;
}

const toByte = (value: number) => Math.trunc(value) & 0xff;

/** What each channel is told, percent. */
export function channelLevels({level, ratios, channels}: Shine): number[] {
  if (channels === 1) return [toByte(level)];
  const shares = padArrayToLength({arr: ratios ?? [], targetLength: channels, fillValue: 100});
  const levels = shares.map((share) => toByte((share * level) / 100));
  if (levels.some(Boolean)) return levels;
  // At 1 % a share of it is less than a lamp can show; the strongest channels then keep it from going dark.
  const most = Math.max(...shares);
  return shares.map((share) => (share === most && share * level > 0 ? 1 : 0));
}

export const levelsMessage = (
  meshAddress: number,
  levels: readonly number[],
  transitionMs?: number | null,
): MeshCommand =>
  messageTo(meshAddress, 'VD_NODE_LEVELS_SET', {levels: [...levels], transitionMs: transitionMs ?? undefined});

/** A lamp that shall shine so, and the message that tells it. */
export const lampOrder = (
  meshModule: MeshModule,
  levels: readonly number[],
  message: MeshCommand,
  transitionMs?: number | null,
): LampOrder => ({
  address: message.meshAddress,
  isOn: levels.some(Boolean),
  level: Math.max(...levels),
  isMixed: levels.some((level) => level !== levels[0]),
  hasChannels: levels.length > 1,
  isUnanswered: true,
  transitionMs,
  send: () => meshModule.sendCommand(message),
});
