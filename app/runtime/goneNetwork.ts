import type {NetworkContext} from '../cloud/networks/context';
import {closeGone} from '../cloud/networks/openMesh';
import {freeNetwork} from '../mesh/holdRadio';
import {eventEmitter} from '../utils/eventEmitter';

/** Whoever claims into a network that another phone has deleted is told, and another network opens. Returns how to end it. */
export function followGoneNetwork(context: NetworkContext): () => void {
  let isLooking = false;
  async function look(): Promise<void> {
    if (isLooking) return;
    isLooking = true;
    // What has joined is let go first, and can be claimed again.
    await freeNetwork(context.actions);
    await closeGone(context);
    isLooking = false;
  }
  eventEmitter.on('NetworkMissed', look);
  return () => eventEmitter.off('NetworkMissed', look);
}
