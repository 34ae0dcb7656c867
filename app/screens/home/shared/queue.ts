// Requests to the server overtake each other, and the last press has to win. So commands that concern the same lamps go one
// after the other, in the order of their presses and from whatever page; others wait for nobody.

export interface Place {
  /** lamps and groups, by whatever names all pages have for them */
  concerns: ReadonlySet<string>;
  /** Somebody is waiting behind it: what still gathers presses goes out now. */
  hurry(): void;
  /** The way is free. */
  go(): void;
}

export type Queue = ReturnType<typeof createQueue>;

function concernEachOther({concerns: some}: Place, {concerns: others}: Place): boolean {
  for (const each of some) if (others.has(each)) return true;
  return false;
}

export function createQueue() {
  const places: Place[] = [];

  /** Whether nobody is ahead whom it concerns. */
  const isNext = (place: Place): boolean =>
    !places.slice(0, places.indexOf(place)).some((other) => concernEachOther(place, other));

  return {
    isNext,

    /** To be called for each press, as its place is behind those before it. */
    enter(place: Place): void {
      const ahead = places.filter((other) => concernEachOther(place, other));
      places.push(place);
      for (const other of ahead) other.hurry();
    },

    /** When it has been answered, or a newer press takes its place. */
    leave(place: Place): void {
      const position = places.indexOf(place);
      if (position < 0) return;
      places.splice(position, 1);
      for (const other of [...places]) if (places.includes(other) && isNext(other)) other.go();
    },
  };
}

const queues = new WeakMap<object, Queue>();

/** That of all pages over the same store. */
export function queueOf(store: object): Queue {
  const queue = queues.get(store) ?? createQueue();
  queues.set(store, queue);
  return queue;
}
