// How much of what is asked goes unanswered, though the lamps are there: the more, the later one of them is called silent.

/** of calling a lamp silent that is there */
const RISK = 1e-6;
/** share, before anything was asked; it counts as much as so many questions */
const USUAL = 0.1;
const USUAL_COUNT = 10;
/** Older questions say nothing any more. */
const MEMORY = 100;

export function createLosses() {
  let share = USUAL;
  let count = USUAL_COUNT;

  return {
    /** A lamp that has answered had to be asked so often, and did so many times. */
    note(asked: number, heard: number): void {
      for (let place = 0; place < asked; place++) {
        count = Math.min(MEMORY, count + 1);
        share += (Number(place >= heard) - share) / count;
      }
    },
    /** questions in a row that only a silent lamp leaves unanswered */
    tries: () => Math.ceil(Math.log(RISK) / Math.log(share)),
  };
}
