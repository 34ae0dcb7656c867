// What there is to say of a search for a device, from the moment when the page opens.

import {isLeaving, type RadioHold} from '../../mesh/holdRadio';

/** Whoever is near has been woken and heard by then. */
const NEAR_MS = 8000;
const LOOK_MS = 250;

/** waits: another device is leaving its network, and has the radio. late: the one that is looked for is not near. */
export type SearchStage = 'waits' | 'looks' | 'late';

/** Returns how to end it. */
export function followSearch(actions: RadioHold['actions'], tell: (stage: SearchStage) => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  function look(): void {
    const mustWait = isLeaving(actions);
    tell(mustWait ? 'waits' : 'looks');
    timer = mustWait ? setTimeout(look, LOOK_MS) : setTimeout(tell, NEAR_MS, 'late');
  }
  look();
  return () => clearTimeout(timer);
}
