// Moves a file to light strings: its parts one after the other, then the order to keep them.

import {getNodesInGroup} from '../common/groupQueries';
import {datasAction, datasDataType} from '../common/scenes/codes';
import {fps2Speed} from '../common/scenes/speed';
import {config} from '../configs/config';
import {t} from '../configs/t';
import {ordersOf} from '../mesh/orders';
import {isLightString} from '../mesh/sigMesh/lightStringNodes';
import {files} from '../platform/files';
import {LOG} from '../utils/log';
import {sleepMs} from '../utils/timing';
import {chunksOf, type Data, sendChunk, type TransferContext} from './chunks';
import {editScene8SendCommand} from './editScene';
import {isWithoutItem} from './fileKinds';
import {receiversOf, setReceivers, whenWhole} from './lostChunks';
import {directNode, passesOf} from './targets';
import {keepTogether} from './together';

interface Transfer extends TransferContext {
  bigDataType?: number;
  datas?: readonly Data[];
  /** frames a second of an animated picture */
  fps?: number;
}

interface Wait {
  /** No further part of that transfer goes out. */
  cancel(): void;
}

/** after which whoever burns a file hears again how far it is */
const STILL_MS = 5000;
/** for which the names of strings can be read */
const NAMES_MS = 3000;
/**
 * So often all hear the first part. A string that was not meant by the last file has its parts still: it would keep that one if
 * nothing told it that another has begun.
 */
const FIRST_TIMES = 5;
/** ms between two parts of a paced transfer */
const MAX_DATA_DURATION = 360;

/** `chunksTimer`: the pause that a paced transfer makes now, or made last. */
export const pace = {maxDataDuration: MAX_DATA_DURATION, chunksTimer: undefined as Wait | undefined};

/** Gives false when it was cancelled. */
const pause = () =>
  new Promise<boolean>((resolve) => {
    const timer = setTimeout(() => resolve(true), pace.maxDataDuration);
    pace.chunksTimer = {
      cancel() {
        clearTimeout(timer);
        resolve(false);
      },
    };
  });

/** Sends the parts of one file from `chunksIndex` on with pauses between them. Gives false when it was cancelled. */
export async function changeSceneDataLoop({
  chunks = [],
  chunksIndex = 0,
  chunksCount = chunks.length,
  datasIndex = 0,
  datasCount = 1,
  bigDataType = 0,
  ...context
}: Omit<Transfer, 'datas'> & {
  chunks?: readonly Data[];
  chunksIndex?: number;
  chunksCount?: number;
  datasIndex?: number;
  datasCount?: number;
}): Promise<boolean> {
  for (let i = chunksIndex; i < chunks.length; i++) {
    const place = {chunksIndex: i, chunksCount, datasIndex, datasCount};
    const part = sendChunk(context, {chunk: chunks[i], ...place, bigDataType});
    if (i === chunks.length - 1) break;
    if (!(await pause())) return false;
    await part;
  }
  return true;
}

/** Sends several files, with pauses that leave room for other commands. */
export async function changeSceneDatasLoop({
  datas = [],
  datasIndex = 0,
  datasCount = datas.length,
  cbPerData,
  ...transfer
}: Transfer & {
  datasIndex?: number;
  datasCount?: number;
  /** told before each file */
  cbPerData?(file: {msPerChunk: number; chunksCount: number}): void;
}): Promise<void> {
  for (let i = datasIndex; i < datas.length; i++) {
    const chunks = chunksOf(datas[i]);
    cbPerData?.({msPerChunk: pace.maxDataDuration, chunksCount: chunks.length});
    if (!(await changeSceneDataLoop({...transfer, chunks, datasIndex: i, datasCount}))) return;
  }
}

const unheard = (error: unknown) => LOG.extend('EFFECTS').warn(`Not everybody has kept the file: ${error}`);

interface Save {
  fileName?: string;
  fileVersion?: number;
}

/** Fails when a string does not say that it has kept the file, or what it misses. */
const save = ({fps, bigDataType, sceneId, ...context}: Transfer, {fileName, fileVersion}: Save) => {
  const {swGroup: isSwGroup, nonlinearEffectSpeed} = config;
  return editScene8SendCommand({
    ...context,
    sceneId,
    bigDataAction: datasAction.save,
    bigDataType,
    fwText: fileName,
    fwFileVersion: fileVersion,
    speed: fps2Speed({fps, nonlinearEffectSpeed}),
    isSwGroup,
    nonlinearEffectSpeed,
  });
};

/** For tries with bad reception. */
const isLeftOut = (index: number, count: number) =>
  (config.debugIsFirstChunkToLost && index === 0) ||
  index === Number.parseInt(config.debugChunkToLost, 10) ||
  (config.debugIsLastChunkToLost && index === count - 1);

/** Gives the driver all parts at once; an immediate command then cancels those that still wait. Gives the end of each. */
function sendAll({datas = [], bigDataType = 0, ...context}: Transfer): Promise<void>[] {
  return datas.flatMap((data, datasIndex) => {
    const chunks = chunksOf(data);
    return chunks.map((chunk, chunksIndex) => {
      if (isLeftOut(chunksIndex, chunks.length)) return Promise.resolve();
      const place = {datasIndex, datasCount: datas.length, chunksIndex, chunksCount: chunks.length};
      return sendChunk(context, {chunk, ...place, bigDataType});
    });
  });
}

