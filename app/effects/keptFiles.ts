// Which strings have kept a file. They tell their files when they have kept one, and when they are asked.

import type {MeshModule} from '../common/meshModule';
import {datasAction} from '../common/scenes/codes';
import {sceneIdDatas} from '../common/scenes/ids';
import {uptime} from '../platform/uptime';
import type {NodeFile} from '../store/device/runtimeRecords';

const ANSWER_MS = 1000;
const TRIES = 4;

/** when each string told last that it has kept a file; ms since 1970 */
const keptAt = new Map<number, number>();
/** strings that were asked, and who waits for the answer */
const asked = new Map<number, (files: readonly NodeFile[]) => void>();

export function noteFiles(address: number, files: readonly NodeFile[]): void {
  const answer = asked.get(address);
  if (answer) answer(files);
  else keptAt.set(address, uptime());
}

export const hasKeptFile = (address: number, since: number) => (keptAt.get(address) ?? 0) >= since;

interface File {
  fileName: string;
  fileType: number;
  fileVersion: number;
}

/** Asks a string whether it has this file. One that stays silent counts as without it. */
export async function askForFile(
  driver: MeshModule,
  {a, t}: {a: number; t?: number},
  {fileName, fileType, fileVersion}: File,
): Promise<boolean> {
  const isIt = ({name, version}: NodeFile) => name === fileName && version === fileVersion;
  for (let tries = 0; tries < TRIES; tries++) {
    const files = await new Promise<readonly NodeFile[] | undefined>((resolve) => {
      asked.set(a, resolve);
      setTimeout(resolve, ANSWER_MS);
      const question = {scene: sceneIdDatas, bigDataAction: datasAction.list, bigDataType: fileType};
      driver.changeScene({meshAddress: a, meshAddresses: [a], type: t, ...question})?.catch(() => undefined);
    });
    asked.delete(a);
    if (!files) continue;
    const isKept = files.some(isIt);
    if (isKept) keptAt.set(a, uptime());
    return isKept;
  }
  return false;
}
