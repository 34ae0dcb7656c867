import {settings} from '../configs/settings';
import type {PeerThread} from '../platform/peerNode/types';
import {asRecord, asRecords, asText} from './device/input';
import {sliceOfResults} from './slice';

export interface Relay {
  peer: string;
  connectFailCount?: number;
}

/** App version of one gateway, and how far its upgrade has come. */
export interface PeerAppOta {
  shortPeer: string;
  version?: string;
  newVersion?: string;
  progress?: number;
  status?: unknown;
}

/** The peer-to-peer backend. */
interface TextileState {
  initialized: boolean;
  peerConnecting?: unknown;
  ipfsPeer: string;
  threads: PeerThread[];
  /** of the open thread */
  messages: object[];
  /** newest first */
  files: object[];
  /** the thread that these files are from; nothing for those of all threads */
  filesThread?: string;
  appOta: PeerAppOta[];
  relaysDefault: Relay[];
  /** learned at run time */
  relaysAuto: Relay[];
}

const defaults = (): TextileState => ({
  initialized: true,
  ipfsPeer: '',
  threads: [],
  messages: [],
  files: [],
  appOta: [],
  relaysDefault: settings.relayPeers.map((peer) => ({peer})),
  relaysAuto: settings.autoRelayPeer ? [{peer: settings.autoRelayPeer, connectFailCount: 0}] : [],
});

/** The same order on all devices, also where two have made a thread at the same moment. */
function byKey(a: PeerThread, b: PeerThread): number {
  const [first, second] = [a, b].map(({key, id}) => [asText(key), asText(id)]);
  const place = first[0] === second[0] ? 1 : 0;
  return first[place] < second[place] ? -1 : first[place] > second[place] ? 1 : 0;
}

export const textileReducer = sliceOfResults<TextileState>(defaults, {
  GET_REDUCER_FROM_ASYNC_STORAGE: (state, {payload}) => {
    const {relaysAuto} = asRecord<TextileState>(payload?.textile);
    return {...state, relaysAuto: Array.isArray(relaysAuto) ? relaysAuto : defaults().relaysAuto};
  },
  SET_TEXTILE_INIT_STATUS: (state, {data}) => ({...state, initialized: data}),
  TEXTILE_IPFS_PEER: (state, {payload}) => ({...state, ipfsPeer: asText(payload)}),
  SET_RELAYS_AUTO: (state, {data}) => ({...state, relaysAuto: asRecords(data) as Relay[]}),
  SET_IPFS_PEER_CONNECTING: (state, {data}) => ({...state, peerConnecting: data}),
  TEXTILE_THREADS_LIST: (state, {payload}) => ({
    ...state,
    threads: (asRecords(payload?.items) as PeerThread[]).sort(byKey),
  }),
  TEXTILE_MESSAGES_LIST: (state, {payload}) => ({...state, messages: asRecords(payload?.items)}),
  TEXTILE_FILE_UPDATE: (state, {payload}) => {
    // It may be of any thread.
    if (state.filesThread !== undefined) return state;
    const updated = asRecords(payload);
    return {...state, files: state.files.length ? [...updated.slice(0, 1), ...state.files.slice(1)] : updated};
  },
  TEXTILE_FILES_LIST: (state, {payload, data}) => ({
    ...state,
    files: asRecords(payload),
    filesThread: data.thread,
  }),
  ADD_IPFS_NODES_APP_OTA: (state, {data: news}) => {
    const before = state.appOta.find(({shortPeer}) => shortPeer === news.shortPeer);
    if (!before) return {...state, appOta: [...state.appOta, news]};
    return {...state, appOta: state.appOta.map((entry) => (entry === before ? {...before, ...news} : entry))};
  },
  LOGOUT: defaults,
});
