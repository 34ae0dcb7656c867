import {byteArray2HexString} from './hex';

/** The Bluetooth MAC of a module whose code holds its base MAC. A text too short for one gives no MAC. */
export function esp32QrToBtMac(text: string): string {
  const pairs = text.slice(4, 16).match(/..?/g) ?? [];
  const last = Number.parseInt(pairs.pop() ?? '', 16) || 0;
  return [...pairs, byteArray2HexString([last + 2])].join(':');
}

/** Devices advertise names that end in the last six digits of their MAC. */
export function canUseGattPeripheral({
  maybeUndefinedMac,
  peripheral,
}: {
  maybeUndefinedMac?: string;
  peripheral: {name?: string | null};
}): boolean {
  if (!maybeUndefinedMac) return true;
  return peripheral.name?.endsWith(maybeUndefinedMac.replaceAll(':', '').slice(-6)) ?? false;
}
