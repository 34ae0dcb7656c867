import {config} from '../configs/config';
import {sleepMs} from '../utils/timing';
import {answersAt, preferredInfo, type Selection} from './targets';

/** Operations of a driver that take one record. */
type Operation = 'changeBrightness' | 'onOffAudioFrequencyHistogram' | 'setAudioFrequencyHistogram';

interface FanOut extends Selection {
  func?: Operation;
  /** the fields of that operation */
  param: Record<string, unknown>;
  productCategory?: number;
  sleepBetweenCmd?: boolean;
}

/** Calls an operation of the driver once for each address that is meant and has somebody online. */
export async function sendCommand({
  func,
  param,
  productCategory,
  sleepBetweenCmd = true,
  ...chosen
}: FanOut): Promise<void> {
  const selection = {...chosen, isSwGroup: config.swGroup};
  const {meshModule} = selection;
  const {addresses, type, particular} = preferredInfo(selection);
  for (const meshAddress of addresses) {
    const relayTimes = answersAt(meshAddress, selection);
    if (!meshModule || !func || relayTimes === undefined) continue;
    if (sleepBetweenCmd && addresses.length > 1) await sleepMs(meshModule.DELAY_MS_COMMAND);
    const command = {...param, type, productCategory: productCategory || particular?.t, meshAddress, relayTimes};
    await (meshModule[func] as ((command: object) => unknown) | undefined)?.(command);
  }
}
