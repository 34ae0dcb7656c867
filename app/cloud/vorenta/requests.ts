// What the controller asks of the server: a row for each request, with the fields that callers give and those that go
// out where they differ.

import type {AreaRecord, NetworkDetail} from '../../common/cloudRecords';
import {type DriverProfile, profileCfg2Ascii} from '../../common/driverProfile';
import type {NodeKind} from '../../common/nodeKinds';
import type {ChnCfg, MeshNode} from '../../common/records';
import type {EndpointName} from '../../configs/api';
import {isUnknownThere} from '../../store/serverFailure';
import {eventEmitter} from '../../utils/eventEmitter';
import {toHex} from '../../utils/hex';
import {changesMembers} from '../members';
import {askForBody, askForData, type Patience} from './request';

const same = (fields: object): object => fields;

const request =
  (send: typeof askForBody) =>
  <A extends object, R = unknown>(name: EndpointName, toFields: (given: A) => object = same) =>
  ({msTimeout, ...given}: A & Patience): Promise<R> =>
    send(name, toFields(given as unknown as A), {msTimeout}) as Promise<R>;

const forData = request(askForData);
const forBody = request(askForBody);

/** For what is asked of a network, which another phone may have deleted. */
const inNetwork =
  <A, R>(ask: (given: A) => Promise<R>) =>
  (given: A): Promise<R> =>
    ask(given).catch((failure) => {
      if (isUnknownThere(failure)) eventEmitter.emit('NetworkMissed', undefined);
      throw failure;
    });

/** The serial number of a device is its MAC without the colons. */
const serialOf = (macAddress: string) => macAddress.replaceAll(':', '');

export const addressText = (address: number) => toHex(address & 0xffff, 4);

/** A phone is a node too, but none that anybody claims. */
type RegisteredKind = NodeKind | 'mobile';

interface Registration {
  networkId?: number;
  nodeType: RegisteredKind;
  nodes: readonly (Pick<MeshNode, 'a' | 'm' | 'n' | 'i'> & Partial<MeshNode>)[];
  extraInfo?: object;
}

const lightFields = ({l: level, cl, cm, cs}: Partial<MeshNode>) => ({
  ...(cl && cm && cs !== undefined && {chnCfg: {chn: cl, chnMaxLimit: cm, chnSumLimit: cs}}),
  ...(level !== undefined && {level}),
  ...(cl && {levels: cl}),
});

const registered = ({networkId, nodeType, nodes, extraInfo = {}}: Registration) => ({
  networkId,
  nodeType,
  nodes: nodes.map((node) => ({
    unicastAddress: addressText(node.a),
    macAddress: node.m,
    sn: node.sn || serialOf(node.m),
    name: node.n,
    nodeInfo: node.i,
    extraInfo,
    ...(nodeType === 'light' && lightFields(node)),
  })),
});

interface NodeUpdate {
  /** the id of its kind tells which node is meant */
  gatewayId?: number;
  lightId?: number;
  sensorId?: number;
  typeName?: NodeKind;
  name?: string;
  chnCfg?: Partial<ChnCfg>;
  transitionTime?: number | null;
  onOff?: boolean;
  level?: number;
  levels?: number[];
  profileCfg?: DriverProfile;
}

const updateOf: Partial<Record<NodeKind, EndpointName>> = {
  light: 'lightUpdateRequest',
  sensor: 'sensorUpdateRequest',
  gateway: 'gatewayUpdateRequest',
};

export const requests = {
  fetchPostCreateOneGroup: forData<{groupName: string}, {groupId: number}>('createOneGroupPOST'),
  fetchPutUpdateArea: forBody<
    {areaId: number; cfg?: unknown} & Partial<
      Pick<AreaRecord, 'name' | 'groupIntervalTime' | 'chnCfg' | 'transitionTime'>
    >
  >('areaUpdatePUT'),

  /** Rejects when another user has one of the devices. */
  fetchCheckNodePermission: forBody<{macAddress: readonly string[]}>('networkNodeCheck', ({macAddress}) => ({
    sns: macAddress.map(serialOf),
  })),
  fetchInfoOfDevice: forData<{sn: string}, DeviceInquiry>('factoryToolsNetworkQueryGET'),
  fetchPostUploadTestResult: forData<{sn: string; result?: string; testDetail?: object}>(
    'factoryToolsUploadTestResultPOST',
    ({sn, result = 'pass', testDetail = {error: ''}}) => ({sn, result, testDetail}),
  ),

  fetchGetNetworkDetail: forData<{networkId?: number}, NetworkDetail>('networkDetailRequest'),
  /** Both keys as hex; without them the server makes some. */
  fetchPostCreateMesh: forData<
    {name: string; appKey?: string; netKey?: string},
    {networkId: number; appKey: string; netKey: string}
  >('networkCreateRequest', ({name, appKey, netKey}) => (appKey && netKey ? {name, appKey, netKey} : {name})),
  /** `nodeAddrOffset`: the first of the addresses that are now reserved. */
  fetchPostConsumeNodeAddress: inNetwork(
    forData<
      {networkId?: number; macAddress?: readonly string[]; sns?: readonly string[]; count?: number},
      {nodeAddrOffset: number}
    >('networkNodeAddress', ({networkId, macAddress = [], sns = macAddress.map(serialOf), count = 1}) => ({
      networkId,
      sns,
      count,
    })),
  ),
  fetchPostAddNodes: changesMembers(
    inNetwork(forData<Registration, {nodes?: {id: number}[]}>('networkAddNodeRequest', registered)),
  ),
  fetchDelNodes: changesMembers(
    forData<{
      networkId?: number;
      nodeType: RegisteredKind;
      nodes?: readonly Pick<MeshNode, 'id'>[];
      /** ids of nodes whose records are gone */
      offlineNodeIds?: readonly number[];
    }>('networkDeleteNodeRequest', ({networkId, nodeType, nodes = [], offlineNodeIds}) => ({
      networkId,
      nodeType,
      nodeIds: offlineNodeIds ?? nodes.map(({id}) => id),
    })),
  ),

  async fetchPutUpdateNode({typeName = 'light', profileCfg, ...update}: NodeUpdate & Patience): Promise<unknown> {
    const endpoint = updateOf[typeName];
    if (!endpoint) throw new Error(`The server changes no ${typeName}.`);
    const fields = {...update, profileCfg: profileCfg && profileCfg2Ascii({profileCfg})};
    return forBody<typeof fields>(endpoint)(fields);
  },
  fetchPostCreateGateway: (given: {gatewaySN: string} & Patience) =>
    forBody<{gatewaySN: string}>('gatewayCreateRequest')(given).then(() => ({})),
};

/** Whose a device is. */
interface DeviceInquiry {
  device?: {unicastAddress?: number | string; nodeType?: string; [more: string]: unknown};
  network?: {id?: number; name?: string};
  username?: string;
  groupAddress?: (number | string)[];
}
