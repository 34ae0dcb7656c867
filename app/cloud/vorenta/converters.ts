import {defaultServerAddresses, settings} from '../../configs/settings';
import {padHexString, padHexString4} from '../../utils/hex';

interface Drive {
  series?: string;
  model?: string;
  /** W */
  maxPower?: number;
  /** V */
  maxVoltage?: number;
  channel?: number;
  commType?: string;
}

const digits = (value: number) => value.toString(16).toUpperCase();
const without0x = (text: string) => text.replace(/^0x/, '');

/** The digits that name a driver; empty until all of them are known. */
export function getDriveModel({series, model, maxPower, maxVoltage, channel, commType}: Drive): string {
  if (!series || !model || !maxPower || !maxVoltage || !channel || !commType) return '';
  const ratings = [padHexString4(digits(maxPower)), padHexString4(digits(maxVoltage)), padHexString(digits(channel))];
  return [without0x(series), without0x(model), ...ratings, without0x(commType)].join('');
}

/** the last two of the list that a new installation offers */
const MAKERS = defaultServerAddresses.slice(-2);

/** Where firmware images lie for another server than the maker's own. */
export const getOssStuffToMatchServerAddress = ({
  serverUrl,
}: {
  serverUrl: string;
}): {ossEndPointUrl?: string; ossBucketName?: string} =>
  MAKERS.includes(serverUrl)
    ? {}
    : {ossEndPointUrl: settings.ossOtherOtaEndPoint, ossBucketName: settings.ossOtherOtaBucket};
