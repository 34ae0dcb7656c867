// Finds one gateway, connects to it and holds the link for the pages that set it up.

import {DeviceLink, type FoundDevice, LinkClosed} from '../../mesh/deviceLink/link';
import {linkUses} from '../../mesh/deviceLink/uses';
import {bleCentral} from '../../platform/bleCentral';
import {eventEmitter} from '../../utils/eventEmitter';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';

const RECONNECTING_MS = 7000;

export type FinderMode = 'scan' | 'connected' | 'scanError';

interface Options {
  mac: string;
  /** Opens the settings of the gateway; false when they are open already, and hear of the new link by themselves. */
  open(gateway: FoundDevice): boolean;
  changed(mode: FinderMode): void;
}

/** Returns how to end it. */
export function findGateway({mac, open, changed}: Options): () => void {
  let stopWatching: (() => void) | undefined;
  let isTaken = false;

  async function connect(id: string): Promise<void> {
    try {
      await link.connect(id);
    } catch (failure) {
      if (failure instanceof LinkClosed) return;
      LOG.extend('GATEWAY').warn('The gateway could not be connected to:', failure);
      changed('scanError');
      return;
    }
    changed('connected');
    const gateway = link.state.peripherals.find((found) => found.id === id);
    if (!gateway) return;
    stopWatching = bleCentral.onDisconnected(id, () => {
      stopWatching?.();
      say('BluetoothGattDisconnectedReconnecting', {ms: RECONNECTING_MS});
      eventEmitter.emit('DisconnectedPeripheral', {...gateway, connected: false});
      void connect(id);
    });
    if (!open(gateway)) eventEmitter.emit('ConnectedPeripheral', {...gateway});
  }

  const link = new DeviceLink({
    use: linkUses.gatewaySettings,
    mac,
    noEnableGattOfDevice: true,
    changed({mode, peripherals: [found]}) {
      if (mode === 'scanError') changed(mode);
      const isNew = !!found && !isTaken;
      isTaken = !!found;
      if (isNew) void connect(found.id);
    },
  });
  link.start();
  return () => {
    stopWatching?.();
    link.close();
  };
}
