// Lists the gateways around the phone, connects to one, and holds the link for the pages that set it up.

import {noteHeld} from '../../../mesh/deviceLink/heldDevice';
import {createHeldGateway, type HeldGatewayOptions} from '../../../mesh/deviceLink/heldGateway';
import type {LinkState} from '../../../mesh/deviceLink/linkState';
import {linkUses} from '../../../mesh/deviceLink/uses';

const ROUTE = 'GatewayConfiguration';

interface Options extends Pick<HeldGatewayOptions, 'open' | 'mac' | 'view' | 'actions'> {
  changed(state: LinkState): void;
}

export function createGatewayList({changed, ...options}: Options) {
  let isBusy = false;
  const held = createHeldGateway({
    ...options,
    use: linkUses.gatewayList,
    changed(state) {
      noteHeld(
        ROUTE,
        state.peripherals.find(({id}) => id === state.connectedId),
      );
      changed(state);
    },
  });
  return {
    scan: () => void held.release().then(() => held.link.refreshPeripherals()),
    /** Connects to a gateway, or lets go of the one that is connected. */
    async toggle(id: string): Promise<void> {
      if (held.link.state.connectedId) return held.release();
      if (isBusy) return;
      isBusy = true;
      await held.connect(id);
      isBusy = false;
    },
    close(): void {
      held.close();
      noteHeld(ROUTE);
    },
  };
}
