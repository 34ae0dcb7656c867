/**
 * Does one thing at a time for each key, so that a later one cannot overtake it. Of those that come meanwhile only the
 * newest is done.
 */
export function newestFirst(): (key: string, work: () => Promise<void>) => Promise<void> {
  /** those under way, each with what comes after it */
  const waiting = new Map<string, (() => Promise<void>) | undefined>();
  return async (key, work) => {
    const isBusy = waiting.has(key);
    waiting.set(key, isBusy ? work : undefined);
    if (isBusy) return;
    try {
      for (let next: typeof work | undefined = work; next; next = waiting.get(key)) {
        waiting.set(key, undefined);
        await next();
      }
    } finally {
      waiting.delete(key);
    }
  };
}
