/*
 * Joins the parts of a direct link to devices behind one object for a page. Search, Sleeper and
 * Connection share one LinkView, which holds the state and reports its changes; Conversation
 * carries the messages of the connection. After `start`, Bluetooth being on triggers a refresh,
 * which wakes and lists devices; `connect` then takes the id of one of them. `close` is final: a
 * closed link does not start again.
 */
import {bleCentral} from '../../platform/bleCentral';
import {Connection} from './connection';
import {Conversation} from './conversation';
import {type LinkOptions, type LinkState, LinkView} from './linkState';
import {isHeard} from './listen';
import {Search} from './search';
import {Sleeper} from './sleeper';

/** Wakes and finds devices, and speaks to them one by one outside the mesh, whose driver must be idle meanwhile. */
export class DeviceLink {
  readonly conversation: Conversation;
  private readonly view: LinkView;
  private readonly sleeper: Sleeper;
  private readonly search: Search;
  private readonly connection: Connection;
  /**
   * Also tells that the link has been started, so that a second `start` does not listen twice.
   */
  private endAdapterState?: () => void;

  constructor(options: LinkOptions) {
    this.conversation = new Conversation(options.heard);
    this.view = new LinkView(options.changed);
    this.sleeper = new Sleeper(options, this.view);
    this.connection = new Connection(options, this.view, this.sleeper, this.conversation);
    // A new list begins without a connected device, so the search is given the way to release it,
    // and needs no Connection itself.
    this.search = new Search(options, this.view, this.sleeper, () => this.connection.release());
  }

  get state(): LinkState {
    return this.view.state;
  }

  get isClosed(): boolean {
    return this.view.isClosed;
  }

  /** Looks for devices now, or as soon as Bluetooth is on. */
  start(): void {
    if (this.isClosed || this.endAdapterState) return;
    this.endAdapterState = bleCentral.onState((state) => {
      if (state === 'on') void this.refreshPeripherals();
    });
  }

  close(): void {
    if (this.isClosed) return;
    // Goes first: waiting work ends with LinkClosed, and the changes that the next steps make are
    // no longer reported to the page.
    this.view.close();
    this.endAdapterState?.();
    this.stopScan();
    void this.letGo();
  }

  whileOpen = <T>(work: Promise<T>) => this.view.whileOpen(work);
  pause = (ms: number) => this.view.pause(ms);

  refreshPeripherals = () => this.search.refresh();
  find = () => this.search.find();
  stopScan = () => this.search.stop();
  isHeard = isHeard;
  /**
   * A device without a tick yet has `isSelected` undefined, which becomes true; an unknown id
   * leaves the entries as they are.
   */
  toggleSelected = (id: string) => this.view.mark(id, {isSelected: !this.view.device(id)?.isSelected});

  isAwake = () => this.sleeper.isAwake();
  callBack = (id: string, isWanted: () => boolean) => this.sleeper.callBack(id, isWanted);

  connect = (id: string) => this.connection.connect(id);
  isConnected = () => this.connection.isConnected();
  release = (id?: string) => this.connection.release(id);
  letGo = () => this.connection.letGo();
}
