/*
 * Sends a light's channels, level, power and transition time to the server as its configuration,
 * and saves the record in the store only if that succeeded.
 */
import type {Actions} from '../../../cloud/actions';
import {ifServerTakesTransitions} from '../../../cloud/vorenta/roadChoice';
import type {MeshNode} from '../../../common/records';
import type {HomeState} from '../shared/homeState';
import {updateOnServer} from './updateOnServer';

/** Makes how the light is set now its configuration. */
export async function keepSettings(actions: Actions, home: HomeState, node: MeshNode): Promise<true | string> {
  // Without an online entry `onOff` is left out, so a lamp of unknown power is not declared off.
  const online = home.meshOnline.find(({macAddress}) => macAddress === node.m);
  const result = await updateOnServer(home, node, {
    chnCfg: {chn: node.cl, chnMaxLimit: node.cm, chnSumLimit: node.cs},
    level: node.l,
    ...(online && {onOff: !!online.isOn}),
    transitionTime: ifServerTakesTransitions(node.d),
  });
  if (result === true) actions.saveMeshNode(node);
  return result;
}
