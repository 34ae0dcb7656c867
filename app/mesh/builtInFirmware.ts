// The images that ship with the app. A build that has some puts them here: Base64 of the enciphered file.

import {type FirmwareImage, otaFirmwareTable} from '../common/otaFirmwareTable';
import {fromBase64} from '../platform/base64';
import {decFirmware} from './decFirmware';

const images = [
  {type: 0xfb64, base64: ''},
  {type: 0xfb00, base64: ''},
];

otaFirmwareTable.app = images.map(
  ({type, base64}): FirmwareImage => ({type, source: decFirmware({encryptedFirmware: fromBase64(base64)})}),
);
