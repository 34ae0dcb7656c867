// A gateway with radio lamps is told what to do by files in its thread. Each of them holds all of its settings and at most one
// command, so the newest one says how the gateway is set up.

import type {ReadFile} from '../../../cloud/services/p2pService';
import {asRecord, isRecord} from '../../../store/device/input';

export interface LoraEndNode {
  /** address */
  adr: number;
  lat: number;
  lng: number;
  /** written by the gateway */
  act: number;
}

export interface LoraSettings {
  /** PAN id */
  pan: number;
  /** radio channel */
  chn: number;
  end: readonly LoraEndNode[];
}

interface LoraCommand {
  dst: number;
  opc: number;
  opd: number[];
}

/** Gateways read it too: keys keep their names and their order. */
interface LoraThreadRecord {
  cmd: LoraCommand;
  sta: LoraSettings;
}

const noCommand: LoraCommand = {dst: 0xfffe, opc: -1, opd: [0]};
export const switchAll = (isOn: boolean): LoraCommand => ({dst: 0xffff, opc: 2, opd: [isOn ? 1 : 0]});

const untouched: LoraSettings = {pan: 0x1000, chn: 20, end: []};

const numberIn = (value: unknown) => (Number.isFinite(value) ? (value as number) : undefined);
const isNode = (value: unknown): value is LoraEndNode => isRecord(value) && Number.isFinite(value.adr);

/** What a file says of its gateway; nothing where it is one of another kind. */
export function settingsIn({content}: ReadFile): Partial<LoraSettings> | undefined {
  const {sta} = asRecord<LoraThreadRecord>(content);
  if (!isRecord(sta)) return undefined;
  const {pan, chn, end} = sta as Record<string, unknown>;
  return {pan: numberIn(pan), chn: numberIn(chn), end: Array.isArray(end) ? end.filter(isNode) : undefined};
}

/** `files`: newest first. */
export function currentSettings(files: readonly ReadFile[]): LoraSettings {
  for (const file of files) {
    const found = settingsIn(file);
    if (found) {
      return {pan: found.pan ?? untouched.pan, chn: found.chn ?? untouched.chn, end: found.end ?? untouched.end};
    }
  }
  return untouched;
}

/** so many files are listed */
export const NEWEST = 10;

/**
 * Gives the newest files, and behind them the last record where it is older: configurations of the mesh may have been written
 * since, and without its last record a gateway would be told to forget its lamps. `findLast` is asked once.
 */
export function recordLister(
  list: (limit: number) => Promise<readonly ReadFile[]>,
  findLast: (isWanted: (file: ReadFile) => boolean) => Promise<ReadFile | undefined>,
): () => Promise<readonly ReadFile[]> {
  const isRecord = (file: ReadFile) => !!settingsIn(file);
  let older: Promise<ReadFile | undefined> | undefined;
  return async () => {
    const files = await list(NEWEST);
    const newest = files.find(isRecord);
    if (newest) older = Promise.resolve(newest);
    if (newest || files.length < NEWEST) return files;
    older ??= findLast(isRecord).catch((failure) => {
      older = undefined;
      throw failure;
    });
    const last = await older;
    return last ? [...files, last] : files;
  };
}

export interface LoraChange {
  cmd?: LoraCommand;
  /** 0 leaves it as it is */
  pan?: number;
  chn?: number;
  end?: readonly LoraEndNode[];
}

export const recordAfter = ({pan, chn, end}: LoraSettings, change: LoraChange): LoraThreadRecord => ({
  cmd: change.cmd ?? noCommand,
  sta: {pan: change.pan || pan, chn: change.chn || chn, end: change.end ?? end},
});
