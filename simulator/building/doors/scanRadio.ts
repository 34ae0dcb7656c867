import type {ScanRadio} from '../../../app/platform/bleCentral/scans';
import type {Peripheral} from '../../../app/platform/bleCentral/types';
import {device as phone} from '../../../app/platform/device';
import type {Building} from '../building';

export const TICK_MS = 300;
/** Phones refuse an app that begins more scans than this within 30 s. */
const STARTS = 5;
const WITHIN_MS = 30_000;
/** An app that listens for longer hears only what others look for, and is not told. Older phones allow half an hour. */
const LONGEST_MS = 600_000;
/** There may be a crowd of them, so they are heard less often than devices. By the clock: slow machines tick late. */
const STRANGERS_MS = 3000;
const STRANGERS_RSSI = -60;
/** what devices offer that wait for a network */
const NEWCOMER_SERVICE = '00001827-0000-1000-8000-00805f9b34fb';

/** The phone's scan. `isBusy`: it has to wait. `heard` gives what is in the air now. */
export function createScanRadio(
  building: Building,
  mayUse: () => boolean,
  isBusy: () => boolean,
  heard: () => Peripheral[],
): ScanRadio & {isOn(): boolean} {
  let timer: ReturnType<typeof setInterval> | undefined;
  let starts: number[] = [];
  let end: ((error: Error) => void) | undefined;

  /** Of what somebody in the street sends, the phone hands on only what is an advertisement. */
  const strangers = (): Peripheral[] =>
    (building.state.strangers ?? []).flatMap((told) => {
      const {macAddress: id, deviceName: name} = (told ?? {}) as Record<string, unknown>;
      if (typeof id !== 'string' || typeof name !== 'string') return [];
      return {id, name, rssi: STRANGERS_RSSI, serviceData: {[NEWCOMER_SERVICE]: new Uint8Array(18)}};
    });

  let isAside = false;
  phone.onAppState((state) => {
    isAside = state === 'background';
  });

  function stop() {
    clearInterval(timer);
    end = undefined;
  }
  building.listen(() => {
    if (!mayUse()) end?.(new Error('Bluetooth was switched off.'));
  });

  return {
    stop,
    isOn: () => end !== undefined,
    start(services, {began, found, failed}) {
      stop();
      if (!mayUse()) return failed(new Error('Bluetooth is off or not permitted.'));
      end = (error) => {
        stop();
        failed(error);
      };
      const isAsked = ({serviceData = {}}: Peripheral) => !services || services.some((uuid) => uuid in serviceData);
      const hearsStrangers = !services || services.includes(NEWCOMER_SERVICE);
      let strangersDue = performance.now();
      let hasBegun = false;
      let begunAt = 0;
      const mayListen = () => {
        if (hasBegun || isBusy()) return hasBegun;
        const now = performance.now();
        if (starts.length === STARTS && now - starts[0] < WITHIN_MS) {
          end?.(new Error('The app scans too often.'));
          return false;
        }
        starts = [...starts, now].slice(-STARTS);
        hasBegun = true;
        begunAt = now;
        began();
        return true;
      };
      timer = setInterval(() => {
        // While the screen is off phones tell nothing to those that want everything.
        if (!mayListen() || (isAside && !services) || performance.now() - begunAt > LONGEST_MS) return;
        if (hearsStrangers && performance.now() >= strangersDue) {
          strangersDue = performance.now() + STRANGERS_MS;
          strangers().forEach(found);
        }
        heard().filter(isAsked).forEach(found);
      }, TICK_MS);
      mayListen();
    },
  };
}
