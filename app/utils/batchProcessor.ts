import {LOG} from './log';

interface Entry<T> {
  item: T;
  resolve: (result: unknown) => void;
  reject: (error: unknown) => void;
}

/** Turns a stream of single items into one call a batch. */
export class BatchProcessor<T> {
  private queue: Entry<T>[] = [];
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    /** may give a list, or the promise of one, with a result for each item */
    private readonly processBatch: (items: T[]) => unknown,
    private readonly maxSize = 10,
    /** counted from the first item of a batch */
    private readonly maxWaitMs = 50,
  ) {}

  /** Gives the element of the batch's result at the item's place. */
  add(item: T): Promise<unknown> {
    const done = new Promise((resolve, reject) => {
      this.queue.push({item, resolve, reject});
    });
    // Most callers do not wait; a failure is logged once for the whole batch.
    done.catch(() => {});
    if (this.queue.length >= this.maxSize) void this.flush();
    else this.timer ??= setTimeout(() => this.flush(), this.maxWaitMs);
    return done;
  }

  /** Ends when the batch that waits now has been processed, or has failed. */
  async flush(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    const batch = this.queue;
    this.queue = [];
    if (!batch.length) return;
    try {
      const results = await this.processBatch(batch.map(({item}) => item));
      for (const [i, {resolve}] of batch.entries()) resolve(Array.isArray(results) ? results[i] : undefined);
    } catch (error) {
      LOG.error(`A batch of ${batch.length} failed:`, error);
      for (const {reject} of batch) reject(error);
    }
  }
}
