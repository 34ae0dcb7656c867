/**
 * Work that nobody waits for any more after the end. A race with one promise that lasts would keep what each work has given
 * until then.
 */
export function createLifetime() {
  const waiting = new Set<(reason: Error) => void>();
  let ended: Error | undefined;
  return {
    end(reason: Error): void {
      ended ??= reason;
      for (const fail of waiting) fail(ended);
      waiting.clear();
    },
    /** The outcome of the work; rejects as soon as the end comes. */
    whileOpen: <T>(work: Promise<T>): Promise<T> =>
      new Promise((resolve, reject) => {
        if (ended) reject(ended);
        else waiting.add(reject);
        const forget = () => waiting.delete(reject);
        void work.then(resolve, reject).then(forget);
      }),
  };
}
