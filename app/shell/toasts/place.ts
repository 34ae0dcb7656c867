import {useLayoutEffect, useMemo, useRef, useState, useSyncExternalStore} from 'react';
import {useWindowDimensions, type View} from 'react-native';
import {softKeyboard} from '../../platform/softKeyboard';
import {uptime} from '../../platform/uptime';
import {inFront} from '../../utils/inFront';
import {size, space} from '../theme';
import {useTypeScale} from '../widgets/Text';

const TITLE_END = size.statusBar + size.titleBar;
/** height of one with two lines; large type and long words make more of them */
const TOAST = 56;

/** In the line of the title, there beside a button with words, low: above the tab bar, or at the bottom where there is none. */
type PagePlace = 'title' | 'besideWords' | 'low' | 'bottom';
/** `overFoot`: above the tab bar and what pages have there to be pressed. */
export type ToastPlace = PagePlace | 'overFoot';

/** another one for each page that opens, also where that wants the same place */
let ofPage: {place: PagePlace} = {place: 'title'};
const watchers = new Set<() => void>();

const tell = () => {
  for (const changed of watchers) changed();
};
/** As the page wants it that can be seen. */
export function placeToasts(place: PagePlace): void {
  ofPage = {place};
  tell();
}

const watch = (changed: () => void) => {
  watchers.add(changed);
  return () => void watchers.delete(changed);
};

let touched: {y: number; at: number} | undefined;
/** To be told of every touch on a page. */
export const noteTouch = (y: number) => {
  touched = {y, at: uptime()};
};
/** What was touched is elsewhere, as the list scrolls or another page has opened. */
export const forgetTouch = () => {
  touched = undefined;
};

let isTyping = false;
softKeyboard.follow((height) => {
  isTyping = height > 0;
  tell();
});

/** Longer ago, a toast speaks of something else. A press waits for a link nearly as long. */
const TOLD_WITHIN_MS = 20_000;
/** So far from the finger a card may reach: its slider lies below the switch. */
const CARD = 72;
/** half of a row */
const ROW = 36;

const others = {title: 'bottom', besideWords: 'bottom', low: 'title', bottom: 'title'} as const;

/** How much a toast there covers of what was pressed at `y`. */
function covered(place: PagePlace, y: number, toast: number, card: number, windowHeight: number): number {
  // The buttons of the title bar lie beside it.
  if (place === 'title' || place === 'besideWords') return y > TITLE_END ? size.statusBar + toast + card - y : 0;
  const end = windowHeight - (place === 'low' ? size.tabBarRoom : space.l);
  return y < end + ROW / 2 ? y + card - (end - toast) : 0;
}

/** What was pressed last, of which a toast that comes now most likely speaks. */
const pressedNow = () =>
  // What has failed behind another app is told when this one is back.
  touched && uptime() - Math.max(touched.at, inFront.since()) <= TOLD_WITHIN_MS ? touched.y : undefined;

/**
 * Where a toast lies: in the place of the page, or in another one where that would cover more of what was pressed. It stays
 * where it has come, whatever is pressed meanwhile, until page or keyboard change. One that lasts speaks of no press, and
 * must not hide the page's own controls for so long. `box` is the toast, to be measured.
 */
export function useToastPlace(toast: unknown, isLasting = false) {
  const {height} = useWindowDimensions();
  const card = CARD * Math.max(1, useTypeScale());
  const wanted = useSyncExternalStore(watch, () => ofPage);
  const isCovered = useSyncExternalStore(watch, () => isTyping);
  const box = useRef<View>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: anew with each toast
  const stay = useMemo(
    () => ({y: isCovered || isLasting ? undefined : pressedNow()}),
    [isCovered, isLasting, wanted, height, toast],
  );
  const [measured, setMeasured] = useState({stay, height: TOAST});
  useLayoutEffect(() => {
    box.current?.measure((_x, _y, _width, boxHeight) => {
      if (boxHeight > TOAST) setMeasured({stay, height: boxHeight});
    });
  }, [stay]);

  const usual = isCovered ? 'title' : wanted.place;
  const toastHeight = measured.stay === stay ? measured.height : TOAST;
  const over = (place: PagePlace) =>
    stay.y === undefined ? 0 : Math.max(0, covered(place, stay.y, toastHeight, card, height));
  const free = over(usual) > over(others[usual]) ? others[usual] : usual;
  const place: ToastPlace = isLasting && free === 'low' ? 'overFoot' : free;
  return {place, box};
}
