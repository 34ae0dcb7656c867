// The server learns what it has missed under a login as soon as it answers again, whatever the user does meanwhile. What was
// made without a login goes up with the next one, when the home is read.

import {isNetworkHeld} from '../mesh/holdRadio';
import {isUnanswered} from '../store/serverFailure';
import {tellServer} from './claims/owed';
import {type Context, log} from './context';

const AGAIN_MS = 10_000;
/** Whoever has refused does not think better of it soon. */
const REFUSED_MS = 600_000;

export function createDebts(context: Context) {
  const {view, actions, timers, isResting} = context;

  /** Whoever joins or leaves just now tells the server himself. */
  const isBusy = () => {
    const {device} = view();
    return !device.gotDataFromServer || device.meshConfiging || isNetworkHeld(actions) || isResting();
  };

  let isPaying = false;
  async function pay(): Promise<void> {
    if (isPaying) return;
    isPaying = true;
    let next = AGAIN_MS;
    if (!isBusy())
      await tellServer(context).catch((failure) => {
        log.warn('The server has yet to learn who has joined or left:', failure);
        if (!isUnanswered(failure)) next = REFUSED_MS;
      });
    isPaying = false;
    timers.set('debts', next, pay);
  }

  return {pay};
}
