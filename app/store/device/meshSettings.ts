// Settings of one mesh: names and keys, the phone's address in it, sequence numbers.

import {isSameNetwork} from '../../common/networkKey';
import {newAllGroup} from '../../common/newGroup';
import {isValid} from '../../common/nodeStatus';
import type {ClientConfig, MeshConfig, SnoEntry} from '../../common/records';
import {mergeBySrcKeepMaxSno, toldSno} from '../../common/snoEntries';
import {config} from '../../configs/config';
import type {MeshConfigChange} from '../changes';
import {noteJoining} from './aside';
import type {DeviceCase, DeviceCases} from './context';
import {handOver} from './handOver';
import {asInteger, asRecord, asRecords} from './input';
import {defined, patch, pick, put, replaceAt} from './keep';
import {changeCurrentMesh, currentMesh, ownerOfNewMeshes} from './meshes';
import {allGroupAddress, fpgaIdOfNewMesh} from './networkMesh';
import {highestAddress} from './phoneAddress';
import type {DeviceState} from './state';

function withSettings(mesh: MeshConfig, request: MeshConfigChange): MeshConfig {
  const meshAddressOfApp = request.meshAddressOfApp || mesh.meshAddressOfApp || config.meshAddressMinApp;
  const meshSnoOfApp = mesh.meshSnoOfApp || 0;
  const holders = {
    nodes: mesh.b_virtual_screens.filter(isValid),
    gateways: mesh.gateways?.filter((gateway) => isValid(gateway) || (gateway as {status?: number}).status),
    phones: mesh.phones,
  };
  const names = pick(asRecord(request.meshConfig), ['name', 'location_image', 'user_mesh_name', 'user_mesh_pwd']);
  // The server tells its own name for it until it has this one.
  const isRenamed = mesh.cloudId && !request.cloudId && names.name && names.name !== mesh.c_client_config.name;
  return patch(mesh, {
    sn: request.meshSn || mesh.sn,
    cloudId: request.cloudId ?? mesh.cloudId,
    createType: request.createType ?? mesh.createType,
    // A device that was removed out of reach still has its address, so the count never goes back.
    maxAllocedAddr: Math.max(mesh.maxAllocedAddr ?? 0, highestAddress(holders, request.meshAddressOfApp)),
    meshAddressOfApp,
    meshSnoOfApp,
    ivIndex: mesh.ivIndex || 0,
    snos: mesh.snos ?? [{sno: meshSnoOfApp, src: meshAddressOfApp}],
    c_client_config: patch(mesh.c_client_config, names),
    ...(isRenamed && {uploadName: true}),
  });
}

function newMesh(request: MeshConfigChange, state: DeviceState): MeshConfig {
  const {meshId = 1, meshConfig, meshSn: sn, cloudId, createType, idOfGroupAll: id} = request;
  const meshAddressOfApp = request.meshAddressOfApp || config.meshAddressMinApp;
  const {appServerAddr, appLoginName} = ownerOfNewMeshes();
  const ids = state.ndata.map((mesh) => mesh.id);
  return defined({
    // Each mesh is stored under its number: a second one with the same number would take its place.
    id: ids.includes(meshId) ? Math.max(...ids) + 1 : meshId,
    sn: sn || undefined,
    cloudId: cloudId ?? undefined,
    createType: createType ?? undefined,
    maxAllocedAddr: highestAddress({}, meshAddressOfApp),
    appServerAddr: appLoginName ? appServerAddr : '',
    appLoginName,
    meshAddressOfApp,
    meshSnoOfApp: 0,
    snos: [{sno: 0, src: meshAddressOfApp}],
    ivIndex: 0,
    c_client_attribute: {fpga_id: fpgaIdOfNewMesh(state)},
    c_client_config: asRecord(meshConfig) as ClientConfig,
    lightTotalCnt: 0,
    lightOnlineCnt: 0,
    lightFaultyCnt: 0,
    b_screen_groups: [defined({...newAllGroup(allGroupAddress(state.meshModule)), id: id ?? undefined})],
    b_virtual_screens: [],
    gateways: [],
  });
}

const saveMeshConfig: DeviceCase<'SAVE_MESH_CONFIG'> = (state, context) => {
  const {data: request} = context;
  const {meshSn, meshId = 1} = request;
  let {ndata, current} = state;
  let place = ndata.findIndex((mesh) => (meshSn ? mesh.sn === meshSn : mesh.id === meshId));
  if (place >= 0) {
    ndata = replaceAt(ndata, place, withSettings(ndata[place], request));
  } else if (request.needPushNewMesh) {
    // The local mesh stays first.
    place = ndata[0]?.id === 0 ? 1 : 0;
    ndata = [...ndata.slice(0, place), newMesh(request, state), ...ndata.slice(place)];
    // It opens together with the driver, or the mesh that the driver works in stays open.
    if (!request.notReplaceMeshSetting) current = place;
    else if (place <= current) current++;
  }
  if (meshSn && !request.notReplaceMeshSetting && place >= 0) {
    handOver(state, context, {mesh: ndata[place]});
  }
  // A new name or address of a network says nothing of the group chosen in it.
  const chosen = isSameNetwork(ndata[current], currentMesh(state)) ? state.meshGroupSelected : undefined;
  const meshGroupSelected = chosen ?? ndata[current]?.b_screen_groups[0];
  return {...state, ndata, current, meshGroupSelected, needSave: true};
};

const withSnos = (mesh: MeshConfig, snos: unknown): MeshConfig => {
  const entries = asRecords<SnoEntry>(snos).map(({src, sno}) => ({src: asInteger(src), sno: asInteger(sno)}));
  return patch(mesh, {snos: mergeBySrcKeepMaxSno(mesh.snos ?? [], entries)});
};

/** The phone goes on from the number that the server knows, should it be further than its own. */
const getSnos: DeviceCase<'GET_SNOS'> = (state, context) => {
  const {snos} = asRecord(context.payload?.data);
  const mesh = currentMesh(state);
  if (!snos || !mesh) return state;
  const merged = withSnos(mesh, snos);
  const recorded = toldSno(merged.snos, mesh.meshAddressOfApp);
  const isFurther = mesh.meshSnoOfApp !== undefined && recorded - mesh.meshSnoOfApp > 1;
  const next = isFurther ? {...merged, meshSnoOfApp: recorded} : merged;
  if (isFurther) handOver(state, context, {mesh: next});
  return put(state, 'ndata', replaceAt(state.ndata, state.current, next));
};

const saveMisc: DeviceCase<'SAVE_MISC'> = (state, {data: request}) => {
  const {maxAllocedAddr = 0} = request;
  const ndata = changeCurrentMesh(state, (before) => {
    const mesh = request.joining ? noteJoining(before, request.joining) : before;
    return patch(request.snos ? withSnos(mesh, request.snos) : mesh, {
      ...pick(request, ['meshAddressOfApp', 'meshSnoOfApp', 'ivIndex']),
      ...(maxAllocedAddr > (mesh.maxAllocedAddr ?? 0) && {maxAllocedAddr}),
    });
  });
  return patch(state, {
    ndata,
    ...pick(request, ['configDate', 'configHeads', 'configHistory', 'filesRead', 'ordersObeyed']),
  });
};

export const meshSettingCases: DeviceCases = {
  SAVE_MESH_CONFIG: saveMeshConfig,
  GET_SNOS: getSnos,
  SAVE_MISC: saveMisc,
};
