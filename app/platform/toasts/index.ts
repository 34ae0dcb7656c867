/*
 * Keeps one toast of each kind and hands it to the newest host, with a timer that later hands over
 * null. Overlays, banners and notes have hosts and timers of their own, while isAway is shared by
 * the three. A toast shown while away or before there is a host gets no timer; coming back or the
 * first host shows it again with its full time.
 */
import type {BannerToast, NoteToast, OverlayToast, Toasts} from './types';

/** ms */
const USUAL = 2000;

type Draw<T> = (toast: T | null) => void;

let isAway = false;

/** Toasts of one kind: the latest takes the place of the one before, and stays for its time. */
function createPlace<T extends object>(timeOf: (toast: T) => number) {
  const hosts: Draw<T>[] = [];
  let shown: T | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function show(toast: T | null) {
    clearTimeout(timer);
    shown = toast;
    // Without a host it waits for the first one.
    const draw = hosts.at(-1);
    if (!draw) return;
    // Infinity means that no timer is set, since setTimeout would fire almost at once with it.
    const ms = toast && !isAway ? timeOf(toast) : Number.POSITIVE_INFINITY;
    if (Number.isFinite(ms)) timer = setTimeout(show, ms, null);
    draw(toast);
  }

  function host(draw: Draw<T>) {
    const before = hosts.at(-1);
    hosts.push(draw);
    if (shown && before) {
      // The toast moves without a call of show, so its timer runs on.
      before(null);
      draw(shown);
    } else if (shown) show(shown);
    return () => {
      // Must be read before the splice, after which the newest host is another one.
      const wasNewest = hosts.at(-1) === draw;
      hosts.splice(hosts.indexOf(draw), 1);
      if (!hosts.length || (wasNewest && shown && 'isOfWindow' in shown)) show(null);
      else if (shown && wasNewest) hosts.at(-1)?.(shown);
    };
  }
  /** What nobody could see has its time now. */
  const comeBack = () => shown && show(shown);
  return {show, host, comeBack};
}

const overlays = createPlace<OverlayToast>(({autoHide, visibilityTime = USUAL}) =>
  autoHide === false ? Number.POSITIVE_INFINITY : visibilityTime,
);
const banners = createPlace<BannerToast>(({duration = USUAL}) => duration);
const notes = createPlace<NoteToast>(({duration = USUAL}) => duration);

export const toasts: Toasts = {
  show: overlays.show,
  hide: () => overlays.show(null),
  banner: banners.show,
  note: notes.show,
  setAway(isNow) {
    const wasAway = isAway;
    isAway = isNow;
    if (wasAway && !isNow) for (const place of [overlays, banners, notes]) place.comeBack();
  },
  host({overlay, banner, note}) {
    const ends = [overlay && overlays.host(overlay), banner && banners.host(banner), note && notes.host(note)];
    return () => {
      for (const end of ends) end?.();
    };
  },
};
