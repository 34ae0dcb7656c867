function works() {
  const running = new Set<object>();
  const begin = () => {
    const work = {};
    running.add(work);
    return () => void running.delete(work);
  };
  return {
    isAny: () => running.size > 0,
    /** Returns how to end it. */
    begin,
    until: <T>(work: Promise<T>): Promise<T> => work.finally(begin()),
  };
}

/** What has changed and the phone has yet to store. */
export const storing = works();

const others = works();

/** What the user has asked for and still waits for a timer, a link, a driver or the storage. An app that is put aside ends it first. */
export const underWay = {...others, isAny: () => others.isAny() || storing.isAny()};
