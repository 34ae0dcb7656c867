// A new mesh network. Under a login the server makes it and its keys, and registers the phone as its first node; without
// one the phone does all of it alone.

import {networkKey, placeOfNetwork} from '../../common/networkKey';
import {newGroupState} from '../../common/newGroup';
import {genNamePwd} from '../../common/newMesh';
import {joinNewNetwork} from '../../common/phoneRegistration';
import type {MeshConfig} from '../../common/records';
import {config} from '../../configs/config';
import {settings} from '../../configs/settings';
import {cloudFlags} from '../../store/cloudFlags';
import {asRecord} from '../../store/device/input';
import {without} from '../../store/device/keep';
import {allGroupOf, listedMeshes, validMeshes} from '../../store/device/meshes';
import {outcome} from '../../store/outcome';
import type {RootState} from '../../store/rootReducer';
import {failureText, isUnanswered, serverFailure} from '../../store/serverFailure';
import {eventEmitter} from '../../utils/eventEmitter';
import {hexString2String, string2HexString} from '../../utils/hex';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import type {MeshConfigChange} from '../actions/changes';
import {session} from '../session';
import {requests} from '../vorenta/requests';
import type {NetworkContext} from './context';
import {chooseAnew, completeOpenMesh, isMeshBusy, openMesh} from './openMesh';

const log = LOG.extend('DEVICES');

const TOLD_MS = 3000;
/** the phone's address in a network that it has made alone */
const FIRST_ADDRESS = 1;
const KEY = /^[\dA-F]{32}$/i;

interface NewNetwork
  extends Pick<
    MeshConfigChange,
    'cloudId' | 'createType' | 'meshAddressOfApp' | 'idOfGroupAll' | 'notReplaceMeshSetting'
  > {
  /** 32 hex digits each */
  appKey: string;
  netKey: string;
  /** in place of the network key */
  meshSn?: string;
}

function whyNotMade(failure: unknown): string {
  return failureText(failure, {timeout: 'CreateMeshRequestOnServerTimeout', other: 'NetworkLinkError'});
}

/** The network stays without the phone's registration: the runtime asks for an address again later. */
function tellOfPhone(failure: unknown): void {
  log.warn('The phone was not registered in its new network:', failure);
  const {error} = serverFailure(failure);
  if (error) say(error, {isError: true, ms: TOLD_MS});
}

/** The last answer was lost under this login: the server may have made that network all the same. */
let isUnsure = () => false;

async function makeOnServer(name: string): Promise<NewNetwork | undefined> {
  const isSameLogin = session();
  try {
    const answer = await requests.fetchPostCreateMesh({name});
    const {networkId: cloudId, appKey = '', netKey = ''} = asRecord<typeof answer>(answer);
    if (!cloudId || !KEY.test(appKey) || !KEY.test(netKey)) throw new Error('The answer holds no network.');
    const meshAddressOfApp = await joinNewNetwork(requests, cloudId, tellOfPhone);
    return isSameLogin() ? {appKey, netKey, cloudId, createType: 'onlineCreated', meshAddressOfApp} : undefined;
  } catch (failure) {
    log.warn('The server has made no network:', failure);
    if (!isSameLogin()) return undefined;
    say(whyNotMade(failure), {isError: true, ms: TOLD_MS});
    if (isUnanswered(failure)) {
      isUnsure = isSameLogin;
      eventEmitter.emit('ReportsMissed', {toleratedMs: 0});
    }
    return undefined;
  }
}

function makeHere(): NewNetwork {
  const {user_mesh_name, user_mesh_pwd} = genNamePwd({config});
  return {
    appKey: string2HexString(user_mesh_name),
    netKey: string2HexString(user_mesh_pwd),
    createType: 'offlineCreated',
    meshAddressOfApp: FIRST_ADDRESS,
  };
}

