// A phone's keyboard: it lies over the lower part of the window, which stays as high as it was. `keyboard=280` in the page
// address gives it that height, as far as the phone leaves it: on its side it has a lower one.

import type {SoftKeyboard} from '../app/platform/softKeyboard/types';

const isTypedInto = (element: Element | null): element is HTMLElement =>
  element instanceof HTMLTextAreaElement || (element instanceof HTMLInputElement && !element.readOnly);

function reveal(field: HTMLElement, list: Element): void {
  const {top} = list.getBoundingClientRect();
  list.scrollTop += Math.max(0, field.getBoundingClientRect().bottom - top - list.clientHeight);
}

/**
 * Lists of a phone scroll to the field that gets the keyboard, and once more when they get lower, if it could be seen
 * before.
 */
function createScrolling(): (field: HTMLElement) => void {
  const heights = new Map<Element, number>();
  let field: HTMLElement | undefined;
  const sizes = new ResizeObserver((entries) => {
    for (const {target: list} of entries) {
      const before = heights.get(list) ?? 0;
      heights.set(list, list.clientHeight);
      if (!field || list.clientHeight >= before) continue;
      if (field.getBoundingClientRect().top - list.getBoundingClientRect().top < before) reveal(field, list);
    }
  });
  return (next) => {
    field = next;
    sizes.disconnect();
    heights.clear();
    for (let list = next.parentElement; list; list = list.parentElement) {
      if (!/auto|scroll/.test(getComputedStyle(list).overflowY)) continue;
      reveal(next, list);
      heights.set(list, list.clientHeight);
      sizes.observe(list);
    }
  };
}

/** of the window */
const MOST = 0.55;

export function createSoftKeyboard(usual: number): SoftKeyboard {
  const keys = document.createElement('div');
  keys.id = 'softKeyboard';
  keys.ariaHidden = 'true';
  keys.style.cssText = `position:fixed;inset:auto 0 0;z-index:99999;background:#ccd;display:none`;
  document.body.append(keys);

  const listeners = new Set<(height: number) => void>();
  const scrollWith = createScrolling();
  let shown = 0;
  const look = () => {
    const {activeElement: field} = document;
    const isOpen = isTypedInto(field);
    if (isOpen) scrollWith(field);
    const next = isOpen ? Math.round(Math.min(usual, innerHeight * MOST)) : 0;
    if (next === shown) return;
    shown = next;
    keys.style.display = isOpen ? '' : 'none';
    keys.style.height = `${next}px`;
    for (const changed of listeners) changed(shown);
  };
  // On a phone, whoever presses a button or a key goes on typing.
  const stay = (event: Event) => shown && !isTypedInto(event.target as Element) && event.preventDefault();
  document.addEventListener('mousedown', stay, true);
  document.addEventListener('focusin', look);
  addEventListener('resize', look);
  // From one field to the next it stays.
  document.addEventListener('focusout', () => setTimeout(look));

  return {
    follow(changed) {
      listeners.add(changed);
      changed(shown);
      return () => listeners.delete(changed);
    },
  };
}
