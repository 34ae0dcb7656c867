import type {View} from 'react-native';
import {helpKeyboard} from './browserKeyboard';
import type {Assistance} from './types';

/** Until the page before has faded away and lets go of the keyboard, ms. */
const FADED = 400;

/** Where the keyboard was on each page. */
const places = new WeakMap<Element, Element>();
let openPage: Element | null = null;

const elementOf = (page: View | null) => page as unknown as HTMLElement | null;

/** Whoever is in the middle of something else, as on the tab that has opened the page, stays there. */
const isLost = ({activeElement: active, body}: Document) =>
  !active || active === body || (!active.closest('[role=tablist]') && !!active.closest('[aria-hidden=true]'));

/** Whoever types a password goes nowhere by keyboard, and looks for no mark of where it is. */
let isWalking = false;
document.addEventListener('keydown', ({key}) => (isWalking ||= key === 'Tab'), true);
document.addEventListener('pointerdown', () => (isWalking = false), true);

/** A name that is there for screen readers alone comes out while the keyboard is on it. */
function reveal(name: HTMLElement): void {
  if (!isWalking || name.offsetWidth > 1 || !name.matches('[role=heading]:focus-visible')) return;
  const {cssText} = name.style;
  Object.assign(name.style, {width: 'auto', height: 'auto', opacity: '1', left: '20px', top: '8px'});
  name.addEventListener('blur', () => Object.assign(name.style, {cssText}), {once: true});
}

function takeFocus(page: HTMLElement): void {
  if (openPage !== page || !isLost(page.ownerDocument)) return;
  const before = places.get(page);
  const heading = page.querySelector<HTMLElement>('[role=heading], h1');
  const target = (before?.isConnected ? (before as HTMLElement) : heading) ?? page;
  if (target !== before) {
    target.tabIndex = -1;
    target.style.outline = isWalking ? '' : 'none';
  }
  target.focus({preventScroll: true});
}

document.addEventListener('focusin', ({target}) => {
  const element = target as HTMLElement;
  if (element !== openPage && openPage?.contains(element)) places.set(openPage, element);
  reveal(element);
});
helpKeyboard({
  holds: (element) => !!openPage?.contains(element),
  begin: () => openPage && takeFocus(openPage as HTMLElement),
});

export const assistance: Assistance = {
  beginsAtHeading: true,
  setLanguage(locale) {
    document.documentElement.lang = locale;
  },
  opened(view, title) {
    const page = elementOf(view);
    if (title) document.title = title;
    if (!page || page === openPage) return;
    openPage = page;
    // Nobody has asked for the page that the app begins with.
    if (!navigator.userActivation?.hasBeenActive) return;
    requestAnimationFrame(() => takeFocus(page));
    setTimeout(takeFocus, FADED, page);
  },
};
