import type {Actions} from '../../../cloud/actions';
import {goesByCloud, ifServerTakesTransitions} from '../../../cloud/vorenta/roadChoice';
import type {MeshNode} from '../../../common/records';
import {cancelPending, pendingLights} from '../../../store/device/debounce';
import type {HomeState} from '../shared/homeState';
import {updateOnServer} from './updateOnServer';

/** Makes how the light is set now its configuration. */
export async function keepSettings(actions: Actions, home: HomeState, node: MeshNode): Promise<true | string> {
  const online = home.meshOnline.find(({macAddress}) => macAddress === node.m);
  // An older answer that still waits would undo this one.
  if (goesByCloud(home, node)) cancelPending(pendingLights, Number(node.id));
  const result = await updateOnServer(home, node, {
    chnCfg: {chn: node.cl, chnMaxLimit: node.cm, chnSumLimit: node.cs},
    level: node.l,
    ...(online && {onOff: !!online.isOn}),
    transitionTime: ifServerTakesTransitions(node.d),
  });
  if (result === true) actions.saveMeshNode(node);
  return result;
}
