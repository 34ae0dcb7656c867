import {chooseFirmware, otaFirmwareTable} from '../../../common/otaFirmwareTable';
import {decFirmware} from '../../../mesh/decFirmware';
import type {RootState} from '../../../store/rootReducer';

type Driver = Pick<
  NonNullable<RootState['device']['meshModule']>,
  'isValidFirmware' | 'otaFileVersionOffset' | 'otaFileVersionLength'
>;

/**
 * Makes the file the one that goes out next, enciphered or not, and gives its version. Nothing changes for one that holds
 * no firmware.
 */
export function takeFirmware(file: Uint8Array, driver: Driver): string | undefined {
  // A plain file may seem to be an enciphered one.
  const source = [decFirmware({encryptedFirmware: file}), file].find((bytes) => driver.isValidFirmware(bytes));
  if (!source) return undefined;
  otaFirmwareTable.fs[0].source = source;
  chooseFirmware('fs');
  const {otaFileVersionOffset: start = 0, otaFileVersionLength: length = 0} = driver;
  return String.fromCharCode(...source.slice(start, start + length));
}
