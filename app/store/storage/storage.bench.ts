/*
 * Measures how long a device slice with one large mesh takes to be stored and read back, and how
 * long it blocks everything else meanwhile. The runs for one size share a phone and follow one
 * another, and the medians are printed. Nothing is asserted about the times. Sealing is mere
 * base64 in `fakePhone`, so the cost of a real cipher is not in them.
 */
import {test} from 'vitest';
import {fakePhone} from './fakePhone';

const RUNS = 15;

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

/** The time that some work takes, and the longest that nothing else could run meanwhile, in ms. */
async function timesOf(work: () => Promise<unknown>) {
  let last = performance.now();
  let longest = 0;
  const turn = () => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  };
  const turns = setInterval(turn);
  const start = performance.now();
  await work();
  const total = performance.now() - start;
  // Counts the stretch since the last tick too: work that never let the timer run would otherwise
  // show 0.
  turn();
  clearInterval(turns);
  return {total, longest};
}

function phoneWithMesh(size: number) {
  const nodes = Array.from({length: size}, (_, i) => ({
    m: `A4:C1:38:00:${i}`,
    a: i + 1,
    k: '0'.repeat(32),
    i: 'ab'.repeat(200),
    l: 100,
    cl: [100, 100, 100, 100, 100],
  }));
  const parts = nodes.map(({a}) => ({a, o: 1, h: 0, s: 100, b: 100, t: 100, m: 0}));
  const mesh = {id: 1, b_screen_groups: [{b_program_lists: [{b_program_parts: parts}]}]};
  const {storage} = fakePhone().start();
  const save = (level: number) => {
    // A copy with another level in each run, so that the mesh differs from the stored one.
    const b_virtual_screens = nodes.with(0, {...(nodes[0] as (typeof nodes)[0]), l: level});
    return storage.setItem('device', {ndata: [{id: 0}, {...mesh, b_virtual_screens}], current: 1});
  };
  return {storage, save};
}

async function print(size: number) {
  const {storage, save} = phoneWithMesh(size);
  // Saving stands first, since reading needs what it has stored.
  const works = {
    'stored after a change of one of them': (run: number) => save(run),
    'read at the start': () => storage.getItem('device'),
  };
  for (const [name, work] of Object.entries(works)) {
    const times = [];
    for (let run = 0; run < RUNS; run++) times.push(await timesOf(() => work(run)));
    const total = median(times.map((time) => time.total)).toFixed(1);
    const longest = median(times.map((time) => time.longest)).toFixed(1);
    console.log(`${size} nodes, ${name}: ${total} ms, at most ${longest} ms at a stretch`);
  }
}

test('meshes in the store', async () => {
  await print(5000);
  await print(500);
});
