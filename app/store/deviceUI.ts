import {pagedCases, pendingCases, slice} from './slice';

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
  /** counts completed refreshes */
  flag: 0,
  registerDevPending: false,
  unregisterDevPending: false,
  configDevPending: false,
  loadPending: false,
});

type DeviceUIState = ReturnType<typeof defaults>;

const scan = (meshClaimRefreshed: boolean, meshUnclaimRefreshed: boolean) => (state: DeviceUIState) => ({
  ...state,
  meshClaimRefreshed,
  meshUnclaimRefreshed,
  refreshCompleted: !meshClaimRefreshed && !meshUnclaimRefreshed,
});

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
  LOGOUT: defaults,
});
