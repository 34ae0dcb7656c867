import {VorentaController} from '../../../cloud/vorenta';
import {getModelIdStringType, type NodeKind} from '../../../common/nodeKinds';
import {refusalOfNodeName} from '../../../common/nodeName';
import type {MeshNode} from '../../../common/records';
import {holdRadio} from '../../../mesh/holdRadio';
import {outcome} from '../../../store/outcome';
import {failureText} from '../../../store/serverFailure';
import {say} from '../../../utils/say';
import type {ListContext} from '../list/context';
import {isRemote} from '../list/dialogs';
import type {BindTarget} from '../list/types';

const SERVER_MS = 9000;

/** The id of a node on the server goes by the kind that it has there. */
const idOf = ({id}: MeshNode, kind: NodeKind) => ({typeName: kind, [`${kind}Id`]: id});

/** A remote control steers the group in its first slot. */
async function bind({view, actions}: ListContext, node: MeshNode, name: string, {shortId}: BindTarget): Promise<void> {
  const {meshModule: module} = view().device;
  if (!module) return;
  const {m: macAddress, a: meshAddress} = node;
  const request = {name, macAddress, meshAddress, groupIndex: 0, groupAddress: shortId, groupAddresses: [shortId]};
  await holdRadio({actions}, () =>
    outcome(actions.setNodeGroupAddr, {...request, toDel: false, module}).then(
      () => say('ClaimSuccess'),
      () => say('ClaimFail'),
    ),
  );
}

async function rename({view, actions}: ListContext, edited: MeshNode, name: string): Promise<void> {
  const {nodesFetched, gateways, isCloudCtrl} = view();
  const node = [...nodesFetched, ...gateways].find(({m}) => m === edited.m);
  const tell = (known: MeshNode) =>
    VorentaController.fetchPutUpdateNode({
      ...idOf(known, getModelIdStringType({node: known})),
      name,
      msTimeout: SERVER_MS,
    });
  const keep = () => actions.saveMeshNode({m: edited.m, n: name});

  if (!isCloudCtrl) {
    keep();
    if (node?.id !== undefined) tell(node).catch(() => undefined);
    return;
  }
  if (node?.id === undefined) return say('RenameFailedYouCanRenameLater');
  await tell(node).then(keep, (failure) => {
    const text = failureText(failure, {
      timeout: 'InquireDeviceOnServerTimeout',
      forbidden: 'InquireDeviceApiOnServerIsNotSupported',
      other: 'UpdateLightOnServerFailed',
    });
    say(text, {isError: true, about: edited.n});
  });
}

/** Saves the dialog that renames; a second press waits for the first to end. */
export function createRename(context: ListContext) {
  const {own, view} = context;
  let savingEditDevice = false;

  async function save(): Promise<void> {
    const {node2Edit, nodeName, remoteTarget} = own.get();
    const name = nodeName.trim();
    const node = node2Edit as MeshNode;
    const others = name === node.n ? [] : view().nodesFetched.filter(({m}) => m !== node.m);
    const refusal = refusalOfNodeName(name, others);
    if (refusal) return say(refusal);
    // The binding goes on by itself; a new name waits for the server.
    if (isRemote(context, node) && remoteTarget) void bind(context, node, name, remoteTarget);
    else if (name !== node.n) await rename(context, node, name);
    own.set({modalVisible: false, nodeName: '', remoteTarget: undefined});
  }

  return async function saveEditDevice(): Promise<void> {
    if (savingEditDevice || !own.get().modalVisible) return;
    savingEditDevice = true;
    try {
      await save();
    } finally {
      savingEditDevice = false;
    }
  };
}
