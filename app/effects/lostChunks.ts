// A string that is told to keep a file names the parts that it has missed. They are sent once more, until it has all.

import {datasAction} from '../common/scenes/codes';
import {sceneIdDatas} from '../common/scenes/ids';
import {config} from '../configs/config';
import {files} from '../platform/files';
import {uptime} from '../platform/uptime';
import {LOG} from '../utils/log';
import {sleepMs} from '../utils/timing';
import {chunksOf, genDebugFileData, sendChunk, type TransferContext} from './chunks';
import {
  getDirectoryPath,
  getFileNameOnPhone,
  getSceneIdByFileType,
  getSubSceneByFwFileName,
  isWithoutItem,
} from './fileKinds';
import {askForFile, hasKeptFile} from './keptFiles';
import {answersOfNode, preferredInfo} from './targets';

const log = LOG.extend('EFFECTS');

interface LostChunks extends Omit<TransferContext, 'sceneId'> {
  fileName: string;
  fileType: number;
  fileVersion: number;
  maxChunkLength: number;
  /** places of the parts; empty when nothing has come */
  lostChunks: readonly number[];
}

interface Round {
  lost: number;
  /** rounds in a row after which it missed as much as before */
  fruitless: number;
  /** ms since 1970 from which a report can be the answer to this round; one that comes earlier is the last one again */
  answeredFrom: number;
  isStuck: boolean;
  /** Gives whether the string has answered, and is not given up. */
  end: Promise<boolean>;
}

/** The same part may get lost again. */
const MAX_FRUITLESS = 2;

/** the last round for each string, by its address */
const rounds = new Map<number, Round>();

export type Receivers = ReturnType<typeof receiversOf>;

/** The strings that somebody burns a file to. While they are helped together, none is helped alone. */
export function receiversOf(addresses: readonly number[], signal?: AbortSignal) {
  const since = uptime();
  const reports = new Map<number, LostChunks>();
  let isTogether = addresses.length > 1;
  /** Told once more to keep the file, a string that has kept it says that nothing has come. */
  const hasIt = (address: number) => hasKeptFile(address, since);
  const missing = () => [...reports.values()].filter(({nodeSelected}) => !hasIt(nodeSelected?.a ?? 0));
  return {
    addresses,
    hasIt,
    /** Gives whether the string needs no help alone. */
    take(address: number, report: LostChunks): boolean {
      if (!addresses.includes(address)) return false;
      reports.set(address, report);
      return isTogether || !!signal?.aborted || hasIt(address);
    },
    askAnew: () => reports.clear(),
    lists: () => missing().map(({lostChunks}) => lostChunks),
    /** They have said nothing. */
    silent: () => addresses.filter((address) => !reports.has(address) && !hasIt(address)),
    /** Some answers that they have kept it may be lost. */
    askEach: () => Promise.all(missing().map(isKept)),
    helpEach(): void {
      isTogether = false;
      for (const report of missing()) void changeSceneDatasLostChunks(report);
    },
  };
}

let receivers: Receivers | undefined;
export const setReceivers = (now: Receivers | undefined) => {
  receivers = now;
};

/** Waits until these strings miss nothing any more. Gives false when one could not be helped. */
export async function whenWhole(addresses: readonly number[]): Promise<boolean> {
  const waited = new Set<Round>();
  for (;;) {
    const open = addresses.flatMap((address) => rounds.get(address) ?? []).filter((round) => !waited.has(round));
    if (!open.length) return true;
    const ends = await Promise.all(open.map(({end}) => end));
    if (ends.includes(false)) return false;
    for (const round of open) waited.add(round);
  }
}

/** A name that comes over the air must not lead out of the folder. */
const isBareName = (name: string) => !/^\.\.?$|[/\\]/.test(name);

async function contentOf(report: LostChunks, sceneId: number) {
  const {fileName, fileType, scenes} = report;
  const scene = scenes.find((each) => each.sceneId === sceneId);
  const subScene = isWithoutItem(fileType) ? undefined : getSubSceneByFwFileName({fileName, fileType, scene});
  if (config.isTesting) {
    const {debugChunkLength: chunkLength, debugChunksLength: chunksLength} = config;
    return {subScene, data: genDebugFileData({chunkLength, chunksLength})};
  }
  const name = subScene ? getFileNameOnPhone({...report, scene, subScene}) : fileName;
  if (!name || !isBareName(name)) throw new Error('The phone does not have this file.');
  return {
    subScene,
    data: await files.readBytes(`${getDirectoryPath({fileType, sceneIdSelected: sceneId})}/${name}`),
  };
}

