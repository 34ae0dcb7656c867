// Firmware and files of the nodes, and the image that the user is about to send.

import {isValid} from '../../common/nodeStatus';
import {chooseFirmware, type FirmwareImage, otaFirmwareTable} from '../../common/otaFirmwareTable';
import {datasDataType} from '../../common/scenes/codes';
import type {DeviceCase, DeviceCases} from './context';
import {asRecords} from './input';
import {changeFirst, patch, pick, put} from './keep';
import {editList} from './listEdit';
import {changeCurrentMesh, currentMesh} from './meshes';
import type {DeviceState, MeshNodeOta} from './state';
import {upsert} from './upsert';

const addFiles: DeviceCase<'ADD_MESH_NODE_FILES'> = (state, {data}) => {
  const {meshAddress, fileType, files} = data;
  const kind = typeof fileType === 'number' ? datasDataType[fileType] : fileType;
  if (!meshAddress || !kind || !files) return state;
  return put(state, 'nodesFiles', upsert(state.nodesFiles, 'meshAddress', {meshAddress, [kind]: files}, [kind]));
};

/** One node or many. */
const addOta: DeviceCase<'ADD_MESH_NODES_OTA'> = (state, {data}) => {
  const all = editList(state.meshOta);
  for (const {meshAddress, ...more} of asRecords<MeshNodeOta>([data].flat())) {
    if (!meshAddress) continue;
    const place = all.find('meshAddress', meshAddress);
    if (place < 0) all.add({meshAddress, ...more} as MeshNodeOta);
    else all.set(place, patch(all.list[place], pick(more, ['version', 'newVersion', 'progress', 'status'])));
  }
  return put(state, 'meshOta', all.list);
};

const updateNodeInfo: DeviceCase<'UPDATE_MESH_NODE_INFO'> = (state, {data}) => {
  const {macAddress, nodeInfo} = data;
  const isIt = ({m, i}: {m: string; i?: string}) => m === macAddress && i !== undefined;
  if (!macAddress || !nodeInfo || !currentMesh(state)?.b_virtual_screens.some(isIt)) return state;
  const ndata = changeCurrentMesh(state, (mesh) =>
    put(
      mesh,
      'b_virtual_screens',
      changeFirst(mesh.b_virtual_screens, isIt, (node) => patch(node, {i: nodeInfo})),
    ),
  );
  return {...state, ndata, needSave: true};
};

/** Only a type that names a whole family of nodes chooses among the built-in images; the others get the first. */
const imageFor = (type: number): number => {
  const ofType = type & 0xff ? -1 : otaFirmwareTable.app.findIndex((image) => image.type === type);
  return Math.max(0, ofType);
};

/** The version text that stands in an image, without one "0". */
function versionOf(image: FirmwareImage | undefined, driver: DeviceState['meshModule']): string {
  const start = driver?.otaFileVersionOffset ?? 4;
  const end = start + (driver?.otaFileVersionLength ?? 2);
  return image && image.source.length >= end ? String.fromCharCode(...image.source.slice(start, end)) : '0';
}

/** The update page starts from the image that ships with the app. */
const resetImage: DeviceCase<'RESET_APP_OTA_FILE_INFO'> = (state, {after}) => {
  const node = currentMesh(state)?.b_virtual_screens.find(isValid);
  const selected = node ? imageFor(node.t) : 0;
  after(() => {
    otaFirmwareTable.fs[0].source = new Uint8Array();
    chooseFirmware('app', selected);
  });
  return {...state, fileVersion: node ? versionOf(otaFirmwareTable.app[selected], state.meshModule) : '0'};
};

export const firmwareCases: DeviceCases = {
  ADD_MESH_NODE_FILES: addFiles,
  ADD_MESH_NODES_OTA: addOta,
  UPDATE_MESH_NODE_INFO: updateNodeInfo,
  RESET_APP_OTA_FILE_INFO: resetImage,
};
