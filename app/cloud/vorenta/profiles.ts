// How the drivers of lamps are set up, and how many channels a lamp has. The channel count goes into the node's record,
// since levels are sent for each channel.

import {type CloudProfile, type DriverProfile, profileCfg2Ascii, profileOfCloud} from '../../common/driverProfile';
import {getNodesInGroup} from '../../common/groupQueries';
import type {MeshModule} from '../../common/meshModule';
import {checkNodeIsFlexModule, getModelIdStringType} from '../../common/nodeKinds';
import type {MeshGroup, MeshNode} from '../../common/records';
import {writeDriverProfile} from '../../mesh/packets/driverProfile';
import {asRecord} from '../../store/device/input';
import {outcome} from '../../store/outcome';
import {isUnanswered} from '../../store/serverFailure';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import type {Actions} from '../actions';
import {channelsIn, knowsChannels, withChannels} from './channels';
import {requireLink} from './deviceInfo';
import {askForProfile, tellProfile} from './replies';
import {askForData, type Patience} from './request';
import {requests} from './requests';
import {goesByCloud, type Road, untilLinked} from './roadChoice';

interface ProfileRequest extends Road, Patience {
  node: MeshNode;
  meshModule: MeshModule;
}

/** What the node, or the server for it, has told; rejects with a `ServerFailure` or another error. */
export async function getNodeProfileCfg(request: ProfileRequest): Promise<{profileCfg: DriverProfile}> {
  const {node, meshModule, msTimeout} = request;
  if (goesByCloud(request, node)) {
    const data = await askForData('lightProfileCfgRequest', {lightId: node.id}, {msTimeout});
    const answer = asRecord<{profileCfg: unknown}>(data);
    return {...answer, profileCfg: profileOfCloud(asRecord<CloudProfile>(answer.profileCfg))};
  }
  await requireLink(request);
  return askForProfile(meshModule, node.a);
}

/** False when nothing was sent; rejects when the profile was not taken. */
export async function setNodeProfileCfg({
  profileSaved: profileCfg,
  ...request
}: ProfileRequest & {profileSaved: DriverProfile}): Promise<unknown> {
  const {node, meshModule, msTimeout} = request;
  const isByCloud = goesByCloud(request, node);
  if (!isByCloud && !(await untilLinked(request))) return false;
  say('SettingNewProfileNeedAboud10s', {ms: 3000});
  if (isByCloud) {
    const items = [{lightIds: [node.id], profileCfg: profileCfg2Ascii({profileCfg})}];
    return askForData('lightsProfileCfgUpdateRequest', {items}, {msTimeout}).catch((failure): never => {
      LOG.extend('UTILS').warn('The profile was not taken:', failure);
      throw failure;
    });
  }
  const bytes = writeDriverProfile(profileCfg);
  return bytes ? tellProfile(meshModule, node.a, bytes) : false;
}

interface ChannelOwner {
  actions: Actions;
  node: MeshNode;
  /** the group that the node is in; another one stays as it is */
  group?: MeshGroup | null;
  isCloudLogin?: boolean;
}

/** Gives the node with the channels that the profile says. */
export async function saveProfile2NodeAndGroup({
  actions,
  profileCfg,
  node,
  group,
  isCloudLogin,
}: ChannelOwner & {profileCfg: DriverProfile}): Promise<MeshNode> {
  // A profile that tells no channels says nothing against those that are known.
  if (!profileCfg.channel) return node;
  const updated = withChannels(node, profileCfg.channel);
  actions.saveMeshNode(updated);
  if (!isCloudLogin || checkNodeIsFlexModule({node})) {
    // Its channels are counted anew, and it keeps its own shares.
    if (group && getNodesInGroup({group, nodesFetched: [node]}).length) actions.saveMeshGroup(group, true);
    return updated;
  }
  const {cl: chn, cm: chnMaxLimit, cs: chnSumLimit} = updated;
  // A refusal costs nothing: the node itself tells the server its profile.
  const isHeard = await requests
    .fetchPutUpdateNode({lightId: node.id, chnCfg: {chn, chnMaxLimit, chnSumLimit}, profileCfg})
    .then(
      () => true,
      (failure) => !isUnanswered(failure),
    );
  // Nor would a server out of reach tell its groups, and the lamp is about to obey all the same.
  if (isHeard) actions.updateDisGroup({});
  return updated;
}

/** The server knows the channels of a flexible module. */
export async function asyncGetFlexModuleChannel(
  actions: Pick<Actions, 'getNodeStaticInfo'>,
  node: MeshNode,
): Promise<{profileCfg: {channel: number}}> {
  const {data} = await outcome(actions.getNodeStaticInfo, {node});
  const {dynamicInfo, profileCfg} = asRecord<{dynamicInfo: unknown; profileCfg: unknown}>(data);
  const channel = dynamicInfo ? channelsIn(profileCfg) : undefined;
  return channel === undefined ? Promise.reject() : {profileCfg: {channel}};
}

const CHANNELS_MS = 9000;

/** The profile of a lamp whose channels are not known. It may tell no number of them either. */
export const askForChannels = async ({
  actions,
  ...request
}: ProfileRequest & Pick<ChannelOwner, 'actions'>): Promise<DriverProfile> => {
  const {profileCfg} = checkNodeIsFlexModule(request)
    ? await asyncGetFlexModuleChannel(actions, request.node)
    : await getNodeProfileCfg({...request, msTimeout: CHANNELS_MS});
  return profileCfg;
};

/**
 * To be called before a lamp is dimmed: asks for its channels once. Nothing when they cannot be learned; with
 * `mayBeUnknown` a lamp that tells no number of them passes as it is.
 */
export async function tryChangeNodeCIfNeeded(
  request: ProfileRequest & ChannelOwner & {mayBeUnknown?: boolean},
): Promise<MeshNode | undefined> {
  const {node} = request;
  if (getModelIdStringType({node}) === 'sensor') return undefined;
  if (knowsChannels(node)) return node;
  const asksServer = checkNodeIsFlexModule({node}) || goesByCloud(request, node);
  // Without a link the user reads that, and not what else it keeps from being known.
  if (!asksServer && !(await untilLinked(request))) return undefined;
  say('ChannelAmountNotGetYetGetting', {ms: 5000});
  try {
    const profileCfg = await askForChannels(request);
    say('Success', {ms: 1});
    if (profileCfg.channel) return await saveProfile2NodeAndGroup({...request, profileCfg});
    if (request.mayBeUnknown) return node;
    say('NoChannelAmountInThisDevice');
  } catch {
    say('ChannelAmountGetFailedPleaseTryAgain', {isError: true});
  }
  return undefined;
}
