// Whoever has recorded an order may send it again. Those that change a gateway for good are obeyed once.

import type {PeersContext} from './context';

const MOST_KEPT = 200;

/** Two 32-bit numbers of a text, well mixed: enough to tell one order from the others. */
export function fingerprint(text: string): string {
  let [one, other] = [0xdeadbeef, 0x41c6ce57];
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i);
    one = Math.imul(one ^ code, 2654435761);
    other = Math.imul(other ^ code, 1597334677);
  }
  return `${(one >>> 0).toString(36)}.${(other >>> 0).toString(36)}.${text.length}`;
}

export const createRepeats = ({view, actions}: Pick<PeersContext, 'view' | 'actions'>) => ({
  isObeyed: (order: object): boolean => view().device.ordersObeyed.includes(fingerprint(JSON.stringify(order))),
  note(order: object): void {
    const others = view().device.ordersObeyed.slice(0, MOST_KEPT - 1);
    actions.saveMisc({ordersObeyed: [fingerprint(JSON.stringify(order)), ...others]});
  },
});
