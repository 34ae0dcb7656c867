import type {GatewayBus} from '../../../common/busNodes';
import {t} from '../../../configs/t';

/** What stands in the fields; nothing for a wired bus. */
export interface RadioTexts {
  /** hexadecimal */
  pan?: string;
  chn?: string;
}

const CHANNELS = {lowest: 1, highest: 40};

export const textsOf = ({pan, chn}: GatewayBus): RadioTexts => ({pan: pan?.toString(16), chn: chn?.toString()});

/** Gives the bus with what was typed, the same one when nothing has changed, or why it cannot be so. Both count or none. */
export function withRadio(bus: GatewayBus, texts: RadioTexts): GatewayBus | string {
  const pan = Number.parseInt(texts.pan ?? '', 16);
  const chn = Number.parseInt(texts.chn ?? '', 10);
  const isNewPan = bus.pan !== undefined && pan !== bus.pan;
  const isNewChannel = bus.chn !== undefined && chn !== bus.chn;
  if (isNewPan && !(pan >= 0)) return t('InvalidPanId');
  const {lowest, highest} = CHANNELS;
  if (isNewChannel && !(chn >= lowest && chn <= highest)) return `${t('ChannelRange')}[${lowest}~${highest}]`;
  return isNewPan || isNewChannel ? {...bus, ...(isNewPan && {pan}), ...(isNewChannel && {chn})} : bus;
}
