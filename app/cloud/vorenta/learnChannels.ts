import {parseBusNodeAddress} from '../../common/busNodes';
import type {MeshNode} from '../../common/records';
import {isLightString} from '../../mesh/sigMesh/lightStringNodes';
import type {MeshView} from '../../store/view';
import {LOG} from '../../utils/log';
import {say} from '../../utils/say';
import {sleepMs} from '../../utils/timing';
import type {Actions} from '../actions';
import {knowsChannels, withChannels} from './channels';
import {askForChannels} from './profiles';
import {requests} from './requests';

const ADDING_MS = 15_000;

interface Learner {
  actions: Actions;
  view(): MeshView;
  /** The node as the mesh has it now. */
  current(node: MeshNode): MeshNode;
}

/**
 * Levels are sent for each channel of a lamp, so their number must be known before it is controlled in a group. Gives the
 * node with its channels, or nothing when they could not be had.
 */
export async function learnChannels({actions, view, current}: Learner, node: MeshNode): Promise<MeshNode | undefined> {
  const {isCloudLogin, isCloudCtrl, device} = view();
  const {connected, meshModule} = device;
  // Lamps on the bus of a gateway have one, and cannot be asked.
  if (knowsChannels(node) || parseBusNodeAddress(node.a)) return node;
  if (!meshModule) return undefined;
  // Light strings have no channels, and answer no such question.
  if (isLightString(meshModule, node.t)) return node;
  let known: MeshNode | undefined;
  try {
    const profileCfg = await askForChannels({actions, node, connected, isCloudCtrl, meshModule});
    if (profileCfg.channel) {
      known = withChannels(current(node), profileCfg.channel);
      actions.saveMeshNode(known);
    } else say('NoChannelAmountInThisDevice', {about: node.n});
    if (known && isCloudLogin && !isCloudCtrl) {
      const chnCfg = {chn: known.cl, chnMaxLimit: known.cm, chnSumLimit: known.cs};
      requests.fetchPutUpdateNode({lightId: node.id, chnCfg, profileCfg}).catch(() => undefined);
    }
  } catch (failure) {
    LOG.extend('UTILS').warn(`The channels of ${node.m} are not known:`, failure);
    say('ChannelAmountGetFailedPleaseTryAgain', {about: node.n});
  }
  await sleepMs(meshModule.DELAY_MS_COMMAND);
  say('Adding', {ms: ADDING_MS});
  return known;
}
