import type {ReadFile} from '../../../cloud/services/p2pService';
import {t} from '../../../configs/t';
import {settingsIn} from '../threads/loraRecord';

/** as typed */
export interface RadioTexts {
  /** hexadecimal */
  pan: string;
  chn: string;
}

const CHANNELS = {lowest: 1, highest: 40};

/** Those of the newest record; what that lacks, or a thread without one, stays as it was typed last. */
export function textsAfter(before: RadioTexts, files: readonly ReadFile[]): RadioTexts {
  const found = files.map(settingsIn).find(Boolean);
  return {pan: found?.pan?.toString(16) ?? before.pan, chn: found?.chn?.toString() ?? before.chn};
}

/** Gives what was typed, or why it cannot be. A number ends where something else begins. */
export function radioIn({pan, chn}: RadioTexts): {pan: number; chn: number} | string {
  const radio = {pan: Number.parseInt(pan, 16), chn: Number.parseInt(chn, 10)};
  if (!(radio.pan >= 0)) return t('InvalidPanId');
  const {lowest, highest} = CHANNELS;
  if (!(radio.chn >= lowest && radio.chn <= highest)) return `${t('ChannelRange')}[${lowest}~${highest}]`;
  return radio;
}
