// Levels on their way into the mesh.

import type {MeshCommand, MeshModule} from '../../common/meshModule';
import {readFields} from '../../mesh/packets/fields';
import {vorentaPackets} from '../../mesh/packets/vorenta';
import {padArrayToLength} from '../../utils/lists';
import {sleepMs} from '../../utils/timing';
import {messageTo, queued} from './messages';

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
  repeats: number;
  end(isNewest: boolean): void;
  fail(error: unknown): void;
}

interface Told {
  meshModule: MeshModule;
  /** addresses mean nothing in another mesh */
  netKey: string | undefined;
  messages: MeshCommand[];
  at: number;
  /** still to come */
  repeats: number;
}

const IS_NEWS_MS = 20_000;
/** Leaves turns on the air to those who ask the lamps for their state. */
const QUIET_MS = 250;

/** by the address that they go to, the oldest first */
const waiting = new Map<number, Errand>();
/** what each address was told last */
const told = new Map<number, Told>();
let isSending = false;
let repeating: ReturnType<typeof setTimeout> | undefined;

const isNews = ({at, netKey, meshModule}: Told) => Date.now() - at < IS_NEWS_MS && netKey === meshModule.netKey;
const isGroup = (address: number) => address > 0x7fff;

function note(address: number, {meshModule, messages, repeats}: Errand): void {
  // What a group was told holds for its lamps too.
  if (isGroup(address)) for (const last of told.values()) last.repeats = 0;
  told.set(address, {meshModule, netKey: meshModule.netKey, messages, at: Date.now(), repeats});
}

function repeatOne(): void {
  const due = [...told].filter(([, last]) => last.repeats && isNews(last));
  const [next] = due.sort(([, one], [, other]) => other.repeats - one.repeats);
  if (isSending || !next) return;
  const [address, {meshModule, messages, repeats}] = next;
  sendLevels(meshModule, address, messages.map(queued), repeats - 1).catch(() => undefined);
}

async function sendWaiting(): Promise<void> {
  isSending = true;
  // Errands that come in the meantime are reached too.
  for (const [address, errand] of waiting) {
    const {meshModule, messages, end, fail} = errand;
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
        note(address, errand);
        end(true);
      }
      await sleepMs(meshModule.DELAY_MS_COMMAND);
    }
    end(false);
  }
  isSending = false;
  clearTimeout(repeating);
  repeating = setTimeout(repeatOne, QUIET_MS);
}

/**
 * Sends one message after the other, as fast as the mesh takes them; a lamp or group that is changed faster gets the
 * newest level alone. Tells, once the last message is out, whether no newer level has taken its place. `repeats`: how often
 * a lamp is told again while there is nothing else to send.
 */
export function sendLevels(
  meshModule: MeshModule,
  meshAddress: number,
  messages: MeshCommand[],
  repeats = 0,
): Promise<boolean> {
  return new Promise((end, fail) => {
    waiting.get(meshAddress)?.end(false);
    waiting.set(meshAddress, {meshModule, messages, repeats, end, fail});
    if (!isSending) sendWaiting();
  });
}

/**
 * For a lamp that says it is not as the user wants it: tells it once more what it was told last. False when that was
 * something else, or too long ago.
 */
export function repeatLevels(meshAddress: number, isOn: boolean): boolean {
  if (waiting.has(meshAddress)) return true;
  const last = told.get(meshAddress);
  if (!last || !isNews(last)) return false;
  const {opcode, request} = vorentaPackets.VD_NODE_LEVELS_SET;
  const isMeant = ({opcode: sent, valueArray}: MeshCommand) =>
    sent === opcode && readFields(request, valueArray).levels.some(Boolean) === isOn;
  if (!last.messages.every(isMeant)) return false;
  sendLevels(last.meshModule, meshAddress, last.messages).catch(() => undefined);
  return true;
}
