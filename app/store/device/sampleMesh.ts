// Small records for tests and benchmarks.

import type {MeshModule} from '../../common/meshModule';
import {newAllGroup, newGroupState} from '../../common/newGroup';
import type {MeshConfig, MeshGroup, MeshNode} from '../../common/records';
import {string2HexString} from '../../utils/hex';
import type {Action} from '../action';
import type {ActionType} from '../actionTypes';
import {thorough} from '../testReducer';
import {deviceReducer} from './index';
import {initialDeviceState} from './initialState';
import type {DeviceState} from './state';

/**
 * The address fills the last two bytes: 300 is 0x012C and gives AA:BB:CC:00:01:2C. Addresses must
 * stay within 0xffff, as the high part is not masked.
 */
export const macOf = (address: number) =>
  `AA:BB:CC:00:${[address >> 8, address & 0xff].map((byte) => byte.toString(16).toUpperCase().padStart(2, '0')).join(':')}`;

/**
 * Values follow from the address, so that tests can foretell them: address 30 gives id 1030 and a
 * key that ends in 1e, filled up with ones to 32 digits. `more` comes last and wins.
 */
export const sampleNode = (a: number, more: Partial<MeshNode> = {}): MeshNode => ({
  id: 1000 + a,
  n: `Lamp ${a}`,
  m: macOf(a),
  sn: macOf(a).replaceAll(':', ''),
  a,
  s: 1,
  k: a.toString(16).padStart(32, '1'),
  e: 1,
  i: `${'00'.repeat(4)}${a.toString(16).padStart(32, '1')}0000`,
  t: 7,
  l: 80,
  c: 2,
  cl: [10, 20],
  cm: [100, 100],
  cs: 200,
  d: null,
  p: {},
  g: [],
  ...more,
});

/**
 * Equal to what a first member gets from `sampleDriver` in the first list of a group; `m` is the
 * place of the list, hence 0.
 */
export const partsOf = (...addresses: number[]) =>
  addresses.map((a) => ({a, o: 1 as const, h: 0, s: 100, b: 100, t: 100, m: 0}));

/**
 * Members come after `more`, so a caller who names some must pass at least `{}` before them. A
 * `b_program_lists` in `more` replaces the list made of them.
 */
export const sampleGroup = (name: string, more: Partial<MeshGroup> = {}, ...members: number[]): MeshGroup => ({
  name,
  location_image: 'room',
  group_address: 0xc001,
  ...newGroupState(),
  b_program_lists: [{name: 'Scene0', b_program_parts: partsOf(...members)}],
  ...more,
});

/**
 * Padded to 16 characters: 1 gives NETKEY1 and nine dashes.
 */
const keyOf = (id: number) => `NETKEY${id}`.padEnd(16, '-');

/** Its network key differs by number, and its serial is that key in hex. */
export const sampleMesh = (id: number, more: Partial<MeshConfig> = {}): MeshConfig => ({
  id,
  cloudId: id * 10,
  sn: string2HexString(keyOf(id)),
  appServerAddr: 'server.example',
  appLoginName: 'ann',
  meshAddressOfApp: 0x7f00,
  meshSnoOfApp: 10,
  ivIndex: 0,
  maxAllocedAddr: 20,
  c_client_attribute: {fpga_id: 'kq4m0070'},
  c_client_config: {
    name: `Mesh ${id}`,
    location_image: '',
    agent_mesh_name: 'factory',
    agent_mesh_pwd: '000',
    user_mesh_name: `APPKEY${id}`,
    user_mesh_pwd: keyOf(id),
  },
  b_screen_groups: [newAllGroup(0xffff)],
  b_virtual_screens: [],
  gateways: [],
  ...more,
});

/** The mesh that only this phone has. */
export const localMesh = (): MeshConfig => {
  // Taken out rather than set to undefined, so that the fields do not exist at all.
  const {sn: _, cloudId: __, appServerAddr: ___, appLoginName: ____, ...mesh} = sampleMesh(0);
  return mesh;
};

/** As much of a driver as the reducer looks at. */
export const sampleDriver = (more: Partial<MeshModule> = {}) =>
  ({
    defaultAllGroupAddress: 0xffff,
    GROUP_ADDRESS_MIN: 0xc000,
    GROUP_ADDRESS_MAX: 0xc0ff,
    MESH_ADDRESS_MIN: 1,
    HUE_MIN: 0,
    SATURATION_MAX: 100,
    BRIGHTNESS_MAX: 100,
    COLOR_TEMP_MAX: 100,
    otaFileVersionOffset: 4,
    otaFileVersionLength: 2,
    remote: [99],
    devices: [],
    netKey: '',
    appKey: '',
    provisionerSno: 0,
    // `freeze` knows the driver by this member, so the stub has to keep it.
    idleMode: () => {},
    replaceMeshSetting: () => {},
    // Tests find this text again as the version in `meshOta`.
    getFwVerInNodeInfo: () => '51',
    getNodeInfoWithNewFwVer: ({nodeInfo}: {nodeInfo: string}) => nodeInfo,
    ...more,
  }) as unknown as MeshModule;

/**
 * Logged in to the cloud unless `more` says otherwise.
 */
export const sampleState = (ndata: MeshConfig[], more: Partial<DeviceState> = {}): DeviceState => ({
  ...initialDeviceState(),
  meshModule: sampleDriver(),
  isCloudLogin: true,
  ndata,
  ...more,
});

/** Whoever writes into a state that the screens hold is caught. The driver alone may change. */
function freeze(value: unknown): void {
  // A frozen value is skipped together with its parts, which spares a second walk through records
  // shared between states.
  if (typeof value !== 'object' || !value || Object.isFrozen(value) || 'idleMode' in value) return;
  // Frozen before its parts are visited, so a circle of references comes to an end.
  Object.freeze(value);
  for (const part of Object.values(value)) freeze(part);
}

const reduce = thorough(deviceReducer);

/**
 * Freezing reaches the caller's own objects, and they stay frozen afterwards: a test that needs a
 * changed record has to build a new one.
 */
export function run(state: DeviceState, type: ActionType, data?: unknown, payload?: unknown): DeviceState {
  freeze(state);
  freeze(data);
  freeze(payload);
  // `data` is what was asked for and travels in `meta`; `payload` is the answer. The cast means
  // that the compiler does not check whether they fit the type.
  return reduce(state, {type, payload, meta: {data}} as Action);
}
