// The description of a mesh that a gateway needs to run its own mesh stack. The order of the keys is part of the format.

import type {MeshConfig, MeshNode} from '../common/records';
import {hexString2ByteArray, string2HexString} from '../utils/hex';
import type {CompositionData, Element} from './compositionData';
import {type MeshModel, MeshSigModel} from './models';
import {NodeInfo} from './nodeInfo';

/**
 * Keeps the low 16 bits and pads to four digits: 0x69 gives 0069, 0x10000 gives 0000. Vendor ids
 * rely on the cut, since 0x800102E5 is put together from 02E5 and 8001.
 */
const hex4 = (value: number) => (value & 0xffff).toString(16).toUpperCase().padStart(4, '0');

/** A vendor model has its company id in the low half. */
const vendorModelText = (id: number) => hex4(id) + hex4(id >>> 16);

/**
 * The same texts serve the composition and the configuration, with vendor models behind the
 * others.
 */
const modelTexts = ({sigModels, vendorModels}: Element) => [
  ...sigModels.map(hex4),
  ...vendorModels.map(vendorModelText),
];

/** The configuration server belongs to every node and is bound to no application key. */
const CONFIGURATION_SERVER = '0000';

/**
 * Uses hex4 like modelTexts does, because nodeInfo2BluezNode compares the ids as text; another
 * case or padding would match nothing.
 */
export const modelSubList2StringModelIds = (models: readonly MeshModel[] = MeshSigModel.getDefaultSubList()) =>
  models.map(({modelId}) => hex4(modelId));

/**
 * The index is the place in the list, and element addresses are counted from it later, so the
 * elements must keep their order. Without elements the list is empty.
 */
function composition(data: CompositionData) {
  return {
    cid: hex4(data.cid),
    pid: hex4(data.pid),
    vid: hex4(data.vid),
    crpl: hex4(data.crpl),
    features: {
      relay: data.relaySupport(),
      proxy: data.proxySupport(),
      friend: data.friendSupport(),
      lpn: data.lowPowerSupport(),
    },
    elements: (data.elements ?? []).map((element, elementIndex) => ({
      elementIndex,
      location: hex4(element.location),
      models: modelTexts(element),
    })),
  };
}

/**
 * Decodes the hex once and derives both the configuration and the composition from it, so that
 * they agree on elements and models. Key, name and MAC address are taken from the caller as they
 * are.
 */
export function nodeInfo2BluezNode({
  infoHexString,
  deviceKey,
  sequenceNumber = 129,
  macAddress,
  name,
  groupAddresses,
  stringModelIds = [],
}: {
  infoHexString: string;
  deviceKey: string;
  sequenceNumber?: number;
  macAddress: string;
  name: string;
  groupAddresses?: readonly number[];
  /** models that listen to the groups */
  stringModelIds?: readonly string[];
}) {
  const {nodeAdr, cpsData} = NodeInfo.from(hexString2ByteArray(infoHexString));
  const composed = composition(cpsData);
  const subscribe = (groupAddresses ?? []).map(hex4);
  // A model gets `subscribe` only if there are groups and its id is among stringModelIds;
  // otherwise the key is left out altogether, as spreading false adds nothing. The 0 in `bind` is
  // the index of the one application key that generateBleMeshCfg lists.
  const configured = (modelId: string) => ({
    modelId,
    bind: [0],
    ...(subscribe.length > 0 && stringModelIds.includes(modelId) && {subscribe}),
  });
  // Elements have consecutive addresses: a node at 0005 with three elements takes 0005, 0006 and
  // 0007. Filtering makes a new list, so the composition still names the configuration server.
  return {
    deviceKey,
    configuration: {
      netKeys: ['0000'],
      elements: composed.elements.map(({elementIndex, models}) => ({
        elementIndex,
        unicastAddress: hex4(nodeAdr + elementIndex),
        models: models.filter((id) => id !== CONFIGURATION_SERVER).map(configured),
      })),
      appKeys: ['0000'],
    },
    composition: composed,
    IVindex: 0,
    sequenceNumber,
    macAddress,
    nodeInfo: infoHexString,
    name,
  };
}

/** `meshFetched` are the nodes of the current mesh to tell the gateway of. */
export function generateBleMeshCfg({
  device: {ndata, current},
  meshFetched,
  meshName,
}: {
  device: {ndata: readonly MeshConfig[]; current: number};
  meshFetched: readonly MeshNode[];
  meshName: string;
}) {
  // `current` must be an index that exists in ndata, or destructuring throws. The defaults stand
  // in for undefined, not for null.
  const {c_client_config: keys, ivIndex = 0, gateways = []} = ndata[current];
  const stringModelIds = modelSubList2StringModelIds();
  // Both keys are the characters of the mesh's password and name written as hex, so "NETWORKKEY
  // 00001" starts with 4E45. Nodes are given the sequence number 0 explicitly, since leaving it
  // out would yield 129.
  return {
    meshName,
    IVindex: ivIndex,
    IVupdate: 0,
    netKeys: [{index: 0, keyRefresh: 0, key: string2HexString(keys.user_mesh_pwd)}],
    appKeys: [{index: 0, boundNetKey: 0, key: string2HexString(keys.user_mesh_name)}],
    provisioners: [
      {
        provisionerName: 'BT Mesh Provisioner',
        unicastAddress: '7FFF',
        allocatedUnicastRange: [{lowAddress: '0000', highAddress: '1000'}],
      },
    ],
    nodes: meshFetched.map(({i, k, m, n, g}) =>
      nodeInfo2BluezNode({
        infoHexString: i,
        deviceKey: k,
        sequenceNumber: 0,
        macAddress: m,
        name: n,
        groupAddresses: g,
        stringModelIds,
      }),
    ),
    gateways,
  };
}
