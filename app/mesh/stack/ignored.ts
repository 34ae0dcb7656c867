// Why a node that has told its beacon ignores the phone, and what helps. It may be slow. It may have heard higher numbers from
// the phone's address, as after a reinstallation, or from another phone. Or it remembers as many senders as it can.

import {ownAddressAmong} from '../../common/ownAddress';
import {LOG} from '../../utils/log';
import type {Session} from './session';

const log = LOG.extend('MESH');

/** All that is tried fits into the time that an opening has. */
const PATIENT_TRIES = 4;
const SURE_TRIES = 2;
/** A node answers at once; a number that it has ignored for so long it will never take. */
const IGNORED_MS = 400;
/**
 * How far above the phone's own numbers those may be that a node has heard. Small steps first: what a bad link has lost looks
 * the same, and whatever is jumped over is lost for good. Where others have gone further, another address costs less.
 */
const AHEAD = [12, 14, 16, 18].map((bits) => 2 ** bits);

interface Sender {
  number?: ReturnType<Session['numbers']['next']>;
  address?: number;
  waitMs?: number;
}

/** So many are enough to say that none in reach takes the phone in. */
const MANY = 3;

/** Says the same once more, perhaps as another sender, and gives what the node answers. */
type Ask<T> = (sender?: Sender) => Promise<T | undefined>;

/** Only this node hears what is tried here, so nothing is spent when it helps nothing. */
async function tryAll<T>(session: Session, ask: Ask<T>): Promise<T | undefined> {
  const {numbers, events, after, devices, needMesh} = session;
  async function askAgain(times: number): Promise<T | undefined> {
    let answer: T | undefined;
    for (let tries = 0; tries < times && !answer; tries++) answer = await ask();
    return answer;
  }
  const late = numbers.isNew() ? undefined : await askAgain(PATIENT_TRIES);
  if (late) return late;
  // Others have heard it, so this one is slow or remembers no further sender.
  if (numbers.isProven()) return undefined;

  for (const by of AHEAD) {
    const number = numbers.ahead(by);
    if (!number) break;
    // Out of reach a node is silent as well, long before its link ends. Only an answer shows that it has heard the number.
    const answer = await ask({number, waitMs: IGNORED_MS});
    if (!answer) continue;
    log.warn(`The node had heard higher numbers; the phone goes on ${by} above its own.`);
    numbers.goOnAbove(number.seq);
    return answer;
  }

  const nodes = [...devices.values()].map(({meshAddress: a, elementCnt: e}) => ({a, e}));
  const freeAddress = ownAddressAmong({nodes}, needMesh().address);
  if (!(await ask({address: freeAddress}))) return undefined;
  // It may have been slow until now, or the air bad.
  const answer = await askAgain(SURE_TRIES);
  if (answer) return answer;
  after(0, () => events.emit('deviceStatusErrorAndroidN', {freeAddress}));
  throw new Error('The node has heard far higher numbers from the address of this phone, and takes in another one.');
}

/** Gives the answer of the node `id` when it hears the phone in the end. */
export async function findHearing<T>(session: Session, id: string, ask: Ask<T>): Promise<T> {
  const {numbers, ignoredBy, events, after, isLinked} = session;
  if (!isLinked()) {
    const isAgain = ignoredBy.has(id);
    // Another node is there sooner than a slow one. After many the phone doubts what it knew.
    const isTurn = isAgain || [numbers.isNew() ? 0 : 1, MANY].includes(ignoredBy.size);
    ignoredBy.add(id);
    const answer = isTurn && (await tryAll(session, ask));
    if (answer) return answer;
    if (isAgain || ignoredBy.size >= MANY) {
      numbers.doubt();
      after(0, () => events.emit('deviceStatusErrorAndroidN', {isFull: true}));
    }
  }
  throw new Error('The node tells its beacon, but ignores this phone.');
}
