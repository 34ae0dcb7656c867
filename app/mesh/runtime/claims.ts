// Devices that the driver takes in one after another report themselves.

import type {DriverDevice} from '../../cloud/actions';
import type {StackEvents} from '../../platform/meshStack/types';
import {outcome} from '../../store/outcome';
import {byteArray2HexString} from '../../utils/hex';
import {storeKeys} from '../claims/claimDevice';
import {PrivateDevice} from '../deviceCompositions';
import {meshModuleTable} from '../meshModuleTable';
import {NodeInfo} from '../nodeInfo';
import {type Context, log} from './context';

export const createClaims = ({view, actions}: Context) => ({
  onDeviceStatusUpdatingMesh({
    macAddress,
    meshAddress,
    dhmKey,
    productUUID,
  }: StackEvents['deviceStatusUpdatingMesh']): void {
    // Events that arrive while another driver is in use are dropped.
    if (view().device.meshModule !== meshModuleTable.btsigChip) return;
    // The product's composition data is needed to build the node info, so an unknown product ends
    // here and nothing is stored.
    const kind = PrivateDevice.filterWithPid(Number(productUUID));
    if (!kind) {
      log.warn('why privateDevice null?');
      return;
    }
    // Key and node info are handled as bytes here, but go into the store as hex text.
    const nodeInfo = NodeInfo.of(kind.cpsData, meshAddress, dhmKey);
    actions.updateMeshNodesUnclaimed({
      macAddress,
      meshAddress,
      dhmKey: byteArray2HexString(dhmKey),
      elementCnt: nodeInfo.elementCnt,
      nodeInfo: byteArray2HexString(nodeInfo.toVCNodeInfo()),
    });
  },

  /** The driver has done its part already; only the records are left. */
  onDeviceStatusUpdateMeshCompleted(told: StackEvents['deviceStatusUpdateMeshCompleted']): void {
    // The cast changes the type alone; nothing is checked at run time.
    const node = told as unknown as DriverDevice;
    const advertised = view().device.meshUnclaimed.find(({m}) => m === node.macAddress)?.p;
    // What the driver told wins over what was advertised: {a: 1, b: 2} and {b: 3} give {a: 1, b:
    // 3}. Without an unclaimed entry the spread adds nothing.
    const record = {...node, particular: {...advertised, ...node.particular}};
    // The keys are stored only after the claim has its outcome; the event handler itself does not
    // wait.
    void outcome(actions.claimMeshNode, {node: record, isToClaim: true}).then(() => storeKeys(actions));
  },
});
