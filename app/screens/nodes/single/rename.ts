import {renameDevice} from '../../../cloud/vorenta/rename';
import {refusalOfNodeName} from '../../../common/nodeName';
import type {MeshNode} from '../../../common/records';
import {holdRadio} from '../../../mesh/holdRadio';
import {outcome} from '../../../store/outcome';
import {refuse, say} from '../../../utils/say';
import type {ListContext} from '../list/context';
import {isRemote} from '../list/dialogs';
import type {BindTarget} from '../list/types';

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

/** Saves the dialog that renames; a second press waits for the first to end. */
export function createRename(context: ListContext) {
  const {own, view, actions} = context;
  let savingEditDevice = false;

  async function save(): Promise<void> {
    const {node2Edit, nodeName, remoteTarget} = own.get();
    const name = nodeName.trim();
    const node = node2Edit as MeshNode;
    const others = name === node.n ? [] : view().nodesFetched.filter(({m}) => m !== node.m);
    const refusal = refusalOfNodeName(name, others);
    if (refusal) return refuse(refusal);
    // The binding goes on by itself; a new name waits for the server.
    if (isRemote(context, node) && remoteTarget) void bind(context, node, name, remoteTarget);
    else if (name !== node.n) await renameDevice({...view(), actions}, context.current(node), name);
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
