// A server in the house has no certificate: in another network its address may be somebody else's. What tells it is that it
// names a network that the phone has from there. A stranger gets nothing, and what he says counts for nothing, until the
// user has said that it is the right one.

import type {CloudNetwork} from '../common/cloudRecords';
import {isFormer, keysFromServer} from '../common/networksOfServer';
import {config} from '../configs/config';
import {t} from '../configs/t';
import {alerts} from '../platform/alerts';
import {network} from '../platform/network';
import {asRecord, asRecords} from '../store/device/input';
import {isUsable, keyOfRow} from '../store/device/networkMesh';
import {digestOfKey} from '../store/device/networkName';
import {ServerFailure} from '../store/serverFailure';
import {eventEmitter} from '../utils/eventEmitter';
import {session} from './session';

export interface NetworkListAnswer {
  data?: {rows?: CloudNetwork[]};
}
type ReadList = () => Promise<NetworkListAnswer>;

const {networkListRequest} = config.api;

let losses = 0;
let isFollowing = false;

function countLosses(): void {
  if (isFollowing) return;
  isFollowing = true;
  network.onChange(({type}) => {
    if (type === 'none') losses++;
  });
}

/**
 * Phones do not tell which network they are in, and report each change of its strength. One that has changed over without a
 * loss has another address there.
 */
async function placeNow(): Promise<string> {
  countLosses();
  const [state, wifi] = await Promise.all([network.state(), network.wifi()].map((told) => told.catch(() => undefined)));
  return JSON.stringify([state, wifi, losses]);
}

/** What is known of the server at a place; nothing while the user is being asked. */
interface Verdict {
  isNow(): boolean;
  place: string;
  isKnown?: boolean;
  answer?: Promise<void>;
}
let verdict: Verdict | undefined;

const networksFromHere = () =>
  config.domain.startsWith('https:') || !config.token ? [] : keysFromServer(config.domain, config.loginName);

const failure = (cause: string) => new ServerFailure({cause});

/** Rejects where there is no list: one that is out of order says nothing of whose server it is. */
function keysIn(list: NetworkListAnswer): string[] {
  const {rows} = asRecord<{rows: unknown}>(list?.data);
  if (!Array.isArray(rows)) throw failure('There is no list of networks.');
  return (asRecords(rows) as CloudNetwork[]).filter(isUsable).map(keyOfRow);
}

/** What the phone is about to send concerns one of these. */
const isFromHere = (key: string) => networksFromHere().includes(key);
/** Whoever works in several houses finds servers with the same address there. */
const isKnownKey = (key: string) => isFromHere(key) || isFormer(key, digestOfKey(key), config.domain);

function askUser(): Promise<boolean> {
  return new Promise((resolve) =>
    alerts.alert(
      t('IsThisYourServer'),
      `${config.domain}\n\n${t('ServerNamesNoneOfYourNetworks')}`,
      [
        {text: t('No'), style: 'cancel', onPress: () => resolve(false)},
        {text: t('Yes'), onPress: () => resolve(true)},
      ],
      {cancelable: false},
    ),
  );
}

function ask(isNow: Verdict['isNow'], place: string): Verdict {
  const asked: Verdict = {isNow, place};
  asked.answer = askUser().then((isKnown) => {
    asked.isKnown = isKnown;
  });
  return asked;
}

const stranger = () => failure('This is another server.');

/** The list, if it comes from a server that the phone or its user knows. */
export async function listOfKnownServer(read: ReadList): Promise<NetworkListAnswer> {
  const isNow = session();
  for (;;) {
    if (!networksFromHere().length) return read();
    const place = await placeNow();
    const list = await read();
    if (keysIn(list).some(isKnownKey)) {
      verdict = {isNow, place, isKnown: true};
      return list;
    }
    // One that was known a moment ago may have lost its last network.
    if (!verdict?.isNow() || verdict.place !== place) verdict = ask(isNow, place);
    const own = verdict;
    await own.answer;
    // He may have come into another network before he has seen the question.
    if (isNow() && place !== (await placeNow())) continue;
    if (own.isKnown && isNow()) return list;
    throw stranger();
  }
}

/** Who logs in or out, or asks for the list, has to speak with a server that nobody knows yet. */
const isOpenToAll = (method: string, path: string) =>
  path === networkListRequest.path ||
  /^\/log(in|out)/.test(path) ||
  (method === 'GET' && /^\/(user|sysCfg|version)/.test(path));

export const needsKnownServer = (method: string, path: string): boolean =>
  networksFromHere().length > 0 && !isOpenToAll(method, path);

let reading: {isNow(): boolean; place: string; list: Promise<NetworkListAnswer>} | undefined;

/** Rejects when the server is another one, or silent. */
export async function untilKnown(read: ReadList): Promise<void> {
  if (!networksFromHere().length) return;
  const place = await placeNow();
  const isHere = <T extends Pick<Verdict, 'isNow' | 'place'>>(one: T | undefined): one is T =>
    !!one?.isNow() && one.place === place;
  if (!isHere(verdict)) {
    if (!isHere(reading)) {
      const own = {isNow: session(), place, list: read()};
      reading = own;
      const end = () => {
        if (reading === own) reading = undefined;
      };
      own.list.then(end, end);
    }
    const {isNow, list} = reading;
    if (keysIn(await list).some(isFromHere)) verdict = {isNow, place, isKnown: true};
    // What was to be sent is about other networks than the server has. Whoever reads them asks the user.
    else eventEmitter.emit('ReportsMissed', {toleratedMs: 0});
  }
  if (!isHere(verdict) || !verdict.isKnown) throw stranger();
}
