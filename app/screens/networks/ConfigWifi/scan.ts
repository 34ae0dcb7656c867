import type {WifiScanEntry} from '../../../common/gatewayRecords';

/** Bars of the signal, 0 to 3, by its strength in dBm. */
export function signalBars(rssi?: number): number {
  if (rssi === undefined) return 0;
  if (rssi > -70) return 3;
  if (rssi > -80) return 2;
  return rssi >= -90 ? 1 : 0;
}

const nameOf = ({SSID}: WifiScanEntry) => SSID ?? '';

/** Hidden ones come last. */
export const bySsid = (list: readonly WifiScanEntry[]) =>
  [...list].sort((a, b) => Number(!a.SSID) - Number(!b.SSID) || nameOf(a).localeCompare(nameOf(b)));
