import {door} from '../backing';

const tags = new Set<string>();
let lock: Promise<WakeLockSentinel | undefined> | undefined;

/** Browsers take the lock away from a hidden page and refuse it to one. */
function update() {
  const wanted = tags.size > 0 && document.visibilityState === 'visible';
  if (wanted) lock ??= navigator.wakeLock?.request('screen').catch(() => undefined);
  else {
    lock?.then((held) => held?.release());
    lock = undefined;
  }
}

globalThis.document?.addEventListener('visibilitychange', update);

export const keepAwake = door('keepAwake', {
  activate(tag) {
    tags.add(tag);
    update();
  },
  deactivate(tag) {
    tags.delete(tag);
    update();
  },
});
