// The server's list of devices takes the place of the phone's. One that it made before it took a device in, or let one go,
// would drop a lamp that has just joined, or bring one back that has left.

/** how often it has done either */
let changes = 0;
/** In a long run there may be a change during each reading. */
const MOST_READS = 5;

export const changesMembers =
  <A, R>(ask: (given: A) => Promise<R>) =>
  async (given: A): Promise<R> => {
    const answer = await ask(given);
    changes++;
    return answer;
  };

/** Reads again what may be from before. */
export async function readMembers<R>(read: () => Promise<R>): Promise<R> {
  for (let reads = 1; ; reads++) {
    const before = changes;
    const answer = await read();
    if (changes === before || reads === MOST_READS) return answer;
  }
}
