// Time passes only while the phone is let live, and then nothing waits for it.

type Work = (...args: never[]) => void;
interface Timer {
  id: number;
  at: number;
  work: Work;
  args: unknown[];
  /** ms, for those that come again */
  every?: number;
}

const nextTask = setTimeout as unknown as (work: () => void) => void;
const RealDate = Date;
const begun = RealDate.now();
const timers = new Map<number, Timer>();
let now = begun;
let until = begun;
let lastId = 0;
let isWaiting = false;

let asideMs = 0;
/** Work of the stand-ins that a phone does beside the engine: it does not count. */
export function aside<T>(work: () => T): T {
  const start = RealDate.now();
  try {
    return work();
  } finally {
    asideMs += RealDate.now() - start;
  }
}

/** ms of the machine's time that the engine has worked for the app */
export const worked = (): number => RealDate.now() - begun - asideMs;

let taskBegan = 0;
let longest = 0;
/** ms of the longest time since the last call in which nothing else could run */
export function longestBlock(): number {
  const ms = longest;
  longest = 0;
  return ms;
}

const add = (work: Work, ms: unknown, args: unknown[], every?: number): number => {
  const id = ++lastId;
  timers.set(id, {id, at: now + Math.max(0, Number(ms) || 0), work, args, every});
  run();
  return id;
};

/** Each timer is a task of its own, so that what was promised is done in between. */
function run(): void {
  if (isWaiting) return;
  isWaiting = true;
  nextTask(() => {
    isWaiting = false;
    longest = Math.max(longest, worked() - taskBegan);
    taskBegan = worked();
    const [next] = [...timers.values()].sort((a, b) => a.at - b.at || a.id - b.id);
    if (!next || next.at > until) return;
    now = Math.max(now, next.at);
    if (next.every === undefined) timers.delete(next.id);
    else next.at = now + next.every;
    run();
    (next.work as (...args: unknown[]) => void)(...next.args);
  });
}

export const later = (work: () => void, ms = 0): void => void add(work, ms, []);
export const pause = (ms: number): Promise<void> => new Promise((resolve) => later(resolve, ms));

/** Lets the phone live for so many ms of its own time. */
export function live(ms: number): Promise<void> {
  until = Math.max(until, now) + ms;
  return pause(until - now);
}

const stop = (id?: number): void => void timers.delete(id ?? 0);
const sinceStart = () => now - begun;

Object.assign(globalThis, {
  Date: new Proxy(RealDate, {
    construct: (date, args, made) => Reflect.construct(date, args.length ? args : [now], made),
    get: (date, name) => (name === 'now' ? () => now : Reflect.get(date, name)),
  }),
  performance: {now: sinceStart},
  nativePerformanceNow: sinceStart,
  setTimeout: (work: Work, ms?: number, ...args: unknown[]) => add(work, ms, args),
  setInterval: (work: Work, ms?: number, ...args: unknown[]) => add(work, ms, args, Math.max(1, ms ?? 0)),
  requestAnimationFrame: (work: Work) => add(() => (work as (ms: number) => void)(sinceStart()), 16, []),
  clearTimeout: stop,
  clearInterval: stop,
  cancelAnimationFrame: stop,
});
