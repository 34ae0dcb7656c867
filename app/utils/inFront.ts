// Behind another app nobody reads what this one says. The runtime tells when that begins and ends.

let isAside = false;
let waiting: (() => void)[] = [];

export const inFront = {
  isIt: () => !isAside,
  /** Runs it now, or when the app is back. */
  when(run: () => void): void {
    if (isAside) waiting.push(run);
    else run();
  },
  leave(): void {
    isAside = true;
  },
  comeBack(): void {
    isAside = false;
    const due = waiting;
    waiting = [];
    for (const run of due) run();
  },
};
