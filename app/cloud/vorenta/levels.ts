// Levels on their way into the mesh.

import type {MeshCommand, MeshModule} from '../../common/meshModule';
import {readFields} from '../../mesh/packets/fields';
import {vorentaPackets} from '../../mesh/packets/vorenta';
import {padArrayToLength} from '../../utils/lists';
import {sleepMs} from '../../utils/timing';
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

export const levelsMessage = (meshAddress: number, shine: Shine, transitionMs?: number | null): MeshCommand =>
  messageTo(meshAddress, 'VD_NODE_LEVELS_SET', {levels: channelLevels(shine), transitionMs: transitionMs ?? undefined});

interface Errand {
  meshModule: MeshModule;
  messages: MeshCommand[];
  end(isNewest: boolean): void;
  fail(error: unknown): void;
}

/** by the address that they go to, the oldest first */
const waiting = new Map<number, Errand>();
/** what each address was told last, and when */
const told = new Map<number, {meshModule: MeshModule; messages: MeshCommand[]; at: number}>();
let isSending = false;

async function sendWaiting(): Promise<void> {
  isSending = true;
  // Errands that come in the meantime are reached too.
  for (const [address, {meshModule, messages, end, fail}] of waiting) {
    waiting.delete(address);
    for (const [place, message] of messages.entries()) {
      if (waiting.has(address)) break;
      try {
        meshModule.sendCommand(message);
      } catch (error) {
        fail(error);
        break;
      }
      if (place === messages.length - 1) {
        told.set(address, {meshModule, messages, at: Date.now()});
        end(true);
      }
      await sleepMs(meshModule.DELAY_MS_COMMAND);
    }
    end(false);
  }
  isSending = false;
}

/**
 * Sends one message after the other, as fast as the mesh takes them; a lamp or group that is changed faster gets the
 * newest level alone. Tells, once the last message is out, whether no newer level has taken its place.
 */
export function sendLevels(meshModule: MeshModule, meshAddress: number, messages: MeshCommand[]): Promise<boolean> {
  return new Promise((end, fail) => {
    waiting.get(meshAddress)?.end(false);
    waiting.set(meshAddress, {meshModule, messages, end, fail});
    if (!isSending) sendWaiting();
  });
}

const IS_NEWS_MS = 10_000;

/**
 * For a lamp that says it is not as the user wants it: tells it once more what it was told last. False when that was
 * something else, or too long ago.
 */
export function repeatLevels(meshAddress: number, isOn: boolean): boolean {
  if (waiting.has(meshAddress)) return true;
  const last = told.get(meshAddress);
  if (!last || Date.now() - last.at > IS_NEWS_MS) return false;
  const {opcode, request} = vorentaPackets.VD_NODE_LEVELS_SET;
  const isMeant = ({opcode: sent, valueArray}: MeshCommand) =>
    sent === opcode && readFields(request, valueArray).levels.some(Boolean) === isOn;
  if (!last.messages.every(isMeant)) return false;
  sendLevels(last.meshModule, meshAddress, last.messages).catch(() => undefined);
  return true;
}
