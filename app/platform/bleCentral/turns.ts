/** So long the package waits for a device to confirm the end of its link. */
const ENDING_MS = 10_000;

const ignore = () => undefined;
const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/**
 * The package makes and ends links one after the other, and begins a scan when its turn has come. It tells nobody of that, nor
 * when a link has ended.
 */
export function createTurns() {
  let done: Promise<unknown> = Promise.resolve();
  const add = (work: Promise<unknown>) => {
    done = Promise.all([done, work.catch(ignore)]);
  };
  return {
    connecting<T>(work: Promise<T>): Promise<T> {
      add(work);
      return work;
    },
    disconnecting<T>(work: Promise<T>): Promise<T> {
      add(work.then(() => pause(ENDING_MS)));
      return work;
    },
    /** Ends when whatever is begun now has its turn. */
    next: () => done,
  };
}
