// Finds one gateway, connects to it and holds the link for the pages that set it up.

import {createHeldGateway, type HeldGatewayOptions} from '../../mesh/deviceLink/heldGateway';
import type {LinkState} from '../../mesh/deviceLink/linkState';
import {linkUses} from '../../mesh/deviceLink/uses';

export type FinderMode = Exclude<LinkState['mode'], 'scanned'> | 'connected';

interface Options extends Pick<HeldGatewayOptions, 'open' | 'view' | 'actions'> {
  mac: string;
  changed(mode: FinderMode): void;
}

export function findGateway({open, changed, ...options}: Options) {
  let mode: FinderMode = 'scan';
  let isTaken = false;
  const tell = (next: FinderMode) => {
    if (next !== mode) changed(next);
    mode = next;
  };
  const held = createHeldGateway({
    ...options,
    use: linkUses.gatewaySettings,
    open(gateway) {
      tell('connected');
      return open(gateway);
    },
    failed: () => tell('scanError'),
    changed({mode: found, peripherals: [gateway]}) {
      if (found !== 'scanned') tell(found);
      const isNew = !!gateway && !isTaken;
      isTaken = !!gateway;
      if (isNew) void held.connect(gateway.id);
    },
  });
  return {close: held.close, tryAgain: () => void held.link.refreshPeripherals()};
}
