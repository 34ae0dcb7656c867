// Claims need the phone's radio for themselves. Whoever presses a lamp of the house meanwhile is served between them.

import {takeRadio} from '../../../mesh/holdRadio';
import {ordersOf} from '../../../mesh/orders';
import {sleepMs, sleepWhile} from '../../../utils/timing';
import type {ListContext} from '../list/context';

/** The lamps of the house have obeyed by then, or will not. */
const ORDERS_MS = 3000;
const ANSWER_MS = 700;
/** A lamp that joins a group, say, is told to its end by then: cut short, it would have to be told anew each time. */
const OTHERS_MS = 12_000;
const LOOK_MS = 100;

export type ClaimRadio = ReturnType<typeof createClaimRadio>;

export function createClaimRadio({view, actions}: ListContext) {
  const orders = () => {
    const {meshModule} = view().device;
    return meshModule && ordersOf(meshModule);
  };
  let ends: ((() => void) | undefined)[] = [];
  const take = () => {
    ends = [orders()?.awaitTurn(), takeRadio({actions}).giveBack];
  };
  const giveBack = () => {
    for (const end of ends.splice(0).reverse()) end?.();
  };
  return {
    take,
    giveBack,
    /** Between two claims. */
    async serveHouse(): Promise<void> {
      const waiting = orders();
      if (!waiting?.isAwaited()) return;
      giveBack();
      // A page that claims has the radio as well.
      if (!view().device.meshConfiging && (await waiting.untilLinked())) {
        // A question is asked once the link is there, and answered soon.
        await sleepMs(ANSWER_MS);
        await sleepWhile(waiting.isAwaited, ORDERS_MS, LOOK_MS);
        await sleepWhile(() => view().device.meshConfiging, OTHERS_MS, LOOK_MS);
      }
      take();
    },
  };
}
