// A device is taken into the network, with as many tries as it needs.

import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {sleepMs} from '../../utils/timing';
import {NeedsRestart, TakesNoConnection} from '../driverFailure';
import {checkAddresses} from './addresses';
import {LinkEnded} from './bearer';
import type {ClaimNote} from './claimNotes';
import {join} from './joining';
import {BETWEEN_TRIES_MS, type LinkParts} from './memberLinks';
import type {Session} from './session';
import type {Limit} from './turns';

const log = LOG.extend('MESH');

const TRIES = 5;
/** No further try begins after this with a device that has taken no connection yet. */
const CONNECTED_MS = 12_000;
/** Whoever offers itself is heard by then. */
export const HEARD_MS = 3000;

interface Parts extends Pick<LinkParts, 'proxy' | 'scan'> {
  /** It is connected. */
  begun(): void;
  /** Its key is noted before it can have joined. */
  noteDown(note: ClaimNote): Promise<void>;
}

/** `isSilent`: its last word was not heard. */
export async function takeIn(
  session: Session,
  {mac, address}: {mac: string; address: number},
  {proxy, scan, begun, noteDown}: Parts,
  limit: Limit,
): Promise<{note: ClaimNote; isSilent: boolean}> {
  const since = uptime();
  let isReached = false;
  let wasSilent = false;
  const steps = {
    begun() {
      isReached = true;
      begun();
    },
    check: (elementCnt: number) => checkAddresses(session, address, elementCnt),
    noteDown,
  };
  for (let attempt = 1; ; attempt++) {
    try {
      const {note, failure} = await join(session, {id: scan.idOf(mac), mac, address, isPatient: wasSilent}, steps);
      // The last answer may be lost, while the device has joined: its next advertisement tells. The note stays in any
      // case, until the device agrees on another key.
      if (failure && limit.has() && (await scan.isNew(mac))) throw failure;
      return {note, isSilent: !!failure};
    } catch (error) {
      const isSilence = error instanceof NeedsRestart;
      // A lost packet makes it fall silent once.
      const isWorthATry = error instanceof LinkEnded || (isSilence && !wasSilent);
      if (!isWorthATry || !limit.has(BETWEEN_TRIES_MS)) throw error;
      wasSilent ||= isSilence;
      if (!isReached && (attempt === TRIES || uptime() - since > CONNECTED_MS)) throw new TakesNoConnection();
      if (attempt === TRIES) throw error;
      log.warn('A device did not join, once more:', error.message);
      // Not every phone makes a link beside another one.
      await proxy.drop();
      await sleepMs(BETWEEN_TRIES_MS);
      await scan.expect(mac, HEARD_MS);
    }
  }
}
