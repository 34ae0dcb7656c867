import type {Page} from 'playwright-core';

declare global {
  /** ms from the start of the page to the last change of what the app has stored */
  var storedAt: number | undefined;
}

/** Longer than the app takes from one change of its own to the next. */
const QUIET_MS = 500;

/** Runs before the page does. */
function watchWrites() {
  for (const change of ['put', 'delete', 'clear'] as const) {
    const original = IDBObjectStore.prototype[change] as (...values: unknown[]) => IDBRequest;
    IDBObjectStore.prototype[change] = function (this: IDBObjectStore, ...values: unknown[]) {
      globalThis.storedAt = performance.now();
      return original.apply(this, values);
    } as never;
  }
}

export const watchStorage = (page: Page) => page.addInitScript(watchWrites);

/**
 * Waits until all that has changed is stored, however slow the machine is. What the app changes by itself, as with an answer,
 * has to follow within a moment.
 */
export const untilStored = async (page: Page) => {
  await page.evaluate((ms) => new Promise((done) => setTimeout(done, ms)), QUIET_MS);
  await page.waitForFunction(
    (ms) => !globalThis.simulator?.isStoring() && performance.now() - (globalThis.storedAt ?? 0) > ms,
    QUIET_MS,
  );
};
