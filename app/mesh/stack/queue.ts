export interface Waiting {
  send(): void;
  /** The queue was cleared before its turn. */
  drop(): void;
}

/** One message an interval goes on the air; immediate ones overtake the others. */
export function createQueue() {
  let intervalMs = 240;
  let immediate: Waiting[] = [];
  let others: Waiting[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  const next = () => {
    const first = immediate.shift() ?? others.shift();
    timer = first && setTimeout(next, intervalMs);
    first?.send();
  };

  return {
    add(message: Waiting, isImmediate: boolean) {
      (isImmediate ? immediate : others).push(message);
      if (!timer) next();
    },
    /** Nobody wants it any more. */
    remove(message: Waiting) {
      immediate = immediate.filter((each) => each !== message);
      others = others.filter((each) => each !== message);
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
