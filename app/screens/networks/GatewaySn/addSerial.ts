import type {NetworkContext} from '../../../cloud/networks/context';
import {newMeshId, storeNetwork} from '../../../cloud/networks/createMesh';
import {chooseAnew, isMeshBusy} from '../../../cloud/networks/openMesh';
import {keysOfSerial} from '../../../common/newMesh';
import {config} from '../../../configs/config';
import {cloudFlags} from '../../../store/cloudFlags';
import {string2HexString} from '../../../utils/hex';
import {say} from '../../../utils/say';
import {isMacAddress} from '../../../utils/validators';

export const LONGEST_SERIAL = 36;
const LONGER_MS = 3000;

/** Tells the user why no network can be made for the gateway with this serial number. */
export function refusesSerial({getState}: Pick<NetworkContext, 'getState'>, serial: string): boolean {
  const isSound = serial.length > 0 && serial.length <= LONGEST_SERIAL;
  const isTaken = getState().device.ndata.some(({sn}) => sn === serial);
  if (!isSound) say('InvalidSn');
  else if (isTaken) say('GatewaySnExisted');
  return !isSound || isTaken;
}

/** Makes a network for the gateway, and opens it. False when nothing has changed. */
export async function addSerial(context: NetworkContext, serial: string): Promise<boolean> {
  const {getState, actions} = context;
  if (isMeshBusy(context)) return false;
  chooseAnew(context);
  const {isCloudLogin} = cloudFlags(getState());
  const {user_mesh_name, user_mesh_pwd} = keysOfSerial(serial, {config});
  say('UpdatingMeshSetting');
  try {
    await storeNetwork(context, `mesh${newMeshId(getState().device)}`, {
      appKey: string2HexString(user_mesh_name),
      netKey: string2HexString(user_mesh_pwd),
      meshSn: serial,
      // Else it is not offered where networks are switched without an account.
      ...(!isCloudLogin && {createType: 'offlineCreated'}),
    });
  } catch {
    say('MeshSettingNotUpdated');
    return false;
  }
  if (isCloudLogin) actions.updateDisGroup({});
  if (isMacAddress(serial)) say('PleaseLetAppClaimThisGatewayToo', {ms: LONGER_MS});
  else say('MeshSettingUpdated');
  return true;
}
