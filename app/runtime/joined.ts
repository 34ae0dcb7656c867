// Devices that the driver takes in one after another report themselves.

import type {DriverDevice} from '../cloud/actions';
import type {UnclaimedNode} from '../common/records';
import {PrivateDevice} from '../mesh/deviceCompositions';
import {reasonText} from '../mesh/driverFailure';
import {meshModuleTable} from '../mesh/meshModuleTable';
import {NodeInfo} from '../mesh/nodeInfo';
import type {StackEvents} from '../platform/meshStack/types';
import {pick} from '../store/device/keep';
import {outcome} from '../store/outcome';
import {byteArray2HexString} from '../utils/hex';
import {say} from '../utils/say';
import {noteJoining, storeKeys} from './claims/claimDevice';
import {type Context, log} from './context';

/**
 * A device passes through here twice. While it joins, its address and key are noted; once it is
 * done, the full record is claimed and the keys are stored.
 */
export const createClaims = ({view, actions}: Context) => ({
  onDeviceStatusUpdatingMesh({
    macAddress,
    meshAddress,
    dhmKey,
    productUUID,
  }: StackEvents['deviceStatusUpdatingMesh']): void {
    // The events of other drivers are left alone here.
    if (view().device.meshModule !== meshModuleTable.btsigChip) return;
    const kind = PrivateDevice.filterWithPid(Number(productUUID));
    const nodeInfo = kind && NodeInfo.of(kind.cpsData, meshAddress, dhmKey);
    // The note gets the address and the key in any case. The element count and the node info are
    // added only when the product is known, as they are derived from its composition data.
    const keys = {
      a: meshAddress,
      k: byteArray2HexString(dhmKey),
      ...(nodeInfo && {e: nodeInfo.elementCnt, i: byteArray2HexString(nodeInfo.toVCNodeInfo())}),
    };
    // Nobody else has the key, and the app may end before the device is done.
    const found: Partial<UnclaimedNode> = view().device.meshUnclaimed.find(({m}) => m === macAddress) ?? {};
    noteJoining(actions, {...pick(found, ['n', 't', 'p']), m: macAddress, ...keys}).catch((failure) =>
      log.warn('A device joins without a note of it:', failure),
    );
    // For an unknown product the note above is already on its way, but the list of unclaimed
    // devices is not updated, having neither element count nor node info to take.
    if (!nodeInfo) {
      log.warn('why privateDevice null?');
      return;
    }
    const {k: dhmKeyText, e: elementCnt, i} = keys;
    actions.updateMeshNodesUnclaimed({macAddress, meshAddress, dhmKey: dhmKeyText, elementCnt, nodeInfo: i});
  },

  /** The driver has done its part already; only the records are left. */
  onDeviceStatusUpdateMeshCompleted(told: StackEvents['deviceStatusUpdateMeshCompleted']): void {
    const node = told as unknown as DriverDevice;
    const advertised = view().device.meshUnclaimed.find(({m}) => m === node.macAddress)?.p;
    // Fields that the driver tells win over those from the advertisement. A device that is not in
    // the list adds nothing, as spreading undefined is allowed.
    const record = {...node, particular: {...advertised, ...node.particular}};
    outcome(actions.claimMeshNode, {node: record, isToClaim: true})
      .then(() => storeKeys(actions))
      .catch((failure) => say(reasonText(failure), {isError: true}));
  },
});
