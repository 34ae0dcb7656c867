import {uptime} from '../uptime';

/** So long at most the package waits for the phone to end a link. */
const ENDING_MS = 10_000;
const LOOK_MS = 100;

const ignore = () => undefined;
const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** `isLinked` asks the phone itself; without an answer it may take as long as it can. */
async function untilEnded(isLinked: () => Promise<boolean>): Promise<void> {
  for (const until = uptime() + ENDING_MS; uptime() < until && (await isLinked().catch(() => true)); )
    await pause(LOOK_MS);
}

/**
 * The package makes and ends links one after the other, and begins a scan when its turn has come. It tells nobody of that, nor
 * when a link has ended.
 */
export function createTurns() {
  let done: Promise<unknown> = Promise.resolve();
  const add = (work: Promise<unknown>) => {
    // Else each would keep the outcome of all before it.
    done = Promise.all([done, work.catch(ignore)]).then(ignore);
  };
  return {
    connecting<T>(work: Promise<T>): Promise<T> {
      add(work);
      return work;
    },
    disconnecting<T>(work: Promise<T>, isLinked: () => Promise<boolean>): Promise<T> {
      add(work.then(() => untilEnded(isLinked)));
      return work;
    },
    /** Ends when whatever is begun now has its turn. */
    next: () => done,
  };
}
