// Pages that set a gateway up work over the link of the page beneath them, which holds it: they hear on the bus of every
// message, of a link that was lost, and of the way back.

import {uptime} from '../../platform/uptime';
import {eventEmitter} from '../../utils/eventEmitter';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import {DeviceLink} from './link';
import {type FoundDevice, LinkClosed, type LinkOptions} from './linkState';
import {type Speaker, takeRadioFor} from './meshEntry';

const RECONNECTING_MS = 7000;
/** The user is told by then that it has not come back. */
const PATIENCE_MS = 20_000;
/** One that was without power may need minutes to start. */
const AWAY_MS = 300_000;

export interface HeldGatewayOptions extends Omit<LinkOptions, 'heard' | 'lost' | 'noEnableGattOfDevice'>, Speaker {
  /** Opens the settings of the gateway; false when they are open already, and hear of the new link by themselves. */
  open(gateway: FoundDevice): boolean;
  /** The gateway takes no connection. */
  failed?(): void;
}

export function createHeldGateway({open, failed, ...options}: HeldGatewayOptions) {
  let lost: FoundDevice | undefined;
  let isCalling = false;
  let callUntil = 0;
  let patience: ReturnType<typeof setTimeout> | undefined;

  const link = new DeviceLink({
    ...options,
    heard: (message, id) => eventEmitter.emit('GatewayMessage', {id, message}),
    lost(gateway) {
      lost = gateway;
      say('BluetoothGattDisconnectedReconnecting', {ms: RECONNECTING_MS});
      eventEmitter.emit('DisconnectedPeripheral', {...gateway});
      void callBack(gateway.id);
    },
  });

  function fail(): void {
    clearTimeout(patience);
    if (lost) {
      say('ConnectFail', {isError: true});
      eventEmitter.emit('DisconnectedPeripheral', {...lost, hasFailed: true});
    }
    failed?.();
  }

  /** It is connected to as soon as it is heard, also when the user has been told that it is away. */
  async function callBack(id: string): Promise<void> {
    clearTimeout(patience);
    patience = setTimeout(fail, PATIENCE_MS);
    callUntil = uptime() + AWAY_MS;
    if (isCalling) return;
    isCalling = true;
    const isBack = await link.callBack(id, () => lost?.id === id && uptime() < callUntil).catch(() => false);
    isCalling = false;
    if (isBack && lost?.id === id) await connect(id);
  }

  async function connect(id: string): Promise<void> {
    try {
      await link.connect(id);
    } catch (failure) {
      if (failure instanceof LinkClosed) return;
      LOG.extend('GATEWAY').warn('The gateway could not be connected to:', failure);
      return fail();
    }
    // A new search may have emptied the list meanwhile.
    const gateway = link.state.peripherals.find((found) => found.id === id) ?? (lost && {...lost, connected: true});
    if (!gateway) return;
    // It takes the place of what was said of the loss.
    if (lost) say('Connected', {ms: 500});
    lost = undefined;
    clearTimeout(patience);
    if (!open(gateway)) eventEmitter.emit('ConnectedPeripheral', {...gateway});
  }

  const tryAgain = (id: string) => {
    if (lost?.id === id) void callBack(id);
  };
  eventEmitter.on('ReconnectPeripheral', tryAgain);
  const radio = takeRadioFor(options.mac, options);
  void radio.ready.then(() => link.start());

  return {
    link,
    connect,
    /** At the wish of the user: it does not come back by itself. */
    release(): Promise<void> {
      lost = undefined;
      clearTimeout(patience);
      return link.release();
    },
    close(): void {
      clearTimeout(patience);
      eventEmitter.off('ReconnectPeripheral', tryAgain);
      link.close();
      radio.giveBack();
    },
  };
}
