import {devAttrParams} from '../common/products';
import type {MeshView} from './view';

/** For a mesh that names no product. */
const ANY_PRODUCT = {defaultParticular: {o: 1, f: 360, p: 80, l: 200}, defaultType: 7};

/** What the effects engine wants to know of the light strings, and of those that are chosen on the screen. */
export function selectionIn({device, mesh, nodesFetched, groupSelected}: MeshView) {
  const {lightStringType, meshModule, nodeSelected, nodeFashion, meshOnline} = device;
  const productId = mesh?.c_client_attribute.fpga_id;
  const {defaultParticular, defaultType} = productId ? (devAttrParams.qrCodes[productId] ?? ANY_PRODUCT) : ANY_PRODUCT;
  return {
    defaultParticular,
    defaultType,
    groupSelected,
    lightStringType,
    meshModule,
    nodeFashion,
    nodeSelected,
    nodesFetched,
    nodesOnline: meshOnline,
    sceneIdSelected: device.msceneIdSelected[lightStringType],
    scenes: device.mscenes[lightStringType],
  };
}
