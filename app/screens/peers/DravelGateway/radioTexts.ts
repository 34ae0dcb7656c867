import type {ReadFile} from '../../../cloud/services/p2pService';
import {settingsIn} from '../threads/loraRecord';

/** as typed */
export interface RadioTexts {
  /** hexadecimal */
  pan: string;
  chn: string;
}

/** Those of the newest record; what that lacks, or a thread without one, stays as it was typed last. */
export function textsAfter(before: RadioTexts, files: readonly ReadFile[]): RadioTexts {
  const found = files.map(settingsIn).find(Boolean);
  return {pan: found?.pan?.toString(16) ?? before.pan, chn: found?.chn?.toString() ?? before.chn};
}