const nodeIn = ({nodesFetched, nodeSelected}: LostChunks) => nodesFetched.find(({a}) => a === nodeSelected?.a);

async function isKept(report: LostChunks): Promise<boolean> {
  const node = nodeIn(report);
  return !!node && !!report.meshModule && askForFile(report.meshModule, node, report);
}

async function sendAgain(report: LostChunks, sent: () => void): Promise<void> {
  const {fileName, fileType, fileVersion, maxChunkLength, lostChunks, ...context} = report;
  const {meshModule: driver, nodeSelected} = context;
  const sceneId = getSceneIdByFileType({fileName, fileType});
  const {subScene, data} = await contentOf(report, sceneId);
  if (!driver || !nodeSelected || maxChunkLength < 1) throw new Error('Nobody could be told.');
  // A string that has kept the file says the same when it is told once more to keep it.
  if (!lostChunks.length && (await isKept(report))) return;
  const chunks = chunksOf(data, maxChunkLength);
  const missing = lostChunks.length ? lostChunks.filter((index) => chunks[index]) : [...chunks.keys()];
  const parts = missing.map((chunksIndex) =>
    sendChunk(
      {...context, sceneId},
      {
        chunk: chunks[chunksIndex],
        chunksIndex,
        chunksCount: chunks.length,
        datasIndex: 0,
        datasCount: 1,
        bigDataType: fileType,
        bigDataLostRetry: true,
        subSelected: subScene?.sceneId,
        fwText: fileName,
        fwFileVersion: fileVersion,
      },
    ),
  );
  await Promise.all(parts);
  sent();
  const {type, particular} = preferredInfo(context);
  const node = nodeIn(report);
  await driver.changeScene({
    meshAddress: nodeSelected.a,
    meshAddresses: [nodeSelected.a],
    scene: sceneIdDatas,
    bigDataAction: datasAction.save,
    bigDataType: fileType,
    bigDataLostRetry: true,
    relayTimes: node ? answersOfNode(context, node) : 0,
    maxChunkLength,
    fileVersion,
    text: fileName,
    type: type as number | undefined,
    productCategory: particular?.t,
  });
}

async function runRound(report: LostChunks, round: Omit<Round, 'end'>, intervalMs: number): Promise<boolean> {
  try {
    await sendAgain(report, () => {
      round.answeredFrom = uptime();
    });
    // What is missing now comes with the answer.
    await sleepMs(intervalMs);
    return !round.isStuck;
  } catch (error) {
    log.warn(`@${report.nodeSelected?.a} misses parts of a file: ${error}`);
    return false;
  }
}

/** Answers a string that has missed parts of a file. Never fails. */
export async function changeSceneDatasLostChunks(report: LostChunks): Promise<void> {
  const address = report.nodeSelected?.a ?? 0;
  if (receivers?.take(address, report)) return;
  const lost = report.lostChunks.length || Number.POSITIVE_INFINITY;
  const last = rounds.get(address);
  if (last && uptime() < last.answeredFrom) return;
  const fruitless = last && lost >= last.lost ? last.fruitless + 1 : 0;
  if (last && fruitless > MAX_FRUITLESS) {
    last.isStuck = true;
    log.warn(`@${address} still misses parts of a file: given up`);
    return;
  }
  const state = {lost, fruitless, answeredFrom: Number.POSITIVE_INFINITY, isStuck: false};
  const intervalMs = report.meshModule?.DELAY_MS_COMMAND ?? 0;
  const round: Round = Object.assign(state, {end: runRound(report, state, intervalMs)});
  rounds.set(address, round);
  // Whoever burns the file asks a moment after the string has answered.
  if (!(await round.end)) await sleepMs(2 * intervalMs);
  if (rounds.get(address) === round) rounds.delete(address);
}
