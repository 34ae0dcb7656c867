import type {Config} from '../configs/config';
import {settings} from '../configs/settings';
import {random} from '../platform/random';
import {expandString} from '../utils/texts';
import {newAllGroup} from './newGroup';
import type {devAttrParams} from './products';
import type {MeshConfig, MeshGroup} from './records';

/** What a new account or a fresh installation starts from. */
export interface RegisterBody {
  /** product id */
  id2: string;
  devCfg: {name: string; b_screen_groups: MeshGroup[]};
}

const editionAppKeys: Partial<Record<Config['project'], string>> = {
  Orvik: settings.appKeyOrvik,
  Halvane: settings.appKeyHalvane,
  TemberVorenta: settings.appKeyVorenta,
  tTemberVorenta: settings.appKeyVorenta,
};

/**
 * Key texts of a new mesh, 16 characters each: `user_mesh_name` is the application key, `user_mesh_pwd` the network
 * key. An edition's meshes share the application key of its deployment, where that has one.
 */
export function genNamePwd({config}: {config: Pick<Config, 'project'>}) {
  const [a, b, c, d, e] = random.uuid().toUpperCase().split('-');
  return {
    user_mesh_name: editionAppKeys[config.project]?.toUpperCase() || a + b + c,
    user_mesh_pwd: d + e,
  };
}

const KEY_SOURCE_LENGTH = 36;

/**
 * Keys of the mesh of a gateway. Every phone that knows the gateway's serial number derives the same network key, from the
 * places where a random key stands in its UUID.
 */
export function keysOfSerial(serial: string, {config}: {config: Pick<Config, 'project'>}) {
  const source = expandString(serial, KEY_SOURCE_LENGTH);
  return {
    user_mesh_name: editionAppKeys[config.project] || genNamePwd({config}).user_mesh_name,
    user_mesh_pwd: source.slice(19, 23) + source.slice(24),
  };
}

const EVERY_NODE = 0xffff;
/** address of the All group by driver; a DALI bus has its own broadcast address */
const allGroupAddresses: Record<string, number | undefined> = {dali: 127};

type Catalogue = typeof devAttrParams;

export const allGroupAddressOf = (productId: string, {qrCodes}: Catalogue): number =>
  allGroupAddresses[qrCodes[productId]?.meshModule ?? ''] ?? EVERY_NODE;

export const genDefaultRegisterBody = ({
  config,
  devAttrParams,
}: {
  config: Pick<Config, 'productId'>;
  devAttrParams: Catalogue;
}): RegisterBody => ({
  id2: config.productId,
  devCfg: {name: 'mesh0', b_screen_groups: [newAllGroup(allGroupAddressOf(config.productId, devAttrParams))]},
});

/** The mesh that lives on this phone only. */
export const genDefaultMeshSetting = ({
  config,
  body,
}: {
  config: Pick<Config, 'project' | 'meshAddressMinApp'>;
  body: RegisterBody;
}): MeshConfig => ({
  id: 0,
  c_client_attribute: {fpga_id: body.id2},
  c_client_config: {
    name: body.devCfg.name,
    location_image: 'agent/8/logo.png',
    agent_mesh_name: settings.factoryMeshName,
    agent_mesh_pwd: settings.factoryMeshPassword,
    ...genNamePwd({config}),
  },
  lightTotalCnt: 0,
  lightOnlineCnt: 0,
  lightFaultyCnt: 0,
  b_screen_groups: body.devCfg.b_screen_groups,
  b_virtual_screens: [],
  gateways: [],
  maxAllocedAddr: 0,
  meshAddressOfApp: config.meshAddressMinApp,
  meshSnoOfApp: 0,
  snos: [{sno: 0, src: config.meshAddressMinApp}],
  ivIndex: 0,
});
