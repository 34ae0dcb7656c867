// Single lamps.

import type {MeshCommand, MeshModule} from '../../common/meshModule';
import {checkNodeIsLaserLight} from '../../common/nodeKinds';
import type {ControlledNode} from '../../common/records';
import {config} from '../../configs/config';
import type {Callbacks} from '../../store/commonActions';
import {outcome} from '../../store/outcome';
import type {Actions} from '../actions';
import type {LightControl} from '../services/meshService';
import {levelOrHalf} from './areas';
import {laserEnsureStart, laserRawDataTransArray} from './laser';
import {channelLevels, levelsMessage, sendLevels} from './levels';
import {messageTo} from './messages';
import {goesByCloud, hasLink, ifServerTakesTransitions, type Road} from './roadChoice';

/** The callbacks hear what the server has answered; over the mesh the result tells everything. */
export interface NodeControl extends Road, Callbacks {
  actions: Actions;
  /** the lamp as it shall be */
  node: ControlledNode;
  meshModule: MeshModule;
  isCloudLogin?: boolean;
  /** ms until the store takes over what the server has accepted */
  actionDelayMsInRedux?: number;
}

const requestOf = ({node, actions, actionDelayMsInRedux = 0}: NodeControl): LightControl => ({
  node,
  actionDelayMsInRedux,
  actions,
  lightId: Number(node.id),
  onOff: !!node.o,
  level: node.l,
  levels: node.cl,
  transitionTime: ifServerTakesTransitions(node.d),
});

export const asyncCtrlLight = (actions: Actions, request: LightControl): Promise<unknown> =>
  outcome(actions.ctrlLight, request);

async function messageFor({node}: NodeControl, level: number): Promise<MeshCommand> {
  const shine = {level, ratios: node.cl, channels: node.c || node.cl?.length || 1};
  if (!config.laserTT || !checkNodeIsLaserLight({node})) return levelsMessage(node.a, shine, node.d);
  const bytes = await laserRawDataTransArray(channelLevels(shine));
  return messageTo(node.a, 'VD_NODE_LASER_LEVELS_SET', {ciphertext: bytes.slice(0, 16), iv: bytes.slice(16)});
}

async function shineOverMesh(request: NodeControl, level: number, repeats?: number): Promise<boolean> {
  const {node, actions, meshModule, isCloudLogin} = request;
  if (!hasLink(request)) return false;
  await laserEnsureStart(request);
  const isNewest = await sendLevels(meshModule, node.a, [await messageFor(request, level)], repeats);
  if (isNewest && isCloudLogin && node.id) actions.updateOneNode({node, isCloud: true});
  return true;
}

export function changeNodePower(request: NodeControl): Promise<boolean> {
  const {node, actions, resolved, rejected} = request;
  if (!goesByCloud(request, node)) return shineOverMesh(request, node.o ? levelOrHalf(node.l) : 0);
  return asyncCtrlLight(actions, requestOf(request)).then(
    (answer) => {
      resolved?.(answer);
      return true;
    },
    (reason) => {
      rejected?.(reason);
      return false;
    },
  );
}

/** A lamp can be asked whether it is on, but not how brightly it shines. */
const REPEATS = 2;

export async function changeNodeBrightness(request: NodeControl): Promise<boolean> {
  const {node, actions, resolved, rejected} = request;
  if (!goesByCloud(request, node)) return shineOverMesh(request, levelOrHalf(node.l), REPEATS);
  actions.ctrlLight({...requestOf(request), resolved, rejected});
  return true;
}
