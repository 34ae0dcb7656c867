import {type BleError, BleErrorCode} from 'react-native-ble-plx';
import {uptime} from '../uptime';

/** So long the package may take to begin with the end of a link, as it makes others before. */
const HELD_MS = 10_000;
const BETWEEN_MS = 50;

/** The package refuses a link to a device as long as it holds the one before, which it was told to end. */
const isHeld = ({errorCode}: BleError) =>
  errorCode === BleErrorCode.DeviceNotConnected || errorCode === BleErrorCode.DeviceAlreadyConnected;

/** `make` and `end` are the package's own. It passes over an end that comes before it has begun to make the link. */
export function createAttempts<O>(
  make: (id: string, options: O) => Promise<unknown>,
  end: (id: string) => Promise<unknown>,
) {
  const wanted = new Map<string, object>();

  async function makeLate(id: string, options: O, isWanted: () => boolean): Promise<void> {
    for (const until = uptime() + HELD_MS; isWanted(); ) {
      try {
        await make(id, options);
        return;
      } catch (error) {
        if (!isHeld(error as BleError) || uptime() > until) throw error;
      }
      await new Promise((resolve) => setTimeout(resolve, BETWEEN_MS));
    }
  }

  return {
    async connect(id: string, options: O): Promise<void> {
      const own = {};
      const isWanted = () => wanted.get(id) === own;
      wanted.set(id, own);
      try {
        await makeLate(id, options, isWanted);
        if (isWanted()) return;
        if (!wanted.has(id)) await end(id).catch(() => undefined);
        throw new Error('The connection was given up.');
      } finally {
        if (isWanted()) wanted.delete(id);
      }
    },
    giveUp: (id: string) => void wanted.delete(id),
  };
}
