import {asRecord} from './device/input';
import {type Case, pagedCases, pendingCases, slice} from './slice';

const defaults = () => ({
  /** a scan for claimed or for unclaimed nodes is running */
  meshClaimRefreshed: false,
  meshUnclaimRefreshed: false,
  refreshCompleted: true,
  pullRefreshPending: false,
  reachedEndPending: false,
  perpage: 20,
  /** the next one to ask for */
  page: 1,
  /** counts completed refreshes since the login */
  flag: 0,
  registerDevPending: false,
  unregisterDevPending: false,
  configDevPending: false,
  loadPending: false,
  /** numbers on the server of the networks that are being read, once for each request */
  beingRead: [] as number[],
  /** numbers of the networks that the server has told of since the login */
  told: [] as number[],
});

type DeviceUIState = ReturnType<typeof defaults>;

const scan = (meshClaimRefreshed: boolean, meshUnclaimRefreshed: boolean) => (state: DeviceUIState) => ({
  ...state,
  meshClaimRefreshed,
  meshUnclaimRefreshed,
  refreshCompleted: !meshClaimRefreshed && !meshUnclaimRefreshed,
});

const readNetwork: Case<DeviceUIState, 'GET_DEVICES_CONFIG'> = (state, {data, payload, phase}) => {
  const {meshCloudId: id} = asRecord(data);
  if (!id) return state;
  if (phase === 'start') return {...state, beingRead: [...state.beingRead, id]};
  const place = state.beingRead.indexOf(id);
  const isTold = phase === 'result' && asRecord(asRecord(payload?.data).network).id === id;
  return {
    ...state,
    beingRead: state.beingRead.filter((_, i) => i !== place),
    told: [...state.told.filter((each) => each !== id), ...(isTold ? [id] : [])],
  };
};

/** Of a network that it has just made there is nothing more to know. */
const madeNetwork: Case<DeviceUIState, 'SAVE_MESH_CONFIG'> = (state, {data}) => {
  const {cloudId, needPushNewMesh} = asRecord(data);
  if (!cloudId || !needPushNewMesh || state.told.includes(cloudId)) return state;
  return {...state, told: [...state.told, cloudId]};
};

/** Requests of the login before end by themselves. */
const anotherLogin = (state: DeviceUIState): DeviceUIState => ({...state, flag: 0, told: []});

export const deviceUIReducer = slice<DeviceUIState>(defaults, {
  ...pendingCases<DeviceUIState>({
    REGISTER_DEV: 'registerDevPending',
    UNREGISTER_DEV: 'unregisterDevPending',
    CONFIG_DEV: 'configDevPending',
    GET_DEVICE_BY_ID: 'loadPending',
  }),
  ...pagedCases<DeviceUIState>('UPDATE_DEVICES', 'GET_DEVICES'),
  SET_MESH_CONFIG_STATUS: scan(false, false),
  REFRESH_MESH_NODES_UNCLAIMED: scan(false, true),
  REFRESH_MESH_NODES_CLAIMED: scan(true, false),
  SET_REFRESH_COMPLETED: (state) => ({...state, refreshCompleted: true}),
  GET_DEVICES_CONFIG: readNetwork,
  SAVE_MESH_CONFIG: madeNetwork,
  SAVE_LOGIN: anotherLogin,
  LOGOUT: ({beingRead}) => ({...defaults(), beingRead}),
});
