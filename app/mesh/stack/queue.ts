export interface Waiting {
  send(): void;
  /** The queue was cleared before its turn. */
  drop(): void;
}

/** from one message to the next, unless another pause is set */
export const INTERVAL_MS = 240;

/** One message an interval goes on the air; immediate ones overtake the others. */
export function createQueue() {
  let intervalMs = INTERVAL_MS;
  let immediate: Waiting[] = [];
  let others: Waiting[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Somebody decides now what to say: the first message goes with this turn. */
  let isOpen = false;

  const next = () => {
    const first = immediate.shift() ?? others.shift();
    timer = first && setTimeout(next, intervalMs);
    first?.send();
  };

  /** `mayOvertake`: nothing before it in the queue has to come first. */
  function add(message: Waiting, isImmediate: boolean, mayOvertake = true): void {
    if (isOpen && mayOvertake) {
      isOpen = false;
      message.send();
      return;
    }
    (isImmediate && mayOvertake ? immediate : others).push(message);
    if (!timer) next();
  }

  /** Nobody wants it any more. */
  function remove(message: Waiting): void {
    immediate = immediate.filter((each) => each !== message);
    others = others.filter((each) => each !== message);
  }

  return {
    add,
    remove,

    /**
     * For whoever decides at the last moment what to say: `say` runs when a message may go, at once where nothing waits, and
     * the first one that it adds goes then. Gives how to leave the line.
     */
    inTurn(say: () => void, isImmediate: boolean): () => void {
      const turn: Waiting = {
        send() {
          isOpen = true;
          try {
            say();
          } finally {
            const isUnused = isOpen;
            isOpen = false;
            if (isUnused) {
              clearTimeout(timer);
              next();
            }
          }
        },
        // Nothing was said yet that could be out of date.
        drop: () => add(turn, isImmediate),
      };
      add(turn, isImmediate);
      return () => remove(turn);
    },

    clear() {
      const dropped = [...immediate, ...others];
      immediate = [];
      others = [];
      for (const message of dropped) message.drop();
    },
    length: () => immediate.length + others.length,
    interval: () => intervalMs,
    setInterval: (ms: number) => {
      intervalMs = ms;
    },
  };
}
