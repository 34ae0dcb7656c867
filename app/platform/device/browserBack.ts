/** How often one can go back without touching the page in between. */
const RESERVE = 8;
/** Each new entry takes the browser milliseconds, and what the touch is meant for comes first. */
const AFTER_TOUCH_MS = 150;

const level = (): number => (globalThis.history?.state as {level?: number} | null)?.level ?? 0;

/**
 * Hears the browser's own back button, which otherwise leaves the app from any page. It can be heard only as long as it
 * comes from an entry of the history to another one of the app; so there are some, all alike, and each touch fills them
 * up again. Browsers pass over entries that a page adds untouched. Returns how to leave the app all the same.
 */
export function onBrowserBack(back: () => void): () => void {
  let last = level();
  const fill = () => {
    for (let next = level() + 1; next <= RESERVE; next++) globalThis.history?.pushState({level: next}, '');
    last = level();
  };
  let timer: ReturnType<typeof setTimeout> | undefined;
  const fillSoon = () => {
    clearTimeout(timer);
    timer = setTimeout(fill, AFTER_TOUCH_MS);
  };
  for (const touch of ['pointerup', 'keydown']) globalThis.addEventListener?.(touch, fillSoon, true);
  globalThis.addEventListener?.('popstate', () => {
    const isBack = level() < last;
    last = level();
    if (isBack) back();
  });
  return () => {
    // A new entry would call the way out off.
    clearTimeout(timer);
    history.go(-level() - 1);
  };
}
