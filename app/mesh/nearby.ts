// Devices near by. The phone goes on with one search for as long as a page or a run needs them, and whoever looks for one
// asks that search, which remembers what each has last said.

import type {BleCentral, Listener, Peripheral} from '../platform/bleCentral/types';

/** what devices offer that wait for a network */
export const newcomerService = '00001827-0000-1000-8000-00805f9b34fb';
/** what members of one offer */
export const memberService = '00001828-0000-1000-8000-00805f9b34fb';
/** Both are looked for together, so that one scan serves whoever looks for either. */
export const meshServices = [newcomerService, memberService];

/**
 * Devices that the phone has spoken to directly, by the id that it gives them. It goes on remembering what they offered then,
 * also when they have left their network since.
 */
export const spokenTo = new Set<string>();

type Central = Pick<BleCentral, 'scan' | 'onState'>;

/** `services`: what is looked for, at the least. Also while Bluetooth is off: it begins when that is on. Returns how to end it. */
export function keepSearching(central: Central, services?: Listener['services']): () => void {
  let end: (() => void) | undefined;
  const endStates = central.onState((state) => {
    end?.();
    end = state === 'on' ? central.scan({services, found: () => undefined, failed: () => undefined}) : undefined;
  });
  return () => {
    endStates();
    end?.();
  };
}

/** The first device that `fits`; nothing when none was heard within the time. Rejects when the phone cannot listen. */
export const hearOne = (
  central: Pick<BleCentral, 'scan'>,
  fits: (peripheral: Peripheral) => boolean,
  where: Pick<Listener, 'services' | 'since'> & {forMs: number},
): Promise<Peripheral | undefined> =>
  new Promise((resolve, reject) => {
    const end = (found?: Peripheral) => {
      endScan();
      resolve(found);
    };
    const endScan = central.scan({
      ...where,
      over: () => end(),
      found: (peripheral) => fits(peripheral) && end(peripheral),
      failed: reject,
    });
  });
