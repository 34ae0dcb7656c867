// What a device prints for debugging, heard over a direct link: shown line by line, and kept in a file to be shared.

import {DeviceLink} from '../../../mesh/deviceLink/link';
import {type FoundDevice, LinkClosed, type LinkState} from '../../../mesh/deviceLink/linkState';
import {isMeshEntry, settleMsOf, takeRadioFor} from '../../../mesh/deviceLink/meshEntry';
import {linkUses} from '../../../mesh/deviceLink/uses';
import type {RadioHold} from '../../../mesh/holdRadio';
import {files} from '../../../platform/files';
import type {ClaimContext} from '../../../runtime/claims/context';
import {LOG, withoutSecrets} from '../../../utils/log';
import {say} from '../../../utils/say';
import {type StorageKeys, shareLogFile} from '../../../utils/shareLogFile';
import {sleepMs} from '../../../utils/timing';

const log = LOG.extend('LOG');

/** A device that has gone does not keep the radio. */
const LONGEST_FAREWELL_MS = 2000;
const RECONNECTING_MS = 7000;
/** Lines that come close are shown and kept together. */
const TOGETHER_MS = 100;

export interface LogLine {
  /** ISO 8601, UTC */
  time: string;
  string: string;
}

export interface DeviceLogState extends LinkState {
  /** It grows in place: a copy for each new line would take longer and longer. */
  gattLogs: readonly LogLine[];
  /** The device takes no connection. */
  hasFailed: boolean;
  sharing: boolean;
}

export interface DeviceLogOptions {
  /** absent: any device; the user ticks one */
  mac?: string;
  noEnableGattOfDevice?: boolean;
  /** The user chooses among the devices and connects; else the one that is looked for is connected at once. */
  isByHand?: boolean;
  view: ClaimContext['view'];
  actions: RadioHold['actions'];
  userPhone: string;
  keys(): StorageKeys;
  changed(state: DeviceLogState): void;
}

const fileName = (mac: string, opened: Date) =>
  `${mac.replaceAll(':', '')}-${opened.toISOString().replaceAll(':', '')}.log.txt`;

/** The one that is logged: the first that is ticked. */
export const targetOf = ({peripherals}: Pick<LinkState, 'peripherals'>) =>
  peripherals.find(({isSelected}) => isSelected);

/** The mesh keeps its connection while the user looks for another device than the one that it runs through. */
function takeRadioBeside(options: DeviceLogOptions) {
  const {mac, isByHand, view} = options;
  if (isByHand && view().device.connected && !isMeshEntry(mac, view())) return undefined;
  const settleMs = settleMsOf(mac, view());
  if (isByHand && settleMs) say('Waiting', {ms: settleMs + 3000});
  return takeRadioFor(mac, options);
}

/** A device that ends no line still has them written. */
const MOST_PIECES = 100;

/**
 * Everybody can open the address under which the file is shared. A device may print a key byte by byte, and only the whole
 * line tells that it is one.
 */
function textOf(pieces: readonly LogLine[]): string {
  const whole = pieces.map(({string}) => string).join('');
  const told = withoutSecrets(whole);
  return (told === whole ? pieces : [{...pieces[0], string: told}])
    .map(({time, string}) => `${time}: ${string}`)
    .join('');
}

export function createDeviceLog(options: DeviceLogOptions) {
  const {mac = '', isByHand, userPhone, keys, changed} = options;
  const name = fileName(mac || 'BLE', new Date());
  const path = `${files.folders.documents}/${name}`;
  let writing = files.write(path, `User ${userPhone} uploaded log:\n\n`).catch((error) => log.warn(error));
  const lines: LogLine[] = [];
  /** of the line that the device is printing */
  let pieces: LogLine[] = [];
  let unwritten = '';
  let timer: ReturnType<typeof setTimeout> | undefined;
  let more: Omit<DeviceLogState, keyof LinkState> = {
    gattLogs: lines,
    hasFailed: false,
    sharing: false,
  };
  let isTaken = false;
  let isOver = false;

  const link: DeviceLink = new DeviceLink({
    ...options,
    use: isByHand ? linkUses.logPage : linkUses.log,
    changed(state) {
      tell();
      const [found] = state.peripherals;
      const isNew = !!found && !isTaken && !isByHand;
      isTaken = !!found;
      if (isNew) void start(found);
    },
    heard({MsgType, Data = ''}) {
      if (MsgType !== 'DebugReport' || isOver) return;
      const line = {time: new Date().toISOString(), string: Data};
      lines.push(line);
      pieces.push(line);
      if (line.string.endsWith('\n') || pieces.length >= MOST_PIECES) endLine();
      timer ??= setTimeout(() => {
        keep();
        tell();
      }, TOGETHER_MS);
    },
    lost(device) {
      if (isOver) return;
      say('BluetoothGattDisconnectedReconnecting', {ms: RECONNECTING_MS});
      void start(device);
    },
  });

  function endLine(): void {
    if (pieces.length) unwritten += textOf(pieces);
    pieces = [];
  }

  /** What was printed lately goes into the file. */
  function keep(): void {
    clearTimeout(timer);
    timer = undefined;
    const text = unwritten;
    unwritten = '';
    writing = writing
      .then(() => files.append(path, text))
      .catch((error) => log.warn('Some lines were not kept:', error));
  }

  function tell(changes: Partial<typeof more> = {}): void {
    more = {...more, ...changes};
    if (!isOver) changed({...link.state, ...more});
  }

  const debugSwitch = (id: string, Enable: boolean) =>
    link.conversation.send(id, 'DebugSwitch', {Enable}).catch((error) => log.warn('DebugSwitch:', error));

  /** The device would go on printing for nobody. */
  async function stop(id = link.state.connectedId): Promise<void> {
    if (!id) return;
    await Promise.race([debugSwitch(id, false), sleepMs(LONGEST_FAREWELL_MS)]);
    await link.release(id);
  }

  async function start({id}: FoundDevice): Promise<void> {
    tell({hasFailed: false});
    if (!isByHand) say('Connecting', {ms: 5000});
    try {
      await stop();
      await link.connect(id);
    } catch (failure) {
      if (failure instanceof LinkClosed || isOver) return;
      // Where nobody chooses among several, the page has room for the reason.
      if (isByHand) say('DeviceTakesNoConnectionMaybeAnotherPhoneHoldsIt', {isError: true, ms: 4000});
      else say('DeviceConnectingFail', {isError: true});
      return tell({hasFailed: true});
    }
    if (isOver) return;
    say('Connected', {ms: 500});
    void debugSwitch(id, true);
  }

  const radio = takeRadioBeside(options);
  if (radio) void radio.ready.then(() => link.start());
  else link.start();

  return {
    toggleSelected: (id: string) => link.toggleSelected(id),
    scan(): void {
      tell({hasFailed: false});
      void link.refreshPeripherals();
    },
    /** Connects and has the device print, or ends both. */
    startStopLog(): void {
      const target = targetOf(link.state);
      if (!target || target.connecting) return;
      void (target.connected ? stop(target.id) : start(target));
    },
    async share(): Promise<void> {
      if (more.sharing) return;
      tell({sharing: true});
      endLine();
      keep();
      await writing;
      await shareLogFile(keys(), {name, path, title: `LOG of ${mac}`});
      tell({sharing: false});
    },
    async close(): Promise<void> {
      isOver = true;
      clearTimeout(timer);
      if (link.state.connectedId) await stop();
      link.close();
      radio?.giveBack();
      await writing;
      await files.remove(path).catch((error) => log.warn('The file was not deleted:', error));
    },
  };
}
