// Why a node that has told its beacon ignores the phone, and what helps. The node may be slow. It may have heard higher numbers
// from the phone's address: from another phone, or from this one before the app was installed anew. Or the node remembers as
// many senders as it can.

import {ownAddressAmong} from '../../common/ownAddress';
import {LOG} from '../../utils/log';
import {meshOpcodes} from '../opcodes';
import {addressesByMac} from './addresses';
import type {Bearer} from './bearer';
import type {Session} from './session';

const log = LOG.extend('MESH');

/** All that is tried fits into the time that an opening has. */
const PATIENT_TRIES = 4;
/** A node answers at once; a number that it has ignored for so long it will never take. */
const IGNORED_MS = 400;
/**
 * How far above the phone's own numbers those may be that a node has heard. Small steps first: what a bad link has lost looks
 * the same, and whatever is jumped over is lost for good. Where others have gone further, another address costs less.
 */
const FURTHEST = 2 ** 18;
const AHEAD = [2 ** 12, 2 ** 14, 2 ** 16, FURTHEST];

interface Sender {
  number?: ReturnType<Session['numbers']['next']>;
  address?: number;
  waitMs?: number;
}

/** So many are enough to say that none in reach takes the phone in. */
const MANY = 3;
/** All answers are there soon then, however many lamps there are. */
const MOST_ASKED = 20;

/** Says the same once more, perhaps as another sender, and gives what the node answers. */
type Ask<T> = (sender?: Sender) => Promise<T | undefined>;

export function freeAddressIn({devices, needMesh}: Session): number {
  const nodes = [...devices.values()].map(({meshAddress: a, elementCnt: e}) => ({a, e}));
  return ownAddressAmong({nodes}, needMesh().address);
}

/** Only this node hears what is tried here, so nothing is spent when it helps nothing. */
async function tryAll<T>(session: Session, ask: Ask<T>): Promise<T | undefined> {
  const {numbers, events, after} = session;
  for (let tries = 0; tries < PATIENT_TRIES && !numbers.isNew(); tries++) {
    const answer = await ask();
    if (answer) return answer;
  }
  // Another node has taken the phone's numbers, so this node is slow, or remembers no further sender.
  if (numbers.isProven()) return undefined;

  async function askAhead(by: number): Promise<T | undefined> {
    const number = numbers.ahead(by);
    // Out of reach a node is silent as well, long before its link ends. Only an answer shows that it has heard the number.
    const answer = number && (await ask({number, waitMs: IGNORED_MS}));
    if (!answer) return undefined;
    log.warn(`The node had heard higher numbers; the phone goes on ${by} above its own.`);
    numbers.goOnAbove(number.seq);
    return answer;
  }
  for (const by of AHEAD) {
    const answer = await askAhead(by);
    if (answer) return answer;
  }

  const freeAddress = freeAddressIn(session);
  if (!(await ask({address: freeAddress}))) return undefined;
  // It may have been slow until now. Or it has heard one of the numbers tried above, and the air has lost its answer.
  const answer = (await ask()) ?? (await askAhead(FURTHEST)) ?? (await askAhead(FURTHEST));
  if (answer) return answer;
  after(0, () => events.emit('deviceStatusErrorAndroidN', {freeAddress}));
  throw new Error('The node has heard far higher numbers from the address of this phone, and takes in another one.');
}

/** A node passes on what the phone says also where it has no room for the phone itself. Whoever answers meanwhile has. */
export function askingOthers<T>(session: Session, {send}: Bearer, work: () => Promise<T>): Promise<T> {
  const {say, setLinkBeside, inReach, asked} = session;
  const end = setLinkBeside(
    (pdu) => send('network', pdu),
    () => true,
  );
  const working = work().finally(end);
  const addresses = addressesByMac(session);
  // A search hears only some of those in reach, and answers may be lost.
  const others = [...new Set([...inReach, ...addresses.keys()])].filter((mac) => !asked.has(mac));
  for (const mac of [...others, ...asked].slice(0, MOST_ASKED)) {
    asked.delete(mac);
    asked.add(mac);
    const address = addresses.get(mac);
    if (address) say(address, meshOpcodes.G_ONOFF_GET, []).catch(() => undefined);
  }
  return working;
}

/** Gives the answer of the node `id` when it hears the phone in the end. `isHeard`: others have answered through it. */
export async function findHearing<T>(session: Session, id: string, isHeard: boolean, ask: Ask<T>): Promise<T> {
  const {numbers, ignoredBy, hearers, events, after, isLinked} = session;
  if (!isLinked()) {
    // Then the answers were for another phone that speaks from the same address.
    const isMistaken = hearers.has(id.toUpperCase());
    if (isMistaken) {
      hearers.clear();
      numbers.doubt();
    } else if (isHeard) numbers.prove();
    const isAgain = ignoredBy.has(id);
    // To try another node is quicker than to wait for a slow one. After many silent nodes the phone doubts its own numbers.
    const isTurn = isAgain || isMistaken || (!isHeard && [numbers.isNew() ? 0 : 1, MANY].includes(ignoredBy.size));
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
