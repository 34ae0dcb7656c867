type Name =
  | 'connect'
  | 'look'
  | 'forget'
  | 'time'
  | 'alarms'
  | 'properties'
  | 'daliMonitor'
  | 'sequenceNumbers'
  | 'phoneAddress'
  | 'removals'
  | 'lateMembers'
  | 'debts'
  | 'saveConfig';

export type Timers = ReturnType<typeof createTimers>;

/** Every timer of the runtime, one of each name: setting it again takes the place of the one that runs. */
export function createTimers() {
  const running = new Map<Name, ReturnType<typeof setTimeout>>();
  let isOver = false;

  function clear(name: Name): void {
    clearTimeout(running.get(name));
    running.delete(name);
  }

  return {
    clear,
    set(name: Name, ms: number, run: () => unknown): void {
      clear(name);
      if (isOver) return;
      const timer = setTimeout(() => {
        running.delete(name);
        run();
      }, ms);
      running.set(name, timer);
    },
    isRunning: (name: Name) => running.has(name),
    /** Work that is still under way sets no new ones. */
    end(): void {
      isOver = true;
      for (const name of running.keys()) clear(name);
    },
  };
}
