// What a scanned code means on the pages that claim devices.

import {getMeshNameOfGatewayClaimed, getMeshNameOfLightClaimed} from '../../../common/meshQueries';
import {checkNodeIsGateway} from '../../../common/nodeKinds';
import type {ClaimContext} from '../../../runtime/claims/context';
import {usersMeshes} from '../../../store/device/meshes';
import {macOfDeviceCode} from '../../../utils/bluetoothNames';
import type {MeshNodeListInstance} from '../list/types';

type CodeMeaning =
  | {kind: 'invalid'}
  | {kind: 'needsLogin'}
  | {kind: 'free'; mac: string}
  /** a member of that mesh already */
  | {
      kind: 'owned';
      meshName: string;
      key: 'MeshNetworkUsingItAsGateway' | 'MeshNetworkAlreadyOwnThisDeviceMaybeYouNeedDeleteItFirst';
    };

/**
 * The order decides which answer wins: a device that is a member already is reported as owned even
 * if a login is missing too, and a gateway's mesh is named before a light's.
 */
export function meaningOf(code: string, {view}: Pick<ClaimContext, 'view'>): CodeMeaning {
  const mac = macOfDeviceCode(code);
  if (!mac) return {kind: 'invalid'};
  const {device, isCloudLogin, mesh} = view();
  const meshs = usersMeshes({...device, isCloudLogin: !!isCloudLogin});
  const byGateway = getMeshNameOfGatewayClaimed({mac, meshs});
  if (byGateway) return {kind: 'owned', meshName: byGateway, key: 'MeshNetworkUsingItAsGateway'};
  const byLight = getMeshNameOfLightClaimed({mac, meshs});
  if (byLight) {
    return {kind: 'owned', meshName: byLight, key: 'MeshNetworkAlreadyOwnThisDeviceMaybeYouNeedDeleteItFirst'};
  }
  // Without a login only a mesh created offline will do; having no mesh at all also leads to
  // needsLogin.
  return isCloudLogin || mesh?.createType === 'offlineCreated' ? {kind: 'free', mac} : {kind: 'needsLogin'};
}

/** Ticks the device with this code, if a scan has found it. Gateways are reset first. */
export function tickByCode(list: MeshNodeListInstance, code: string): boolean {
  const mac = macOfDeviceCode(code);
  // A code that cannot be read matches no node and ends in false, just as a device that is out of
  // reach does.
  const found = list.getNodes().find((node) => node.m === mac && !checkNodeIsGateway({node}));
  if (!found) return false;
  // onCheckBox would take an existing tick off again, so a code that is read twice must not reach
  // it. The answer is true either way.
  if (!list.getSelected().some(({m}) => m === mac)) list.onCheckBox(found);
  return true;
}
