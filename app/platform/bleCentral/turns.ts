import {uptime} from '../uptime';

/** So long the package waits for a device to confirm the end of its link. */
const ENDING_MS = 10_000;

/**
 * The package does one thing after the other. A scan waits until no link is being made or ended any more, and nobody is
 * told when its turn has come.
 */
export function createTurns() {
  let connecting = 0;
  let endedBy = 0;
  let waiting: (() => void) | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function look(): void {
    clearTimeout(timer);
    if (connecting || !waiting) return;
    const wait = endedBy - uptime();
    if (wait > 0) {
      timer = setTimeout(look, wait);
      return;
    }
    const run = waiting;
    waiting = undefined;
    run();
  }

  const ending = () => {
    endedBy = uptime() + ENDING_MS;
  };

  return {
    /** To be called when a link is given up. */
    ending,
    async connecting<T>(work: Promise<T>): Promise<T> {
      connecting++;
      try {
        return await work;
      } catch (error) {
        ending();
        throw error;
      } finally {
        connecting--;
        look();
      }
    },
    /** Calls the latest one as soon as what was asked for before it must be done. */
    afterwards(run: () => void): void {
      waiting = run;
      look();
    },
  };
}
