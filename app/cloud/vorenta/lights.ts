// Single lamps.

import type {MeshModule} from '../../common/meshModule';
import {checkNodeIsLaserLight} from '../../common/nodeKinds';
import {isKnownOn, type OnlineEntry} from '../../common/onlineQueries';
import type {ControlledNode, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {command} from '../../mesh/orders/command';
import type {LampOrder} from '../../mesh/orders/types';
import type {Callbacks} from '../../store/commonActions';
import {outcome} from '../../store/outcome';
import type {Actions} from '../actions';
import type {LightControl} from '../services/meshService';
import {levelOrHalf} from './areas';
import {laserEnsureStart, laserRawDataTransArray} from './laser';
import {channelLevels, lampOrder, levelsMessage} from './levels';
import {messageTo} from './messages';
import {goesByCloud, ifServerTakesTransitions, mayOrder, type Road} from './roadChoice';

/** The callbacks hear what the server has answered; over the mesh `rejected` gets the text of a failure. */
interface NodeControl extends Road, Callbacks {
  actions: Actions;
  /** the lamp as it shall be */
  node: ControlledNode;
  meshModule: MeshModule;
  isCloudLogin?: boolean;
  /** the lamps as they are */
  meshFetched?: readonly MeshNode[];
  meshOnline?: readonly OnlineEntry[];
}

/**
 * `onOff` and `level` travel separately, so the server also gets the level of a lamp that is
 * switched off.
 */
const requestOf = ({node}: NodeControl): LightControl => ({
  node,
  lightId: Number(node.id),
  onOff: !!node.o,
  level: node.l,
  levels: node.cl,
  transitionTime: ifServerTakesTransitions(node.d),
});

export const asyncCtrlLight = (actions: Actions, request: LightControl): Promise<unknown> =>
  outcome(actions.ctrlLight, request);

async function orderFor({node, meshModule}: NodeControl, level: number): Promise<LampOrder> {
  // The record's `c` comes first, then the number of its `cl` entries, then one. With `c` unset
  // and `cl` [30, 70] the order is made for two channels; a `c` of 0 counts as unset.
  const levels = channelLevels({level, ratios: node.cl, channels: node.c || node.cl?.length || 1});
  if (!config.laserTT || !checkNodeIsLaserLight({node})) {
    return lampOrder(meshModule, levels, levelsMessage(node.a, levels, node.d), node.d);
  }
  const bytes = await laserRawDataTransArray(levels);
  // The bytes come as one run: the first 16 go out as `ciphertext`, whatever follows as `iv`.
  const cipher = {ciphertext: bytes.slice(0, 16), iv: bytes.slice(16)};
  return lampOrder(meshModule, levels, messageTo(node.a, 'VD_NODE_LASER_LEVELS_SET', cipher));
}

/** The phone knows how its lamps are set, and the server hears of it. */
export function noteLamp({node, actions, isCloudLogin}: Pick<NodeControl, 'node' | 'actions' | 'isCloudLogin'>): void {
  const {m, l, cl, d} = node;
  actions.saveMeshNodes([{m, l, cl, d}]);
  // The phone's own record is written with or without a login. The server is told only under a
  // login, and only of a lamp with an `id`.
  if (isCloudLogin && node.id) actions.updateOneNode({node, isCloud: true, isNoted: true});
}

/** What lamps do, as far as it is known, in the form of a report. */
export const lightsNow = (lamps: readonly MeshNode[], online: readonly OnlineEntry[] = []) => {
  // Of several entries with the same `macAddress` the last one counts. A lamp without an entry is
  // judged with `undefined` in its place.
  const entries = new Map(online.map((entry) => [entry.macAddress, entry]));
  return lamps.map((lamp) => ({macAddress: lamp.m, isOn: isKnownOn(lamp, entries.get(lamp.m))}));
};

async function shineOverMesh(request: NodeControl, level: number): Promise<boolean> {
  const {node, actions, meshModule, meshFetched = [], meshOnline, rejected} = request;
  if (!mayOrder(request)) return false;
  // Picked out before the order is sent, because `takeBack` restores from it. Without
  // `meshFetched` it is empty, and nothing is restored.
  const before = meshFetched.filter(({m}) => m === node.m);
  await laserEnsureStart(request);
  const lamp = await orderFor(request, level);
  return command(meshModule, {address: node.a, lamps: [lamp], messages: [lamp.send]}, [node], {
    note: () => {
      noteLamp(request);
      actions.addMeshNodesOnline([{macAddress: node.m, isOn: lamp.isOn}]);
    },
    takeBack() {
      // The spread keeps `isCloudLogin`, so under a login the server gets the old settings back
      // too. This `lamp` is a record and hides the order of the same name.
      for (const lamp of before) noteLamp({...request, node: lamp});
      actions.addMeshNodesOnline(lightsNow(before, meshOnline));
    },
    rejected,
  });
}

/**
 * On the cloud road this waits for the server: true after its answer, false after a refusal, which
 * does not reject the promise. On the mesh road the result is that of `command`, or false when
 * `mayOrder` says no.
 */
export function changeNodePower(request: NodeControl): Promise<boolean> {
  const {node, actions, resolved, rejected} = request;
  // Off is sent as level 0: `o` 0 with `l` 80 gives 0, while `o` 1 sends `l` through
  // `levelOrHalf`.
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

/**
 * Unlike in `changeNodePower`, true on the cloud road means only that the request was handed over.
 * The answer or refusal reaches just the callbacks.
 */
export async function changeNodeBrightness(request: NodeControl): Promise<boolean> {
  const {node, actions, resolved, rejected} = request;
  if (!goesByCloud(request, node)) return shineOverMesh(request, levelOrHalf(node.l));
  actions.ctrlLight({...requestOf(request), resolved, rejected});
  return true;
}
