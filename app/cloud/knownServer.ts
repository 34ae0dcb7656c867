// A server in the house has no certificate: in another network its address may be somebody else's. What tells it is that it
// names a network that the phone has from there. A stranger gets nothing, and what he says counts for nothing, until the
// user has said that it is the right one.

import type {CloudNetwork} from '../common/cloudRecords';
import {keysFromServer} from '../common/networksOfServer';
import {config} from '../configs/config';
import {t} from '../configs/t';
import {alerts} from '../platform/alerts';
import {network} from '../platform/network';
import {asRecord, asRecords} from '../store/device/input';
import {keyOfRow} from '../store/device/networkMesh';
import {ServerFailure} from '../store/serverFailure';
import {session} from './session';

export interface NetworkListAnswer {
  data?: {rows?: CloudNetwork[]};
}

const {networkListRequest} = config.api;

interface Verdict {
  isNow(): boolean;
  isKnown: Promise<boolean>;
}
let verdict: Verdict | undefined;
let isFollowing = false;

const networksFromHere = () =>
  config.domain.startsWith('https:') || !config.token ? [] : keysFromServer(config.domain, config.loginName);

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

const judge = (isKnown: Promise<boolean>): Verdict => ({isNow: session(), isKnown});

async function obey({isNow, isKnown}: Verdict): Promise<void> {
  if (!(await isKnown) || !isNow()) throw new ServerFailure({cause: 'This is another server.'});
}

/** The list, if it comes from the server that it should. */
export async function fromKnownServer(list: NetworkListAnswer): Promise<NetworkListAnswer> {
  const keys = networksFromHere();
  if (!keys.length) return list;
  // In another network there is another server.
  if (!isFollowing) {
    isFollowing = true;
    network.onChange(() => {
      verdict = undefined;
    });
  }
  const rows = asRecords<CloudNetwork>(asRecord<{rows: unknown}>(list?.data).rows) as CloudNetwork[];
  // One that was known a moment ago may have lost its last network.
  if (rows.some((row) => keys.includes(keyOfRow(row)))) verdict = judge(Promise.resolve(true));
  else if (!verdict?.isNow()) verdict = judge(askUser());
  await obey(verdict);
  return list;
}

/** Who logs in or out, or asks for the list, has to speak with a server that nobody knows yet. */
const isOpenToAll = (method: string, path: string) =>
  path === networkListRequest.path ||
  /^\/log(in|out)/.test(path) ||
  (method === 'GET' && /^\/(user|sysCfg|version)/.test(path));

export const needsKnownServer = (method: string, path: string): boolean =>
  networksFromHere().length > 0 && !isOpenToAll(method, path);

let reading: {isNow(): boolean; done: Promise<unknown>} | undefined;

/** Rejects when the server is another one, or silent. */
export async function untilKnown(readList: () => Promise<NetworkListAnswer>): Promise<void> {
  if (!networksFromHere().length) return;
  if (verdict?.isNow()) return obey(verdict);
  if (!reading?.isNow()) {
    const own = {isNow: session(), done: readList().then(fromKnownServer)};
    reading = own;
    const end = () => {
      if (reading === own) reading = undefined;
    };
    own.done.then(end, end);
  }
  await reading.done;
}
