// The driver takes in all devices of the kinds that it knows, by itself. What it leaves is claimed one by one.

import {newAddress} from '../../../common/newAddress';
import {devAttrParams} from '../../../common/products';
import {refusesEdits} from '../../../common/readOnlyMesh';
import {claimTimes} from '../../../mesh/claimTimes';
import {PrivateDevice} from '../../../mesh/deviceCompositions';
import {reasonText} from '../../../mesh/driverFailure';
import {holdRadio} from '../../../mesh/holdRadio';
import {storeKeys} from '../../../runtime/claims/claimDevice';
import {elementsOf} from '../../../runtime/claims/elements';
import {release} from '../../../runtime/claims/registration';
import {outcome} from '../../../store/outcome';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import {ALL_ROWS, type ListContext, log} from '../list/context';
import type {ClaimedNodeRecord} from '../list/types';

const BEFORE_REST_MS = 2000;

/** Puts a device on record that the driver has taken in already. */
export const asyncClaimMeshNode = (
  {actions}: Pick<ListContext, 'actions'>,
  node: ClaimedNodeRecord,
): Promise<unknown> => outcome(actions.claimMeshNode, {node, isToClaim: true});

/** Nobody knows how many of them the driver will take. */
const elementsInReach = ({view}: ListContext) =>
  view().device.meshUnclaimed.reduce((sum, found) => sum + elementsOf(found), 0);

/** The first of as many addresses as the devices in reach could take. */
function firstAddress(context: ListContext): number {
  const {mesh, nodesFetched: nodes, gateways, device} = context.view();
  const {meshModule} = device;
  if (!meshModule) return -1;
  const {phones, maxAllocedAddr} = mesh ?? {};
  return newAddress({nodes, gateways, phones, maxAllocedAddr, meshModule, elementCnt: elementsInReach(context)});
}

function privateDevices({view}: ListContext) {
  const product = devAttrParams.qrCodes[view().mesh?.c_client_attribute.fpga_id ?? ''];
  const all: Record<string, {pid: number; cpsData: number[]}> = PrivateDevice.allList;
  return (product?.privateDeviceKeys ?? []).flatMap((key) => all[key] ?? []);
}

/** `claimRest` claims what is still ticked. */
export function createClaimAllAtOnce(context: ListContext, claimRest: () => Promise<void>) {
  const {view, actions, own, run} = context;
  const askVersions = () => view().device.meshModule?.getFirmwareVersion({});

  async function goOnOneByOne(): Promise<void> {
    askVersions();
    await sleepMs(BEFORE_REST_MS);
    await claimRest();
  }

  /** Gives false when the phone cannot keep their keys: they leave the mesh again. */
  async function keepAll(macs: ReadonlySet<string>): Promise<boolean> {
    try {
      await storeKeys(actions);
      return true;
    } catch (failure) {
      const {mesh, nodesFetched} = view();
      for (const node of nodesFetched) if (macs.has(node.m)) await release(context, node, mesh);
      say(reasonText(failure), {isError: true});
      return false;
    }
  }

  async function claimAllAtOnceSuccess(): Promise<void> {
    const joined = new Set<string>();
    for (const {n: name, m: macAddress, a: meshAddress, k: dhmKey, e, i, t: type, p} of view().device.meshUnclaimed) {
      if (!dhmKey) continue;
      const record = {name, macAddress, meshAddress, dhmKey, elementCnt: e, nodeInfo: i, type, particular: p};
      await asyncClaimMeshNode(context, record);
      joined.add(macAddress);
    }
    if (!(await keepAll(joined))) return;
    // Those that the driver has reported by itself are no longer in the list either.
    const left = new Set(view().device.meshUnclaimed.map(({m}) => m));
    own.set({selected: own.get().selected.filter(({m}) => left.has(m))});
    if (own.get().selected.length) return goOnOneByOne();
    say('ClaimSuccess', {ms: 1000});
    askVersions();
  }

  return {
    claimAllAtOnceSuccess,

    async claimAllAtOnce(): Promise<void> {
      const {mesh, isCloudLogin, device} = view();
      const {meshModule: driver} = device;
      if (run.get().configing || refusesEdits(mesh, isCloudLogin) || !driver?.claimAllAtOnce) return;
      const meshAddress = firstAddress(context);
      if (meshAddress < 0) return claimRest();
      actions.saveMisc({maxAllocedAddr: meshAddress + elementsInReach(context) - 1});
      await holdRadio({actions}, async () => {
        say('ClaimingAllAtOnce', {ms: claimTimes.toastForAll});
        run.set({configing: true, macAddressProgress: ALL_ROWS});
        let isDone = false;
        try {
          await driver.claimAllAtOnce?.({meshAddress, privateDeviceList: privateDevices(context)});
          isDone = true;
        } catch (failure) {
          log.warn('Not all devices were claimed at once:', failure);
        } finally {
          run.set({configing: false, macAddressProgress: undefined});
        }
        await (isDone ? claimAllAtOnceSuccess() : goOnOneByOne());
      });
    },
  };
}
