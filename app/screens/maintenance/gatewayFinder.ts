// Finds one gateway, connects to it and holds the link for the pages that set it up.

import {createHeldGateway, type HeldGatewayOptions} from '../../mesh/deviceLink/heldGateway';
import {linkUses} from '../../mesh/deviceLink/uses';

export type FinderMode = 'scan' | 'connected' | 'scanError';

interface Options extends Pick<HeldGatewayOptions, 'open'> {
  mac: string;
  changed(mode: FinderMode): void;
}

/** Returns how to end it. */
export function findGateway({mac, open, changed}: Options): () => void {
  let isTaken = false;
  const held = createHeldGateway({
    use: linkUses.gatewaySettings,
    mac,
    open(gateway) {
      changed('connected');
      return open(gateway);
    },
    failed: () => changed('scanError'),
    changed({mode, peripherals: [found]}) {
      if (mode === 'scanError') changed(mode);
      const isNew = !!found && !isTaken;
      isTaken = !!found;
      if (isNew) void held.connect(found.id);
    },
  });
  return held.close;
}
