// A mesh that another phone has handed over by a QR code. Nothing changes here until its record has been checked and the
// user has agreed.

import {exchange} from '../cloud/exchange';
import type {NetworkContext} from '../cloud/networks/context';
import {storeNetwork} from '../cloud/networks/createMesh';
import {chooseAnew, isMeshBusy, openMesh} from '../cloud/networks/openMesh';
import {replaceMeshSetting} from '../common/meshHandOver';
import {isSoundShare, type MeshShareRecord, ownPlaceIn} from '../common/meshShare';
import {networkKey} from '../common/networkKey';
import {TooLongAnswer} from '../platform/http/request';
import type {HttpAnswer} from '../platform/http/types';
import {cloudFlags} from '../store/cloudFlags';
import {asRecord} from '../store/device/input';
import {currentMesh} from '../store/device/meshes';
import {viewOf} from '../store/view';
import {string2HexString} from '../utils/hex';
import {LOG} from '../utils/log';
import {generateRandomNumber} from '../utils/randomValues';
import {createDriverChoice} from './driverChoice';

const READ_MS = 60_000;
/** some ten thousand lamps */
const MOST_BYTES = 16_000_000;

/** What is wrong, as the key of its text. */
type ShareProblem = 'QRCodeRecognizeFail' | 'InvalidQRCode' | 'NetworkError';

async function recordIn(answer: HttpAnswer): Promise<unknown> {
  if (answer.status < 200 || answer.status > 299) throw new Error(`The shared mesh was answered by ${answer.status}.`);
  return answer.json();
}

/** Reads the mesh that the code leads to. */
export async function readShare(code: string): Promise<MeshShareRecord | ShareProblem> {
  let link: unknown;
  try {
    link = asRecord<{ipfsLink: string}>(JSON.parse(code)).ipfsLink;
  } catch {
    return 'QRCodeRecognizeFail';
  }
  if (typeof link !== 'string' || !/^https:\/\/./i.test(link)) return 'InvalidQRCode';
  try {
    const record = await exchange(link, {mostBytes: MOST_BYTES}, recordIn, {timeoutMs: READ_MS, isWanted: () => true});
    return isSoundShare(record) ? record : 'InvalidQRCode';
  } catch (failure) {
    LOG.warn('The shared mesh could not be read:', failure);
    return failure instanceof TooLongAnswer ? 'InvalidQRCode' : 'NetworkError';
  }
}

/** Opens the mesh that is to become the shared one: that with its keys, else the current one, else a new one. */
async function choosePlace(context: NetworkContext, {meshName, meshPwd}: MeshShareRecord): Promise<void> {
  const state = context.getState();
  const {ndata} = state.device;
  const mesh = currentMesh(state.device);
  const hasKeys = (one = mesh) => one?.c_client_config.user_mesh_pwd === meshPwd;
  const same = hasKeys() ? mesh : ndata.find((one) => one.sn && hasKeys(one));
  if (same && same !== mesh) openMesh(context, networkKey(same));
  // The phone's local mesh is no network that the pages list, and what a server knows it would bring back.
  if (same || (mesh?.sn && !mesh.cloudId)) return;
  await storeNetwork(context, `Mesh${generateRandomNumber(6)}`, {
    appKey: string2HexString(meshName),
    netKey: string2HexString(meshPwd),
    createType: cloudFlags(state).isCloudLogin ? 'onlineCreated' : 'offlineCreated',
  });
}

/** The keys, devices and groups of the shared mesh take the place of those of the current one. False while that cannot be. */
export async function takeShare(context: NetworkContext, share: MeshShareRecord): Promise<boolean> {
  const {getState, actions} = context;
  if (isMeshBusy(context)) return false;
  chooseAnew(context);
  await choosePlace(context, share);
  const view = () => viewOf(getState());
  const {mesh} = view();
  if (!mesh) return false;
  actions.replaceMeshSetting({...share, ...ownPlaceIn(share, mesh)});
  // It may be a mesh of other products.
  createDriverChoice({view, actions})();
  const {meshModule} = getState().device;
  if (!meshModule) return true;
  // The store knows of no connection any more, and the phone may have been in this very mesh.
  meshModule.idleMode({disconnect: true});
  replaceMeshSetting({mesh: view().mesh, meshModule});
  return true;
}
