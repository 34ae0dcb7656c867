/*
 * Hands alerts to the drawer that the page has registered; those that come before there is one
 * wait, and are handed over in their order.
 */
import {door} from '../backing';
import type {ShownAlert} from './types';

let draw: ((alert: ShownAlert) => void) | undefined;
let waiting: ShownAlert[] = [];

export const alerts = door('alerts', {
  alert(title, message, buttons, options) {
    const alert = {title, message, buttons, cancelable: options?.cancelable};
    if (draw) draw(alert);
    else waiting.push(alert);
  },
  host(drawer) {
    draw = drawer;
    for (const alert of waiting) drawer(alert);
    waiting = [];
    return () => {
      // A newer drawer may have taken over by now, and must outlive the end of this one.
      if (draw === drawer) draw = undefined;
    };
  },
});
