import type {Peripheral, ScanOptions} from './types';

/** ms; phones refuse the sixth scan that begins within 30 s */
const APART = 6100;

export interface Scan extends ScanOptions {
  found(peripheral: Peripheral): void;
  failed(error: Error): void;
}

/** The phone's own scan. Reports nothing more after `stop`. */
interface Radio {
  start(scan: Scan): void;
  stop(): void;
}

/** One scan for all pages: the newest takes the place of the one before, and waits when the phone would refuse it. */
export function createScans(radio: Radio) {
  let wanted: Scan | undefined;
  /** what the phone looks for now */
  let running: string | undefined;
  let begun = Number.NEGATIVE_INFINITY;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function halt(): void {
    clearTimeout(timer);
    if (running !== undefined) radio.stop();
    running = undefined;
  }

  function stop(): void {
    wanted = undefined;
    halt();
  }

  return {
    stop,
    start(scan: Scan): void {
      const kind = JSON.stringify([scan.serviceUuids, !!scan.lowLatency]);
      const seen = new Set<string>();
      wanted = {
        ...scan,
        found(peripheral) {
          if (!scan.allowDuplicates && seen.has(peripheral.id)) return;
          seen.add(peripheral.id);
          scan.found(peripheral);
        },
      };
      // The phone need not begin anew to tell another page of the same devices.
      if (kind === running) {
        scan.began?.();
        return;
      }
      halt();
      const begin = () => {
        running = kind;
        begun = performance.now();
        radio.start({
          ...scan,
          found: (peripheral) => wanted?.found(peripheral),
          failed(error) {
            const failed = wanted?.failed;
            stop();
            failed?.(error);
          },
        });
        scan.began?.();
      };
      const wait = begun + APART - performance.now();
      if (wait > 0) timer = setTimeout(begin, wait);
      else begin();
    },
  };
}
