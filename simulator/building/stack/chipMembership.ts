/*
 * Brings devices into the network of the stack, takes them out again and sets the groups of their
 * models. Both ways of claiming end in join, which writes the membership straight into the device;
 * releasing and grouping travel as requests through ask and change the device when they reach it.
 * The device keys of the session tie these together: join enters one under the node's address,
 * grouping needs it, and release removes it. Faults ordered for the building decide whether a
 * claim fails, hangs or succeeds.
 */
import {PrivateDevice} from '../../../app/mesh/deviceCompositions';
import {meshOpcodes} from '../../../app/mesh/opcodes';
import type {MeshStack, ModelSubscription, StackClaim} from '../../../app/platform/meshStack/types';
import {byteArray2HexString, hexString2ByteArray} from '../../../app/utils/hex';
import {type Device, leaveNetwork, restart} from '../device';
import {compositionOf, nodeInfoFor, productOf, scanNameOf} from '../identity';
import type {Session} from './session';

const CLAIM_MS = 1200;
/** from the moment in which both sides know the device's key to that in which it has those of the network */
const KEYS_MS = 200;
const KEY_LENGTH = 16;

/** Claiming, releasing and groups. */
export function createMembership(session: Session) {
  const {building, events, deviceKeys, ask, after} = session;
  const pause = (ms: number) => new Promise<void>((resolve) => after(ms, resolve));
  // Sixteen bytes, the 128 bits of a mesh key; a draw of 0.5 gives the byte 128.
  const newKey = () => byteArray2HexString(Array.from({length: KEY_LENGTH}, () => Math.floor(building.random() * 256)));

  /** The device joins the network of the stack. `given`: composition data that saves asking for its own. */
  async function join(device: Device, address: number, given: number[]): Promise<StackClaim> {
    const deviceKey = newKey();
    const dhmKey = hexString2ByteArray(deviceKey);
    // Goes out before the device is a member, so the app hears the key even if the join fails
    // below.
    events.emit('deviceStatusUpdatingMesh', {
      macAddress: device.mac,
      meshAddress: address,
      dhmKey,
      productUUID: productOf(device),
    });
    await pause(KEYS_MS);
    // Read after the pause, because the network may have changed meanwhile. Without one the join
    // ends here, with neither the device nor the stored keys touched.
    const keys = session.keys();
    if (!keys) throw new Error('The stack has no network.');
    const composition = given.length ? given : compositionOf(device);
    const info = nodeInfoFor(composition, address, deviceKey);
    // Starts from nothing: no groups, and no sequence numbers heard that could make the device
    // ignore the phone.
    device.membership = {
      netKey: keys.netKey,
      appKey: keys.appKey,
      deviceKey,
      address,
      elementCnt: info.elementCnt,
      groups: {},
      heard: {},
      sno: 0,
    };
    deviceKeys.set(address, deviceKey);
    return {
      meshAddress: address,
      elementCnt: info.elementCnt,
      dhmKey: info.deviceKey,
      nodeInfo: info.toVCNodeInfo(),
      type: info.cpsData.pid,
      particular: {},
    };
  }

  async function claim(node: Record<string, unknown>, composition: number[]): Promise<StackClaim> {
    await pause(CLAIM_MS);
    // Looked up after the wait, so a device that was claimed or went out of reach in the meantime
    // is turned down.
    const device = building.find(String(node.macAddress));
    if (!device || device.membership || !building.isReachable(device)) throw new Error('The device cannot be claimed.');
    if (building.strike('refused', device, 'claim')) throw new Error('The device refused the claim.');
    // A promise that never settles: the app has to give up by itself, and the device stays
    // unclaimed.
    if (building.strike('lost', device, 'claim')) return new Promise(() => undefined);
    const result = await join(device, Number(node.meshAddress), composition);
    building.touch();
    // Hangs like a lost claim, but here the device has already joined, so the two sides disagree
    // about it.
    if (building.strike('unanswered', device, 'claim')) return new Promise(() => undefined);
    return {...result, name: String(node.name ?? '')};
  }

  /** Without a link the phone speaks to the device itself, if that is in reach. */
  async function throughItself<T>(address: number, work: () => Promise<T>): Promise<T> {
    // An existing link is used and left alone; only one that is set up here is taken down again.
    if (session.link) return work();
    // The network key is compared too, since a device of another network may have the same
    // address.
    session.link = building.state.devices.find(
      (device) =>
        device.membership?.address === address &&
        device.membership.netKey === session.keys()?.netKey &&
        building.isReachable(device),
    );
    try {
      return await work();
    } finally {
      // Also after a failure, or the session would seem to have a link from then on.
      session.link = undefined;
    }
  }

  async function release(node: Record<string, unknown>): Promise<unknown> {
    const address = Number(node.meshAddress);
    const reset = {
      to: address,
      opcode: meshOpcodes.NODE_RESET,
      deviceKey: byteArray2HexString(node.dhmKey as number[]),
      act: (device: Device, isRefused: boolean) => {
        // No answer at all, so that a refused reset does not count as done.
        if (isRefused) return undefined;
        leaveNetwork(device);
        restart(device);
        return true;
      },
    };
    await throughItself(address, () => ask(reset));
    // Only once the reset was confirmed: if ask fails, the key stays for a node that may still be
    // a member.
    deviceKeys.delete(address);
    return true;
  }

  /** Light strings of one kind share the high byte of their product id. */
  const isOfKind = ({type}: Device, pid: number) => type === pid || PrivateDevice.filterWithPid(type)?.pid === pid;

  // Claims one device after the other and tells of each by an event; the returned true only says
  // that the round is over. A refused device is skipped and uses up no address.
  async function claimAllAtOnce(firstAddress: number, kinds: {pid: number; eleCnt: number}[]): Promise<unknown> {
    let address = firstAddress;
    for (const device of building.state.devices) {
      // Checked before the pause, so devices that are passed over cost no time.
      if (device.membership || !building.isReachable(device) || !kinds.some(({pid}) => isOfKind(device, pid))) continue;
      await pause(CLAIM_MS);
      if (building.strike('refused', device, 'claim')) continue;
      const {dhmKey, nodeInfo, ...rest} = await join(device, address, []);
      building.touch();
      const {mac: macAddress} = device;
      events.emit('deviceStatusUpdateMeshCompleted', {
        ...rest,
        name: scanNameOf(device),
        macAddress,
        dhmKey: byteArray2HexString(dhmKey),
        nodeInfo: byteArray2HexString(nodeInfo),
      });
      // Every element has an address of its own: after a device with 2 elements at 0x10 the next
      // one gets 0x12.
      address += rest.elementCnt;
    }
    return true;
  }

  function subscribe(device: Device, group: number, modelId: number, isRemoved: boolean) {
    if (!device.membership) return;
    // Taking the model out first keeps it from being listed twice when the same group is set
    // again.
    const others = (device.membership.groups[group] ?? []).filter((id) => id !== modelId);
    device.membership.groups[group] = isRemoved ? others : [...others, modelId];
    // A group without models is dropped, so no empty lists remain.
    if (!device.membership.groups[group].length) delete device.membership.groups[group];
  }

  /** One message a model, each acknowledged. */
  async function setNodeGroupAddr(isRemoved: boolean, address: number, group: number, models: ModelSubscription[]) {
    const deviceKey = deviceKeys.get(address);
    if (!deviceKey || !models.length) throw new Error('The node or its models are not known.');
    // In sequence, ending at the first refusal; models that were done before it keep their change.
    for (const {modelId} of models) {
      const isDone = await ask({
        to: address,
        opcode: isRemoved ? meshOpcodes.CFG_MODEL_SUB_DEL : meshOpcodes.CFG_MODEL_SUB_ADD,
        deviceKey,
        act: (device, isRefused) => {
          if (!isRefused) subscribe(device, group, modelId, isRemoved);
          // A refusal is answered with false, which the loop turns into an error at once, unlike
          // the silence of a refused reset.
          return !isRefused;
        },
      });
      if (!isDone) throw new Error('The node refused the group.');
    }
    return true;
  }

  // configNode serves both directions: toClaim picks claim or release, and release makes no use of
  // the composition.
  return {
    configNode: ((node, composition, _elementCnt, toClaim) =>
      toClaim ? claim(node, composition) : release(node)) as MeshStack['configNode'],
    claimAllAtOnce,
    setNodeGroupAddr,
  };
}
