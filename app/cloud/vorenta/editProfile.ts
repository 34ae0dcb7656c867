// The driver profile of a lamp in the hands of a user: it is read, shown in a dialog, written, and then the app goes by its
// channel count.

import type {DriverProfile} from '../../common/driverProfile';
import {canModifyDriverType, getMaxChannelByDriverType} from '../../common/driverTypes';
import {getGroupOfNode} from '../../common/groupQueries';
import type {MeshModule} from '../../common/meshModule';
import {checkNodeIsLaserLight} from '../../common/nodeKinds';
import {refusesEdits} from '../../common/readOnlyMesh';
import type {MeshNode} from '../../common/records';
import {t} from '../../configs/t';
import type {TextKey} from '../../i18n';
import {reasonText} from '../../mesh/driverFailure';
import {alerts} from '../../platform/alerts';
import type {RootState} from '../../store/rootReducer';
import {viewOf} from '../../store/view';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import {sleepMs} from '../../utils/timing';
import type {Actions} from '../actions';
import {Outdated} from '../exchange';
import {getNodeProfileCfg, saveProfile2NodeAndGroup, setNodeProfileCfg} from './profiles';

/** What the dialog is opened with. */
export interface ProfileToEdit {
  profile: DriverProfile;
  title: string;
  maxChannel: number;
  canModifyDriverType: boolean;
  disableModifyChannel: boolean;
  /** Hears of a changed profile, and gives whether the lamp has taken it. */
  saveCb(profile: DriverProfile): Promise<boolean>;
}

export interface ProfileOwner {
  getState(): RootState;
  actions: Actions;
  node: MeshNode;
}

const SERVER_MS = 9000;
const NODE_MS = 7000;
/** until a lamp has found out how many channels its driver has */
const DETECTING_MS = 3000;

/** Everything as it stands when a message goes out: the user may take long over the dialog. */
export function requestOf({getState, actions, node}: ProfileOwner) {
  const {device, mesh, nodesFetched, isCloudLogin, isCloudCtrl} = viewOf(getState());
  const current = nodesFetched.find(({m}) => m === node.m) ?? node;
  return {
    actions,
    mesh,
    isCloudLogin,
    isCloudCtrl,
    connected: device.connected,
    connectMeshAddress: device.connectMeshAddress,
    meshModule: device.meshModule as MeshModule,
    group: getGroupOfNode({meshs: mesh && [mesh], node: current}),
    node: current,
    msTimeout: isCloudCtrl ? SERVER_MS : NODE_MS,
  };
}

/** `other`: said of a server that gives no reason */
function tell(failure: unknown, other: TextKey, about: string): void {
  LOG.extend('DEVICES').warn('Driver profile:', failure);
  // It was told already, or concerns nobody any more.
  if (failure instanceof Outdated || (failure instanceof Error && !failure.message)) return;
  const text = reasonText(failure, {
    timeout: 'InquireDeviceOnServerTimeout',
    other,
  });
  say(text, {isError: true, about});
}

/** A lamp that has just begun to detect its driver tells the right channel count only later. */
async function takeOver(owner: ProfileOwner, profileCfg: DriverProfile, wasDetecting: boolean): Promise<void> {
  const request = requestOf(owner);
  if (wasDetecting || !profileCfg.autoDetect) {
    await saveProfile2NodeAndGroup({...request, profileCfg});
    return;
  }
  // It restarts, and the phone's link into the mesh goes with it.
  if (!request.isCloudCtrl && request.connectMeshAddress === request.node.a) {
    alerts.alert(t('Remind'), t('NewProfileSettedToAvoidWrongChannelsCountYouShouldGetProfileAgainAfterConnected'));
    return;
  }
  say('SettingNewProfileNeedAboud10s', {ms: DETECTING_MS});
  await sleepMs(DETECTING_MS);
  try {
    const {profileCfg: detected} = await getNodeProfileCfg(requestOf(owner));
    if (detected.channel) await saveProfile2NodeAndGroup({...requestOf(owner), profileCfg: detected});
  } catch (failure) {
    LOG.extend('DEVICES').warn('The channels found are not known yet:', failure);
  }
}

/** The lamp has it; the records and the server follow. */
async function followUp(owner: ProfileOwner, profileSaved: DriverProfile, wasDetecting: boolean): Promise<void> {
  const request = requestOf(owner);
  const {isCloudLogin, isCloudCtrl} = request;
  try {
    await takeOver(owner, profileSaved, wasDetecting);
    // The lamp has no gateway through which the server would hear of it.
    if (isCloudLogin && !isCloudCtrl && request.node.id) {
      await setNodeProfileCfg({...request, profileSaved, isCloudCtrl: true});
    }
  } catch (failure) {
    tell(failure, 'UpdateDeviceOnServerFailed', request.node.n);
  }
}

async function save(owner: ProfileOwner, profileSaved: DriverProfile, wasDetecting: boolean): Promise<boolean> {
  const request = requestOf(owner);
  if (refusesEdits(request.mesh, request.isCloudLogin)) return false;
  try {
    // What was not sent is not in the lamp either.
    if ((await setNodeProfileCfg({...request, profileSaved})) === false) return false;
  } catch (failure) {
    tell(failure, 'UpdateDeviceOnServerFailed', request.node.n);
    return false;
  }
  void followUp(owner, profileSaved, wasDetecting);
  return true;
}

/** of the lamp whose profile the user wants to see */
let latest: object | undefined;

/**
 * Reads the profile and opens the dialog with it; tells the user when it cannot be had. He may go on meanwhile: `show` looks
 * whether he is still there, and of several lamps the last one counts.
 */
export async function editProfile(owner: ProfileOwner, show: (request: ProfileToEdit) => void): Promise<void> {
  const request = requestOf(owner);
  const {node, msTimeout} = request;
  const own = {};
  latest = own;
  say('GettingProfile', {ms: msTimeout, about: node.n});
  try {
    const {profileCfg} = await getNodeProfileCfg(request);
    if (latest !== own) return;
    // Takes the place of the text before at once.
    say('Success', {ms: 1});
    const {channel, driverType, autoDetect} = profileCfg;
    if (channel && channel !== node.c) await saveProfile2NodeAndGroup({...requestOf(owner), profileCfg});
    show({
      profile: profileCfg,
      title: node.n,
      maxChannel: getMaxChannelByDriverType({driverType}),
      canModifyDriverType: canModifyDriverType({node}),
      disableModifyChannel: checkNodeIsLaserLight({node}),
      saveCb: (profileSaved) => save(owner, profileSaved, !!autoDetect),
    });
  } catch (failure) {
    if (latest === own) tell(failure, 'NetworkLinkError', node.n);
  }
}