/** Ends when everything is out, and the strings have said that they have kept it. */
export async function changeSceneDatasCancellable({
  isSaveAfterTransfer = false,
  fileName,
  fileVersion,
  ...transfer
}: Transfer & Save & {isSaveAfterTransfer?: boolean}): Promise<void> {
  if (!transfer.scenes.some(({sceneId}) => sceneId === transfer.sceneId)) return;
  await Promise.all(sendAll(transfer));
  if (isSaveAfterTransfer) await save({fps: 2, ...transfer}, {fileName, fileVersion}).catch(unheard);
}

/** The strings in reach that are meant. */
const stringsIn = (context: TransferContext) =>
  passesOf(context).flatMap((pass) => {
    const node = directNode(pass);
    const {groupSelected: group, nodesFetched} = pass;
    return node ? [node] : getNodesInGroup({group, nodesFetched});
  });

/** Also those that were not heard of late: they may be there all the same, and nobody else would name them. */
function stringsMeant(context: TransferContext) {
  const node = directNode(context);
  const {groupSelected: group, nodesFetched, meshModule} = context;
  const nodes = node ? [node] : getNodesInGroup({group, nodesFetched});
  return nodes.filter(({t: type}) => meshModule && isLightString(meshModule, type));
}

interface Line {
  say(place: number): unknown;
  told(share: string): unknown;
}

/** Says parts one after the other; the next one stands in line while one goes out. */
async function inLine(places: readonly number[], signal: AbortSignal | undefined, {say, told}: Line): Promise<void> {
  let before: unknown;
  for (const [done, place] of places.entries()) {
    if (signal?.aborted) return;
    const out = say(place);
    await before;
    if (done) told(`${Math.round((done * 100) / places.length)}%`);
    before = out;
  }
  await before;
  told('100%');
}

/** Burns a file, and tells the user how far it is. Gives true when every string that is meant has kept it all; the user knows why not. */
export async function saveFile2Node({
  file,
  toast,
  signal,
  bigDataType = datasDataType.bmp,
  fps = 2,
  ...context
}: Omit<Transfer, 'datas'> & {
  /** bytes, or a path */
  file: Data | string;
  toast(text: string, ms?: number): unknown;
  /** calls it off */
  signal?: AbortSignal;
}): Promise<boolean> {
  const refuse = (text: string, ms = 1000) => {
    toast(text, ms);
    return false;
  };
  if (!file.length) return refuse(t('No data to burn'));
  const data = typeof file === 'string' ? await files.readBytes(file) : file;
  if (!data.length) return refuse(t('No data to burn'));
  if (data.length > config.burnFileSizeThreshold) return refuse(t('TooBigFile'));
  const strings = stringsIn(context);
  const {scenes, sceneId, meshModule} = context;
  if (!meshModule || !strings.length) return refuse(t('SomeDeviceOffline'));
  if (!scenes.some((scene) => scene.sceneId === sceneId)) throw new Error(`There is no effect ${sceneId}.`);

  toast(t('Burning'));
  const fileName = typeof file === 'string' && isWithoutItem(bigDataType) ? file.split('/').pop() : undefined;
  const transfer = {...context, bigDataType, fps};
  const chunks = chunksOf(data);
  const parts = [...chunks.keys()];
  const say = (place: number, more?: {times?: number; bigDataLostRetry?: true}) =>
    sendChunk(transfer, {
      chunk: chunks[place],
      chunksIndex: place,
      chunksCount: parts.length,
      datasIndex: 0,
      datasCount: 1,
      bigDataType,
      ...more,
    });
  await inLine(parts, signal, {
    say: (place) =>
      !isLeftOut(place, parts.length) && say(place, {times: place || strings.length < 2 ? 1 : FIRST_TIMES}),
    told: (share) => toast(share),
  });
  const receivers = receiversOf(
    strings.map(({a}) => a),
    signal,
  );
  const meant = stringsMeant(context);
  const withoutIt = () => meant.filter(({a}) => !receivers.hasIt(a));
  const tell = (...more: string[]) =>
    toast([`${t('Burning')} ${meant.length - withoutIt().length}/${meant.length}`, ...more].join(', '));
  const keep = async (a?: number) => {
    // A link that has ended meanwhile is mostly back soon.
    await ordersOf(meshModule).untilLinked();
    if (signal?.aborted) return;
    await save({...transfer, ...(a !== undefined && {nodeSelected: {a}})}, {fileName}).catch(unheard);
  };
  const sayAgain = (places: readonly number[], times: number) =>
    inLine(places, signal, {say: (place) => say(place, {times, bigDataLostRetry: true}), told: tell});
  setReceivers(receivers);
  // In bad air many miss much, and all of that takes its time.
  const telling = meant.length > 1 ? setInterval(tell, STILL_MS) : undefined;
  try {
    if (strings.length > 1) await keepTogether({receivers, parts, signal, say: sayAgain, keep});
    else if (!signal?.aborted) await keep();
    if (signal?.aborted) return false;
    await sleepMs(meshModule.DELAY_MS_COMMAND);
    await whenWhole(receivers.addresses);
    // One may have all of it, and have missed only that it is to keep it.
    for (const address of receivers.addresses) {
      if (strings.length > 1 && !receivers.hasIt(address) && !signal?.aborted) await keep(address);
    }
    await whenWhole(receivers.addresses);
    await receivers.askEach();
  } finally {
    clearInterval(telling);
    setReceivers(undefined);
  }
  const without = withoutIt();
  if (without.length) return refuse(`${t('UploadFailed')}: ${without.map(({n}) => n).join(', ')}`, NAMES_MS);
  toast(t('Burned'), 1000);
  return true;
}
