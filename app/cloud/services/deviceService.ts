import type {NetworkDetail} from '../../common/cloudRecords';
import type {ControlledNode, MeshConfig, SnoEntry} from '../../common/records';
import {config} from '../../configs/config';
import type {Followed} from '../../store/device/configHistory';
import {httpClient} from '../httpClient';
import {listOfKnownServer, type NetworkListAnswer} from '../knownServer';
import {changesMembers, readMembers} from '../members';
import {type MeshToUpload, writeMeshes} from './meshFile';

const {api} = config;
const {get, post, put, del} = httpClient;

interface NetworkDetailAnswer {
  data?: NetworkDetail;
}
interface SnosAnswer {
  data?: {snos?: SnoEntry[]};
}

/** What the phones of a peer-to-peer mesh exchange; "tf" marks a configuration. */
export interface DeviceFile {
  p?: string;
  device?: {ndata?: MeshConfig[]; num?: number};
}

const nothing = async () => ({});

/** Where there is no server to ask the promise settles at once. */
export const deviceService = {
  registerDev: (id2: string, sign: string, key: string) =>
    post(api.registerDevPOST.path.replace(':userDbid', '0').replace(':devId', '0'), {id2, sign, key}),
  unregisterDev: ({id}: {id: number | string}) =>
    del(api.destroyDevDELETE.path.replace(':userDbid', '0').replace(':devId', encodeURIComponent(id)), {}),

  /** `justSave` takes numbers that the caller has already. */
  getSnos: async ({
    gatewaySN,
    justSave,
    justSavePayload,
  }: {
    gatewaySN?: string;
    justSave?: boolean;
    justSavePayload?: SnosAnswer;
  }): Promise<SnosAnswer> => (justSave ? (justSavePayload ?? {}) : get(api.snosReadRequest.path, {gatewaySN})),
  updateGateway: ({gatewaySN, snos}: {gatewaySN?: string; snos?: SnoEntry[]}) =>
    put(api.gatewayUpdateRequest.path, {gatewaySN, snos}),
  delGateway: changesMembers(
    ({gatewaySN, isCloud}: {gatewaySN?: string; isCloud?: boolean}): Promise<unknown> =>
      isCloud ? del(api.gatewayDeleteRequest.path, {gatewaySN}) : nothing(),
  ),

  delMeshConfig: ({mesh}: {mesh: Partial<MeshConfig>}): Promise<unknown> =>
    mesh.cloudId ? del(api.networkDeleteRequest.path, {networkId: mesh.cloudId}) : nothing(),
  configDev: (networkId: number | undefined, cfg: MeshToUpload, _extra?: unknown): Promise<unknown> =>
    config.ipfsBackend ? writeMeshes(networkId, cfg) : post(api.bleMeshCfgWriteRequest.path, cfg),
  getDevConfig: (networkId: number | undefined) =>
    readMembers(() => get<NetworkDetailAnswer>(api.networkDetailRequest.path, {networkId})),
  /** The server gives all networks at once. */
  getDevices: (_: {perpage?: number; page?: number}): Promise<NetworkListAnswer> =>
    config.ipfsBackend
      ? Promise.reject({})
      : listOfKnownServer(() => get<NetworkListAnswer>(api.networkListRequest.path, {})),
  async updateDevicesFromData({data}: {data: DeviceFile; base?: MeshConfig[]; followed?: Followed}) {
    if (data?.p !== 'tf' || !data.device?.ndata) throw {};
    return data.device;
  },
  saveMeshConfig: async () => undefined,
  putMeshName: ({cloudId, name}: {cloudId: number; name: string; isNoted?: boolean}) =>
    put(api.networkUpdateRequest.path, {networkId: cloudId, name}),

  updateOneNode: ({node, isCloud}: {node: ControlledNode; isCloud?: boolean}): Promise<unknown> =>
    isCloud
      ? put(api.lightUpdateRequest.path, {
          lightId: node.id,
          onOff: node.o === undefined ? undefined : !!node.o,
          level: node.l,
          levels: node.cl,
        })
      : nothing(),
  share: ({vsDbid, body}: {vsDbid: number | string; body: object}) =>
    put(api.devOwnerPunitPUT.path.replace(':vsDbid', encodeURIComponent(vsDbid)), body),
  modifyDeviceOwner: ({devDbid, phone, code}: {devDbid: number | string; phone: string; code: string}) =>
    put(api.changeDeviceOwnerPUT.path.replace(':userDbid', '0').replace(':devDbid', encodeURIComponent(devDbid)), {
      phone,
      code,
    }),
};
