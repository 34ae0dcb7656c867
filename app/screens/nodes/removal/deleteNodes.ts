// Before devices are deleted the user is asked, and effects that run over several of them are ended.

import {forgetNode, removeFromServer} from '../../../cloud/vorenta/removal';
import {getModelIdStringType} from '../../../common/nodeKinds';
import {refusesEdits} from '../../../common/readOnlyMesh';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {cascadeSwitch} from '../../../effects/cascade';
import {alerts} from '../../../platform/alerts';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {getCascadedInfo, getNodesOn} from '../groups/cascades';
import type {ListContext} from '../list/context';

/**
 * Time between switching the cadence off and the first commands that undo cascades.
 */
const CADENCE_ENDS_MS = 1000;

/** Forgets what is ticked without a word to the devices, which keep the keys of the mesh. */
export async function forceDelMeshNode(context: ListContext): Promise<void> {
  const {view, actions, own, props} = context;
  const {mesh, isCloudLogin} = view();
  const chosen = context.selected() as readonly MeshNode[];
  if (!chosen.length) return say('SelectAOrMore');
  // Ends without a message, and the ticks stay.
  if (!props().isClaimed || refusesEdits(mesh, isCloudLogin)) return;
  const {meshModule} = view().device;
  async function forget(nodes: readonly MeshNode[]): Promise<void> {
    // One node after the other, each awaited before the next is forgotten.
    for (const node of nodes) await forgetNode({actions, meshModule}, node, {isToLeave: false, isCloudLogin});
  }
  if (!isCloudLogin) await forget(chosen);
  else {
    // Nodes without an id are not sent to the server; they are forgotten locally at the end.
    const known = chosen.filter(({id}) => id !== undefined);
    const isSensor = (node: MeshNode) => getModelIdStringType({node}) === 'sensor';
    // A server call takes one node type, so the choice is split. Each part stands for itself: if
    // the sensors are refused, the lights can still go.
    const parts = [
      {nodeType: 'sensor', nodes: known.filter(isSensor)},
      {nodeType: 'light', nodes: known.filter((node) => !isSensor(node))},
    ] as const;
    for (const {nodeType, nodes} of parts) {
      if (!nodes.length) continue;
      const problem = await removeFromServer(mesh?.cloudId, nodes, nodeType);
      // A refused part keeps its nodes here, so the list does not lose what the server still has.
      if (problem) say(problem, {isError: true});
      else await forget(nodes);
    }
    await forget(chosen.filter(({id}) => id === undefined));
  }
  // Clears the ticks even where the server refused, so another try needs ticking again.
  own.set({selected: []});
}

const questions = {
  force: 'ForceDeleteDeviceInfoWithoutUnbindAndIfYouStillKeepPowerSupplyTheBluetoothConnectionWillBeUnstable',
  release: 'UnbindDeviceAndDeleteDeviceInfo',
} as const;

/** `release` is the run that tells the devices. */
export function deleteNode(context: ListContext, force: boolean, release: () => Promise<void>) {
  const {view, actions, props} = context;
  if (!context.selected().length) return say('SelectAOrMore');
  const {mesh, isCloudLogin} = view();
  if (refusesEdits(mesh, isCloudLogin)) return;

  /** Strings that are off show nothing together. A forced deletion reaches them no more, whatever they are. */
  const cascades = () => {
    // Read at each call, once for the question and again after Confirm. What is ended is therefore
    // what is ticked and switched on by then, not what it was when the question appeared.
    const nodes = context.selected();
    const on = getNodesOn(context, nodes);
    return on.length ? getCascadedInfo(context, force ? nodes : on) : {groupNames: [], nodesList: []};
  };

  async function confirmed(): Promise<void> {
    const {nodesList} = cascades();
    const {meshModule} = view().device;
    // A release ends a running cadence in any case, as its commands go to the devices. A forced
    // deletion does so only if there are cascades to undo.
    if (props().sceneCadenceOn && (nodesList.length || !force)) {
      actions.saveScene({sceneCadenceOn: false});
      await sleepMs(CADENCE_ENDS_MS);
    }
    // The lists are undone one at a time, and before the deletion, while the nodes are still
    // known. Without a mesh module this step is skipped and the deletion goes on.
    for (const nodes of nodesList) {
      if (meshModule) await cascadeSwitch({meshModule, nodes: nodes as MeshNode[], toOn: false, forceOff: true});
    }
    await (force ? forceDelMeshNode(context) : release());
  }

  // Worked out before the alert, so that it can name the groups. With no groups the hint is left
  // out.
  const {groupNames} = cascades();
  const which = `${t('Group')}[${groupNames.join(',')}]`;
  const hint = `(${t('WillTryDiscascade')}${force ? ' ' : t(' OperationToOnline ')}${which})`;
  // Returns as soon as the alert is up. Nothing is switched or deleted before Confirm, and Cancel
  // changes nothing.
  alerts.alert(t('Remind'), `${t(questions[force ? 'force' : 'release'])}${groupNames.length ? hint : ''}`, [
    {text: t('Cancel')},
    {text: t('Confirm'), onPress: () => void confirmed()},
  ]);
}
