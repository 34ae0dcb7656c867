import {config} from '../configs/config';
import {type HostMap, putInUse} from '../configs/inUse';
import {defaultServerAddresses} from '../configs/settings';
import type {ActionType} from './actionTypes';
import type {After} from './after';
import {asText} from './device/input';
import {type Case, type Cases, sliceOfResults, soundFields} from './slice';

/** A device whose firmware is being replaced, and by which versions of its images. */
export interface UnfinishedUpdate {
  mac: string;
  versions: Record<string, string>;
}

/** Settings that stay on the phone, whoever is logged in. */
export interface LocalPersistenceState {
  /** developer switch: what devices print is logged, and addresses of nodes are shown */
  debugFwPrint: boolean;
  /** dims over Bluetooth even where the cloud could */
  forceBtDimming: boolean;
  /** login name last used */
  userPhone: string;
  city: string;
  searchHistorys: string[];
  serverAddrChangeable: boolean;
  /** a server address and the list of the one address that replaces it */
  dns: HostMap;
  serverAddr: string;
  /** offered for choice */
  serverAddresses: string[];
  locale: string;
  appOnceEditScene: boolean;
  /** of the run under way, or of one that was broken off */
  unfinishedUpdates: UnfinishedUpdate[];
}

const defaults = (): LocalPersistenceState => ({
  debugFwPrint: false,
  forceBtDimming: false,
  userPhone: '',
  city: '',
  searchHistorys: [],
  serverAddrChangeable: false,
  dns: config.dns,
  serverAddr: config.domain,
  serverAddresses: defaultServerAddresses,
  locale: config.locale,
  appOnceEditScene: false,
  unfinishedUpdates: [],
});

type Change<T extends ActionType> = Case<LocalPersistenceState, T>;

const take =
  <F extends keyof LocalPersistenceState>(field: F) =>
  (state: LocalPersistenceState, {payload}: {payload: LocalPersistenceState[F] | undefined}): LocalPersistenceState =>
    payload === undefined ? state : {...state, [field]: payload};

const readBack: Change<'GET_REDUCER_FROM_ASYNC_STORAGE'> = (state, {payload, after}) => {
  const stored = payload?.localPersistence;
  if (!stored) return state;
  const byDefault = defaults();
  const next = {...byDefault, ...soundFields(stored, byDefault), city: state.city};
  next.serverAddr ||= byDefault.serverAddr;
  next.locale ||= byDefault.locale;
  after(() => {
    const {dns, serverAddr: domain, userPhone: loginName, locale} = next;
    // The stored login is one with the stored server, so its token goes on with it.
    putInUse({dns, domain, token: config.token, loginName, locale});
  });
  return next;
};

function withDns(state: LocalPersistenceState, dns: HostMap, after: After): LocalPersistenceState {
  after(() => putInUse({dns}));
  return {...state, dns};
}

const cases: Cases<LocalPersistenceState> = {
  SAVE_DEBUG_FW_PRINT: take('debugFwPrint'),
  SAVE_FORCE_BT_DIMMING: take('forceBtDimming'),
  SAVE_UNFINISHED_UPDATES: take('unfinishedUpdates'),
  SAVE_USER_PHONE: (state, {payload, after}) => {
    const userPhone = asText(payload);
    after(() => putInUse({loginName: userPhone}));
    return {...state, userPhone};
  },
  SAVE_CITY: take('city'),
  SAVE_SEARCHER_HISTORYS: take('searchHistorys'),
  SAVE_SERVER_ADDRESS_CHANGEABLE: take('serverAddrChangeable'),
  SAVE_APP_ONCE_VALUES: (state, {data}) => ({
    ...state,
    ...soundFields({appOnceEditScene: data.appOnceEditScene}, state),
  }),
  SAVE_SERVER_ADDRESS: (state, {payload}) => {
    const serverAddr = asText(payload);
    const {serverAddresses} = state;
    return {
      ...state,
      serverAddr,
      serverAddresses: serverAddresses.includes(serverAddr) ? serverAddresses : [serverAddr, ...serverAddresses],
    };
  },
  SAVE_DNS: (state, {data, after}) => {
    const {domain, ip} = data;
    if (!domain || !ip) return state;
    return withDns(state, {...state.dns, [domain]: [ip]}, after);
  },
  SAVE_LOCALE: (state, {data, after}) => {
    const locale = asText(data) || state.locale;
    after(() => putInUse({locale}));
    return {...state, locale};
  },
  LOGOUT: (state, {after}) => withDns({...state, unfinishedUpdates: []}, {}, after),
  GET_REDUCER_FROM_ASYNC_STORAGE: readBack,
};

export const localPersistenceReducer = sliceOfResults(defaults, cases);
