/*
 * Takes a typed name through the checks and `updateOnServer` before touching the store and the
 * page's list, so a refused name changes nothing on the phone.
 */
import {goesByCloud} from '../../../cloud/vorenta/roadChoice';
import {checkNodeIsLight} from '../../../common/nodeKinds';
import {refusalOfNodeName} from '../../../common/nodeName';
import type {MeshNode} from '../../../common/records';
import {refuse} from '../../../utils/say';
import {homeState} from '../shared/homeState';
import type {LightsContext} from './tellLight';
import {updateOnServer} from './updateOnServer';

/** Tells whether the light has the name now; if not, the user has read why. */
export async function rename(context: LightsContext, light: MeshNode, typed: string): Promise<boolean> {
  const {getState, actions, mirror} = context;
  const home = homeState(getState());
  const name = typed.trim();
  // "Lamp 1 " typed for "Lamp 1" is the same name after trimming: done, with no request.
  if (name === light.n) return true;
  const others = home.meshFetched.filter((node) => checkNodeIsLight({node}) && node.m !== light.m);
  const refusal = refusalOfNodeName(name, others);
  if (refusal) {
    refuse(refusal);
    return false;
  }
  // Anything but true is a failure, and the old name stays.
  if ((await updateOnServer(home, light, {name})) !== true) return false;
  actions.saveMeshNode({m: light.m, n: name, isOnServer: goesByCloud(home, light)});
  mirror({...light, n: name});
  return true;
}
