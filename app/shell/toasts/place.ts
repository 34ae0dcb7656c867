import {useMemo, useSyncExternalStore} from 'react';
import {useWindowDimensions} from 'react-native';
import {softKeyboard} from '../../platform/softKeyboard';
import {uptime} from '../../platform/uptime';
import {inFront} from '../../utils/inFront';
import {size, space} from '../theme';

const TITLE_END = size.statusBar + size.titleBar;
/** height of one with two lines */
const TOAST = 56;

/** In the line of the title, there beside a button with words, low: above the tab bar, or at the bottom where there is none. */
export type ToastPlace = 'title' | 'besideWords' | 'low' | 'bottom';

/** another one for each page that opens, also where that wants the same place */
let ofPage: {place: ToastPlace} = {place: 'title'};
const watchers = new Set<() => void>();

const tell = () => {
  for (const changed of watchers) changed();
};
/** As the page wants it that can be seen. */
export function placeToasts(place: ToastPlace): void {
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
/** half of a row */
const ROW = 36;

/** The place, or another one where a toast would lie on the row that was pressed last, of which it most likely speaks. */
function besideTouch(place: ToastPlace, windowHeight: number): ToastPlace {
  // What has failed behind another app is told when this one is back.
  if (!touched || uptime() - Math.max(touched.at, inFront.since()) > TOLD_WITHIN_MS) return place;
  const {y} = touched;
  const isAtTop = place === 'title' || place === 'besideWords';
  if (isAtTop) return y > TITLE_END && y < TITLE_END + 2 * ROW ? 'bottom' : place;
  const end = windowHeight - (place === 'low' ? size.tabBarRoom : space.l);
  // Cards have their sliders below the switch.
  return y > end - TOAST - 2 * ROW && y < end + ROW / 2 ? 'title' : place;
}

/** Where a toast lies. It stays where it has come, whatever is pressed meanwhile, until page or keyboard change. */
export function useToastPlace(toast: unknown): ToastPlace {
  const {height} = useWindowDimensions();
  const wanted = useSyncExternalStore(watch, () => ofPage);
  const isCovered = useSyncExternalStore(watch, () => isTyping);
  // biome-ignore lint/correctness/useExhaustiveDependencies: anew with each toast
  return useMemo(() => (isCovered ? 'title' : besideTouch(wanted.place, height)), [isCovered, wanted, height, toast]);
}
