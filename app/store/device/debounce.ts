type Timers = Record<string, ReturnType<typeof setTimeout> | undefined>;

/** what the server has accepted and the store takes over later, by the server's id */
export const pendingLights: Timers = {};
export const pendingGroups: Timers = {};

export function cancelPending(timers: Timers, id: number | string): void {
  clearTimeout(timers[id]);
  delete timers[id];
}

/** Of several quick results of one lamp or group only the last is applied, this long after it. */
export function debounce(timers: Timers, id: number | string, ms: number, apply: () => void): void {
  cancelPending(timers, id);
  timers[id] = setTimeout(() => {
    delete timers[id];
    apply();
  }, ms);
}
