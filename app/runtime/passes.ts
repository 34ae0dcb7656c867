import type {Timers} from './timers';

export type Passes = ReturnType<typeof createPasses>;

/**
 * Work that comes back by itself from a login to the logout. A pass gives the ms until the next one; one that is still
 * under way when the connection ends has no successor, and stops as soon as it looks at `isOver`.
 */
export function createPasses(
  timers: Timers,
  name: 'time' | 'alarms',
  pass: (isOver: () => boolean) => Promise<number>,
) {
  let current = 0;

  async function run(own: number): Promise<void> {
    const isOver = () => own !== current;
    const ms = await pass(isOver);
    if (!isOver()) timers.set(name, ms, () => run(own));
  }

  return {
    start(ms: number): void {
      const own = ++current;
      timers.set(name, ms, () => run(own));
    },
    stop(): void {
      current++;
      timers.clear(name);
    },
  };
}
