// What the user has asked for and still waits for a timer, a link, a driver or the storage. An app that is put aside ends it first.

const running = new Set<object>();

export const underWay = {
  isAny: () => running.size > 0,
  /** Returns how to end it. */
  begin(): () => void {
    const work = {};
    running.add(work);
    return () => void running.delete(work);
  },
  until<T>(work: Promise<T>): Promise<T> {
    return work.finally(underWay.begin());
  },
};