/** Above all numbers in use: meshes are stored under them. */
export const newMeshId = ({ndata, current}: RootState['device']) =>
  ndata.reduce((next, {id}) => Math.max(next, id + 1), current + 1);

/** Without a server the groups of one mesh are those of all: a new one begins with them. */
function groupSource({getState}: NetworkContext): MeshConfig | undefined {
  const state = getState();
  const {isCloudLogin} = cloudFlags(state);
  if (isCloudLogin || !config.modifyGroupCrossMeshsInLocalControl) return undefined;
  // Groups of another login have numbers that mean others on the server of this one.
  const own = listedMeshes(validMeshes(state.device.ndata, {...state.device, isCloudLogin}));
  const others = own.filter(({id}) => id !== 0);
  return others.find((mesh) => allGroupOf(mesh)?.id) ?? others[0];
}

function copyGroups({getState, actions}: NetworkContext, {b_screen_groups}: MeshConfig): void {
  const {meshModule} = getState().device;
  if (!meshModule) return;
  // What is left out stays as it is in the other meshes, which get this record too.
  const fresh = without(newGroupState(), ['hasActiveLink', 'transitionTime']);
  b_screen_groups
    .filter(({is_all_group}) => !is_all_group)
    .forEach(({id, name, location_image}, index) => {
      const group = {
        ...fresh,
        ...(id && {id}),
        name,
        location_image,
        group_address: meshModule.GROUP_ADDRESS_MIN + 1 + index,
      };
      actions.saveMeshGroup(group, true);
    });
}

/** Keeps the network next to those that the phone has. */
export const storeNetwork = (
  {getState, actions}: NetworkContext,
  name: string,
  {appKey, netKey, meshSn = netKey, ...rest}: NewNetwork,
) =>
  outcome(actions.saveMeshConfig, {
    ...rest,
    needPushNewMesh: true,
    meshId: newMeshId(getState().device),
    meshSn,
    meshConfig: {
      name,
      location_image: 'agent/8/logo.png',
      agent_mesh_name: settings.factoryMeshName,
      agent_mesh_pwd: settings.factoryMeshPassword,
      user_mesh_name: hexString2String(appKey),
      user_mesh_pwd: hexString2String(netKey),
    },
  });

/** The network that the server has made although its answer was lost. Nobody has had that name before. */
async function findMade({getState, actions}: NetworkContext, name: string): Promise<MeshConfig | undefined> {
  await outcome(actions.updateDevices, {});
  isUnsure = () => false;
  return listedMeshes(getState().device.ndata).find(({c_client_config}) => c_client_config.name === name);
}

/**
 * Makes the new network the current mesh, unless the user has chosen another one meanwhile. Tells the user when that fails,
 * and gives false; then nothing is stored.
 */
export async function createMesh(context: NetworkContext, name: string): Promise<boolean> {
  const {getState, actions} = context;
  if (isMeshBusy(context)) return false;
  const isWanted = chooseAnew(context);
  const {isCloudLogin} = cloudFlags(getState());
  if (isCloudLogin && isUnsure()) {
    try {
      const made = await findMade(context, name);
      if (made && isWanted()) openMesh(context, networkKey(made));
      if (made) return completeOpenMesh(context).then(() => true);
    } catch {
      // The store has told why.
      return false;
    }
  }
  const network = isCloudLogin ? await makeOnServer(name) : makeHere();
  if (!network) return false;
  const key = hexString2String(network.netKey);
  if (placeOfNetwork(getState().device.ndata, key) >= 0) {
    if (isWanted()) openMesh(context, key);
    return true;
  }
  const source = groupSource(context);
  await storeNetwork(context, name, {
    ...network,
    idOfGroupAll: allGroupOf(source)?.id,
    // A claim may have begun while the server was at work.
    notReplaceMeshSetting: !isWanted() || getState().device.meshConfiging,
  });
  if (isCloudLogin) actions.updateDisGroup({});
  else if (source) copyGroups(context, source);
  return true;
}
