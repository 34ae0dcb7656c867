// Work on single nodes: either one operation of the mesh driver, or one request to the server.

import type {MeshModule} from '../../common/meshModule';
import {getModelIdStringType, type NodeKind} from '../../common/nodeKinds';
import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {isVorenta} from '../../configs/project';
import {MeshSigModel} from '../../mesh/models';
import type {MeshAlarm} from '../../store/device/runtimeRecords';
import type {DriverDevice, InMesh, LightControlChange} from '../actions/changes';
import {httpClient} from '../httpClient';
import {levelsToSend} from './levels';

const {api} = config;
const {get, post, del} = httpClient;

type Driver = {module: MeshModule};

interface ScanRequest extends Driver {
  meshName?: string;
  outOfMeshName?: string;
  timeoutSeconds?: number;
  isSingleNode?: boolean;
}

export interface MeshNodeClaimRequest extends InMesh {
  /** without a driver only the records change */
  module?: MeshModule;
  node: DriverDevice;
  /** composition data of the product */
  cpsData?: number[];
  /** names and passwords of the mesh before and after */
  cfg?: {oldName?: string; oldPwd?: string; newName?: string; newPwd?: string};
  isToClaim: boolean;
  isCloudLogin?: boolean;
}

interface NodeGroupAddrRequest extends Driver {
  toDel: boolean;
  meshAddress: number;
  groupIndex?: number;
  groupAddress: number;
  /** new name of the node */
  name?: string;
  macAddress: string;
  /** all groups of the node after the change */
  groupAddresses: number[];
}

interface AlarmRequest extends Driver, MeshAlarm {
  meshAddress: number;
  crud?: number;
  isLastAlarm?: boolean;
}

export interface LightControl extends Omit<LightControlChange, 'lightId'> {
  node?: Pick<MeshNode, 'c'> & Partial<Pick<MeshNode, 'n'>>;
  lightId: number;
  /** ms */
  transitionTime?: number | null;
}

export interface GroupMembers {
  groupId: number;
  groupAddress?: number;
  nodes?: MeshNode[];
}

/** What listens to a group address: on/off, level, and the vendor model of company 0x02E5. */
const vorentaModels = [
  MeshSigModel.allList.SIG_MD_G_ONOFF_S,
  MeshSigModel.allList.SIG_MD_G_LEVEL_S,
  {modelId: 0x010002e5, modelName: 'User Vendor Server', group: 'Generic', isSig: false},
];

const rebootOf = {
  gateway: api.gatewayRebootRequest,
  sensor: api.sensorRebootRequest,
  light: api.lightRebootRequest,
  flexModule: api.flexModuleRebootRequest,
} satisfies Record<NodeKind, object>;

const detailOf = {
  gateway: [api.gatewayDetailRequest, 'gatewayId'],
  sensor: [api.sensorDetailRequest, 'sensorId'],
  light: [api.lightDetailRequest, 'lightId'],
  flexModule: [api.flexModuleDetailRequest, 'deviceId'],
} as const satisfies Record<NodeKind, unknown>;

/** "0x" may lead; an odd last digit is a byte of its own. */
const bytesOfText = (text: string) => (text.replace(/0x/i, '').match(/..?/g) ?? []).map((byte) => parseInt(byte, 16));

const idsOf = (nodes: readonly MeshNode[] = []) => nodes.map(({id}) => id);

export const meshService = {
  async startScan({module, meshName, outOfMeshName, timeoutSeconds, isSingleNode}: ScanRequest): Promise<void> {
    module.startScan({meshName, outOfMeshName, timeoutSeconds, isSingleNode});
  },
  configNode: async ({module, node, cpsData, cfg, isToClaim}: MeshNodeClaimRequest) =>
    module ? module.configNode({node: {...node}, cpsData, cfg, isToClaim}) : {},
  getTotalOfGroupIndex: ({module, meshAddress}: Driver & {meshAddress: number}) =>
    module.getTotalOfGroupIndex({meshAddress}),
  setNodeGroupAddr: ({module, toDel, meshAddress, groupIndex, groupAddress}: NodeGroupAddrRequest) => {
    const request = {toDel, meshAddress, groupIndex, groupAddress};
    return module.setNodeGroupAddr(isVorenta() ? {...request, modelSubList: vorentaModels} : request);
  },
  setAlarm: async ({module, ...alarm}: AlarmRequest) => module.setAlarm(alarm),
  getAlarm: ({
    module,
    meshAddress,
    relayTimes,
    alarmId,
  }: Driver & {meshAddress: number; relayTimes: number; alarmId: number}) =>
    module.getAlarm({meshAddress, relayTimes, alarmId}),
  /** All three as typed, in hex. */
  testMeshOpcode: ({module, opcode, address, value}: Driver & {opcode: string; address: string; value: string}) =>
    module.sendCommand({
      opcode: parseInt(opcode, 16),
      meshAddress: parseInt(address, 16),
      valueArray: bytesOfText(value),
    }),

  /** `offlineNodesInAs`: members added while the server was out of reach. */
  cloudGroupAddNodes: ({
    groupId,
    groupAddress = 0,
    nodes,
    offlineNodesInAs,
  }: GroupMembers & {offlineNodesInAs?: MeshNode[]}) =>
    post(api.groupAddItemsRequest.path, {
      groupId,
      groupAddress: `0x${groupAddress.toString(16).toUpperCase()}`,
      lightIds: idsOf(offlineNodesInAs ?? nodes),
    }),
  cloudGroupRemoveNodes: ({groupId, nodes, offlineNodeIds}: GroupMembers & {offlineNodeIds?: number[]}) =>
    del(api.groupRemoveItemsRequest.path, null, {groupId, lightIds: offlineNodeIds ?? idsOf(nodes)}),
  blinkNode: ({
    node,
    period = config.blinkPeriod,
    dutyCycle = config.blinkDutyCycle,
    count = config.blinkCount,
  }: {
    node: Pick<MeshNode, 'id'> & Partial<Pick<MeshNode, 'n'>>;
    period?: number;
    dutyCycle?: number;
    count?: number;
  }) => post(api.lightBlinkRequest.path, {lightId: node.id, period, dutyCycle, count}),
  rebootNode({node}: {node: MeshNode}) {
    const kind = getModelIdStringType({node});
    return post(rebootOf[kind].path, kind === 'gateway' ? {gatewayId: node.id} : {deviceIds: [node.id]});
  },
  getNodeStaticInfo({node}: {node: MeshNode}) {
    const [{path}, idName] = detailOf[getModelIdStringType({node})];
    return get<{data?: Record<string, unknown>}>(path, {[idName]: node.id});
  },
  ctrlLight: ({node, lightId, onOff, level, levels, transitionTime}: LightControl) =>
    post(api.lightCtrlRequest.path, {
      lightId,
      onOff,
      level,
      levels: levelsToSend(node?.c === 1, levels),
      transitionTime,
    }),
};
