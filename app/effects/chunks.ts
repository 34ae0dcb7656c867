// Files go over the air in parts.

import type {EffectScene} from '../common/effectRecords';
import {datasAction} from '../common/scenes/codes';
import {config} from '../configs/config';
import {LOG} from '../utils/log';
import {MAX_DATA} from './effectCommand';
import {type PlayOptions, readScene8SendCommand} from './playScene';
import type {Fashion, Selection} from './targets';

/** Who is meant, and the effects among which is the one that plays the file. */
export interface TransferContext extends Selection {
  scenes: readonly EffectScene[];
  sceneId: number;
  nodeFashion?: Fashion;
}

/** bytes, 0..255 each */
export type Data = ArrayLike<number>;

export function chunksOf(data: Data, length = MAX_DATA): number[][] {
  const bytes = Array.from(data);
  return Array.from({length: Math.ceil(bytes.length / length)}, (_, i) => bytes.slice(i * length, (i + 1) * length));
}

type Chunk = Pick<PlayOptions, 'chunk' | 'chunksIndex' | 'chunksCount' | 'datasIndex' | 'datasCount' | 'bigDataType'> &
  Pick<PlayOptions, 'times' | 'bigDataLostRetry' | 'subSelected' | 'fwText' | 'fwFileVersion'>;

/** Ends when the part is out. Never fails, as a string says later what it has missed. */
export async function sendChunk(context: TransferContext, chunk: Chunk): Promise<void> {
  await readScene8SendCommand({
    ...context,
    ...chunk,
    bigDataAction: datasAction.transfer,
    isSwGroup: config.swGroup,
    nonlinearEffectSpeed: 0,
  }).catch((error) => LOG.extend('EFFECTS').warn(`A part of a file could not be sent: ${error}`));
}

/** A file to try transfers with. */
export const genDebugFileData = ({chunkLength, chunksLength}: {chunkLength: number; chunksLength: number}): number[] =>
  Array(chunkLength * chunksLength).fill(0xa5);
