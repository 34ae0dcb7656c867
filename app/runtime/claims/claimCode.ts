import {getMeshNameOfGatewayClaimed, getMeshNameOfLightClaimed} from '../../common/meshQueries';
import type {MeshConfig} from '../../common/records';
import {t} from '../../configs/t';
import {reasonText} from '../../mesh/driverFailure';
import {macOfDeviceCode} from '../../utils/bluetoothNames';
import type {ClaimContext} from './context';
import {checkPermission} from './refusals';

/** `ms`: how long the text is worth reading; without it, until the next one. */
type CodeOutcome = {mac: string} | {text: string; ms?: number; isError?: boolean};

interface CodeRequest {
  code: string;
  /** those of this server and login */
  meshs: readonly MeshConfig[];
  /** The code means this device. Whether the account may have it, the server is asked next. */
  meant?(mac: string): void;
}

/** Which device a scanned code means, if it may be claimed into the current mesh. */
export async function readClaimCode(
  context: Pick<ClaimContext, 'view'>,
  {code, meshs, meant}: CodeRequest,
): Promise<CodeOutcome> {
  const mac = macOfDeviceCode(code);
  if (!mac) return {text: t('InvalidQRCode'), ms: 2000};
  const owner = getMeshNameOfGatewayClaimed({mac, meshs}) || getMeshNameOfLightClaimed({mac, meshs});
  if (owner) return {text: `${owner} ${t('MeshNetworkAlreadyOwnThisDeviceMaybeYouNeedDeleteItFirst')}`, ms: 5000};
  const {isCloudLogin, mesh} = context.view();
  if (!isCloudLogin && mesh?.createType !== 'offlineCreated')
    return {text: t('ClaimDeviceInCurrentMeshNeedLoginFirst'), ms: 3000};
  meant?.(mac);
  if (!isCloudLogin) return {mac};
  return checkPermission(mac).then(
    () => ({mac}),
    (failure) => ({text: reasonText(failure), isError: true}),
  );
}
