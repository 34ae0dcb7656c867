// What gateways with radio lamps take as PAN id and channel.

import {t} from '../../configs/t';

const CHANNELS = {lowest: 1, highest: 40};

/** As typed, the PAN id in hexadecimal. A number ends where something else begins; without any it is none. */
export const readRadio = ({pan = '', chn = ''}: {pan?: string; chn?: string}) => ({
  pan: Number.parseInt(pan, 16),
  chn: Number.parseInt(chn, 10),
});

/** Tells why it cannot be so. What is absent is not looked at. */
export function whyNotRadio({pan, chn}: {pan?: number; chn?: number}): string | undefined {
  if (pan !== undefined && !(pan >= 0)) return t('InvalidPanId');
  const {lowest, highest} = CHANNELS;
  if (chn !== undefined && !(chn >= lowest && chn <= highest)) return `${t('ChannelRange')}[${lowest}~${highest}]`;
  return undefined;
}
