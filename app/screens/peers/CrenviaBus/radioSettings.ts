import type {GatewayBus} from '../../../common/busNodes';
import {readRadio, whyNotRadio} from '../radioRules';

/** What stands in the fields; nothing for a wired bus. */
interface RadioTexts {
  /** hexadecimal */
  pan?: string;
  chn?: string;
}

export const textsOf = ({pan, chn}: GatewayBus): RadioTexts => ({pan: pan?.toString(16), chn: chn?.toString()});

/** Gives the bus with what was typed, the same one when nothing has changed, or why it cannot be so. Both count or none. */
export function withRadio(bus: GatewayBus, texts: RadioTexts): GatewayBus | string {
  const {pan, chn} = readRadio(texts);
  const changes = {
    ...(bus.pan !== undefined && pan !== bus.pan && {pan}),
    ...(bus.chn !== undefined && chn !== bus.chn && {chn}),
  };
  return whyNotRadio(changes) ?? (Object.keys(changes).length ? {...bus, ...changes} : bus);
}
