import {bleCentral} from '../../platform/bleCentral';
import {LOG} from '../../utils/log';
import {TakesNoConnection} from '../driverFailure';
import type {Conversation} from './conversation';
import {type FoundDevice, LinkClosed, type LinkOptions, type LinkView} from './linkState';
import type {Sleeper} from './sleeper';

const log = LOG.extend('GATT');

/** Connects to one of the devices found, and lets go of it. */
export class Connection {
  private connecting?: Promise<void>;
  private connectingId = '';
  private endWatch?: () => void;

  constructor(
    private readonly options: LinkOptions,
    private readonly view: LinkView,
    private readonly sleeper: Sleeper,
    private readonly conversation: Conversation,
  ) {}

  /** Tries twice, after letting go of any other device. Calls meanwhile share the outcome. */
  connect(id: string): Promise<void> {
    this.connecting ??= this.connectTwice(id).finally(() => {
      this.connecting = undefined;
      this.connectingId = '';
    });
    return this.connecting;
  }

  /** A device may have let go meanwhile. */
  async isConnected(): Promise<boolean> {
    const {connectedId} = this.view.state;
    return !!connectedId && bleCentral.isConnected(connectedId);
  }

  /** Ends what was begun with the device, and the connection. */
  release = (id = this.view.state.connectedId): Promise<void> =>
    this.drop(id).catch((error) => log.warn('The link could not be ended:', error));

  /** The same, also while the connection comes about. */
  async letGo(): Promise<void> {
    const {connectingId} = this;
    this.connectingId = '';
    if (connectingId) await bleCentral.disconnect(connectingId).catch(() => undefined);
    await this.connecting?.catch(() => undefined);
    await this.release();
  }

  private async drop(id: string): Promise<void> {
    if (!id) return;
    this.endWatch?.();
    this.sleeper.hear();
    this.view.mark(id, {connected: false});
    this.view.change({connectedId: ''});
    await this.conversation.end(id);
  }

  private async connectTwice(id: string): Promise<void> {
    const {connectedId} = this.view.state;
    if (connectedId === id && (await this.isConnected())) return;
    if (connectedId !== id) {
      await this.drop(connectedId).catch(() => {
        throw new Error(`[togglePeripheralConnection][${connectedId}] error when trying to disconnect device.`);
      });
    }
    this.connectingId = id;
    await this.sleeper.keepAwake(id, 'heard');
    try {
      await this.connectOnce(id);
    } catch (error) {
      if (error instanceof LinkClosed || this.connectingId !== id) throw error;
      log.warn('retry now');
      await this.sleeper.keepAwake(id, 'woken');
      await this.connectOnce(id);
    }
  }

  private async connectOnce(id: string): Promise<void> {
    const check = () => {
      if (this.view.isClosed) throw new LinkClosed();
      if (this.connectingId !== id) throw new Error('The connection is no longer wanted.');
    };
    this.view.mark(id, {connecting: true, connected: false});
    try {
      const {use, inTurn} = this.options;
      await this.conversation.begin(id, {pauseMs: use.pauseMs, check, inTurn});
    } catch (error) {
      this.view.mark(id, {connecting: false});
      check();
      log.warn(`[connectPeripheral][${id}]`, error);
      throw new TakesNoConnection();
    }
    this.view.mark(id, {connecting: false, connected: true});
    this.view.change({connectedId: id});
    const {lost} = this.options;
    if (lost) this.endWatch = bleCentral.onDisconnected(id, () => this.lose(id, lost));
  }

  private async lose(id: string, lost: (device: FoundDevice) => void): Promise<void> {
    await this.release(id);
    this.sleeper.lose();
    const device = this.view.device(id);
    if (device && !this.view.isClosed) lost(device);
  }
}
