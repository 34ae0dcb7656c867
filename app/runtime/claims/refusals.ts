// What may not be claimed, and how the user is told.

import {VorentaController} from '../../cloud/vorenta';
import {checkNodeIsFlexModule, checkNodeIsGateway} from '../../common/nodeKinds';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import {reasonText} from '../../mesh/driverFailure';
import {isUnanswered} from '../../store/serverFailure';
import {Reason} from '../../utils/reason';
import type {ClaimContext} from './context';

export type ClaimRefusal = 'gatewayNeedsLogin' | 'tooManyGateways' | 'flexModuleNeedsGateway';

export const refusalTexts: Record<ClaimRefusal, () => string> = {
  gatewayNeedsLogin: () => t('ClaimGatewayNeedLoginFirst'),
  tooManyGateways: () => `${t('MaxGatewaysPerMeshIs')}${config.maxGatewaysPerMesh}`,
  flexModuleNeedsGateway: () => t('ClaimFlexModuleNeedClaimGatewayFirst'),
};

/** Why a device of this type may not join the current mesh. */
export function claimRefusal(
  node: {t: number},
  {gateways, isCloudLogin}: Pick<ReturnType<ClaimContext['view']>, 'gateways' | 'isCloudLogin'>,
): ClaimRefusal | undefined {
  if (checkNodeIsGateway({node})) {
    if (!isCloudLogin) return 'gatewayNeedsLogin';
    if (gateways.length >= config.maxGatewaysPerMesh) return 'tooManyGateways';
  }
  return checkNodeIsFlexModule({node}) && !gateways.length ? 'flexModuleNeedsGateway' : undefined;
}

const permissionText = (failure: unknown) =>
  reasonText(failure, {
    timeout: 'InquireDeviceOnServerTimeout',
    other: isUnanswered(failure) ? 'NetworkLinkError' : 'CanNotInquireDeviceFromServer',
  });

/** The server has neither agreed nor refused. */
export class NoPermissionYet extends Reason {
  name = 'NoPermissionYet';
}

/** Asks the server whether this account may have the device. Rejects with the reason. */
export async function checkPermission(mac: string): Promise<void> {
  try {
    await VorentaController.fetchCheckNodePermission({macAddress: [mac]});
  } catch (failure) {
    const text = permissionText(failure);
    throw isUnanswered(failure) ? new NoPermissionYet(text) : new Reason(text);
  }
}
