import {toasts} from '../platform/toasts';
import {LOG} from './log';
import {toBytes} from './textBytes';

/** A line that a node's firmware printed. */
export interface DebugPrintEntry {
  /** time of day, as the phone writes it */
  time: string;
  /** ms since 1970 */
  timeMs: number;
  meshAddress: number;
  string: string;
  bytes: number[] | string;
}

/** Shows the line and hands it to the store's list. */
export function logMeshDebugFwPrint({
  appendDebugFwPrint,
  meshAddress,
  string,
  bytes = [],
}: {appendDebugFwPrint: (entry: DebugPrintEntry) => unknown} & Pick<DebugPrintEntry, 'meshAddress' | 'string'> &
  Partial<Pick<DebugPrintEntry, 'bytes'>>): void {
  const now = new Date();
  appendDebugFwPrint({time: now.toLocaleTimeString(), timeMs: now.getTime(), meshAddress, string, bytes});
  toasts.banner({
    text: `@${meshAddress} -> ${string} <-> ${bytes}`,
    position: 'top',
    backgroundColor: '#666666',
  });
}

const BYTES_A_LINE = 16;

export function printHexBytes(data: string | Uint8Array | number[], title = 'Data'): void {
  const log = LOG.extend('UTILS');
  const hex = toBytes(data).map((byte) => (byte & 0xff).toString(16).padStart(2, '0'));
  log.debug(`${title}:`);
  for (let i = 0; i < hex.length; i += BYTES_A_LINE) log.debug(hex.slice(i, i + BYTES_A_LINE).join(' '));
}
