// The store of a phone whose mesh has two lamps in the hall, one in no group and a gateway, for tests of the home's pages.

import {afterEach, beforeEach, vi} from 'vitest';
import {bindActions} from '../../../cloud/actions';
import {type Asked, scriptServer} from '../../../cloud/scriptedServer';
import type {LightState} from '../../../common/lightState';
import type {MeshCommand} from '../../../common/meshModule';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {putInUse} from '../../../configs/inUse';
import {toasts} from '../../../platform/toasts';
import {configureStore} from '../../../store/configureStore';
import {sampleDriver, sampleGroup, sampleMesh, sampleNode} from '../../../store/device/sampleMesh';
import {createWishes} from './wishes';

/** What the user has read, both lines of each toast. */
export const shown: string[] = [];
let ends: (() => void)[] = [];
const {locale, domain, loginName, apiVersion} = config;

beforeEach(() => {
  vi.useFakeTimers();
  putInUse({locale: 'en-US', domain: 'https://server.example', loginName: 'ann', apiVersion: '2.1.0'});
  shown.length = 0;
  const overlay = (toast: {text1: string; text2?: string} | null) => {
    if (toast) shown.push([toast.text1, toast.text2].filter(Boolean).join(': '));
  };
  ends = [toasts.host({overlay})];
});
afterEach(() => {
  for (const end of ends) end();
  vi.useRealTimers();
  putInUse({locale, domain, loginName, apiVersion});
});

interface Furniture {
  /** the user works without a server */
  isLocal?: boolean;
  /** of the group "Hall" */
  hall?: Partial<MeshGroup>;
  /** of all lamps */
  lamps?: Partial<MeshNode>;
  connected?: boolean;
  /** Right after a start nobody has told yet who is online. */
  isJustStarted?: boolean;
  /** Without it requests wait until the test answers them. */
  reply?(asked: Asked): unknown;
}

export function startHome({isLocal = false, hall, lamps, connected = isLocal, isJustStarted, reply}: Furniture = {}) {
  const server = scriptServer(reply);
  ends.push(server.end);
  const mesh = sampleMesh(1, {
    createType: isLocal ? 'offlineCreated' : 'onlineCreated',
    b_screen_groups: [
      ...sampleMesh(1).b_screen_groups,
      sampleGroup('Hall', {...(!isLocal && {id: 7, totalCnt: 2}), onOff: 1, level: 80, ...hall}, 1, 2),
    ],
    b_virtual_screens: [1, 2, 3].map((address) => sampleNode(address, lamps)),
    gateways: isLocal ? [] : [sampleNode(9, {t: 64})],
  });
  const store = configureStore({setItem: async () => undefined} as never);
  const actions = bindActions(store.dispatch);
  const sent: MeshCommand[] = [];
  store.dispatch({
    type: 'GET_REDUCER_FROM_ASYNC_STORAGE',
    payload: {device: {ndata: [mesh], current: 0}, user: {secret: isLocal ? {localControl: true} : {token: 'T'}}},
  });
  const sendCommand = (command: MeshCommand) => void sent.push(command);
  // Lamps that obey at once, and need not be asked.
  actions.setMeshModule(sampleDriver({sendCommand, DELAY_MS_COMMAND: 240, hasOnlineStatusNotify: true}));
  actions.setMeshConnectStatus({connected});
  const online = [1, 2, 3].map((a) => ({macAddress: sampleNode(a).m, isOnline: a !== 3, isOn: a === 1}));
  if (!isJustStarted) actions.addMeshNodesOnline(online);

  const current = () => store.getState().device.ndata[0];
  return {
    store,
    context: {getState: store.getState, actions, wishes: createWishes<LightState>()},
    /** method, path and body of each request */
    requests: () => server.asked.map(({method, url, json}) => [`${method} ${url.split('/api/v1')[1]}`, json]),
    answer: async (place: number, body: unknown = {}, status?: number) => {
      await vi.advanceTimersByTimeAsync(0);
      server.asked[place].answer(body, status);
      await vi.advanceTimersByTimeAsync(0);
    },
    /** addresses in the mesh that were told something, each once */
    told: () => [...new Set(sent.map(({meshAddress}) => meshAddress))],
    lamp: (address: number) => current().b_virtual_screens.find(({a}) => a === address) as MeshNode,
    hall: () => current().b_screen_groups[1],
    isOn: (address: number) =>
      store.getState().device.meshOnline.find(({macAddress}) => macAddress === sampleNode(address).m)?.isOn,
    pass: (ms: number) => vi.advanceTimersByTimeAsync(ms),
  };
}
