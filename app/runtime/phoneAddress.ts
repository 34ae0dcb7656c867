// The phone is a member of its mesh and needs an address that nobody else has. Until then it uses a provisional one.

import {requests} from '../cloud/vorenta/requests';
import {isUnread} from '../common/meshQueries';
import {isSameNetwork} from '../common/networkKey';
import {newAddress} from '../common/newAddress';
import {ownAddressAmong} from '../common/ownAddress';
import {phoneIdentity, registerPhone, reservePhoneAddress} from '../common/phoneRegistration';
import type {MeshConfig} from '../common/records';
import {config} from '../configs/config';
import {sleepMs} from '../utils/timing';
import {type Context, log} from './context';

const RETRY_MS = 5000;
const MOST_WAITS = 6;
/** The driver gets the address when the store has it. */
const HAND_OVER_MS = 500;

export function createPhoneAddress({view, actions, timers}: Context) {
  let isAsking = false;
  /** for a server that does not answer */
  let waits = 0;

  const isProvisional = (address = 0) => !address || address >= config.meshAddressMinApp;
  const save = (mesh: MeshConfig, meshAddressOfApp: number) => ({
    meshId: mesh.id,
    cloudId: mesh.cloudId,
    meshSn: mesh.sn,
    meshAddressOfApp,
    meshConfig: {},
  });

  function freeAddress({b_virtual_screens: nodes, gateways, phones, maxAllocedAddr}: MeshConfig): number {
    const {meshModule} = view().device;
    return meshModule ? newAddress({nodes, gateways, phones, maxAllocedAddr, meshModule}) : -1;
  }

  const ownAddress = ({b_virtual_screens: nodes, gateways, phones, meshAddressOfApp}: MeshConfig) =>
    ownAddressAmong({nodes, gateways, phones}, meshAddressOfApp, view().device.guid);

  /**
   * Lamps would take what two phones say from one address for repetitions. The phone counts on, as it may have had the new
   * address before.
   */
  function takeOwn(meshAddressOfApp: number): void {
    log.debug(`new meshAddressOfApp of this phone alone is ${meshAddressOfApp}`);
    actions.saveMisc({meshAddressOfApp});
    actions.justReplaceMeshSetting();
  }

  function allocate(mesh: MeshConfig): void {
    if (!view().device.meshModule) return;
    const address = freeAddress(mesh);
    if (address < 0) {
      log.error('new meshAddressOfApp in localControl is not available');
    } else if (isProvisional(address)) {
      log.error(`为什么前端 allocAddress 即将耗尽地址池？请调试 BUG ，现已停止继续分配地址: ${address}`);
    } else {
      log.debug(`new meshAddressOfApp in localControl is ${address}`);
      actions.saveMeshConfig(save(mesh, address));
    }
  }

  /** The server hands the addresses out, and lists the phone under the last digits of its identity. */
  async function reserve(mesh: MeshConfig, networkId: number): Promise<void> {
    const {device, secret} = view();
    const identity = phoneIdentity(device.guid);
    const a = await reservePhoneAddress(requests, networkId, identity);
    if (!a) throw new Error('The answer holds no address.');
    if (isProvisional(a)) {
      log.error(`为什么后端 ConsumeNodeAddress 即将耗尽地址池？请调试 BUG ，现已停止继续申请地址: ${a}`);
      throw new Error('The server has no address left.');
    }
    await registerPhone(requests, networkId, identity, a);
    // Another login has other networks.
    if (view().secret?.token !== secret?.token) return;
    log.debug(`new meshAddressOfApp in cloudLogin is ${a}`);
    actions.saveMeshConfig({
      ...save(mesh, a),
      notReplaceMeshSetting: true,
      resolved: () => sleepMs(HAND_OVER_MS).then(() => actions.justReplaceMeshSetting()),
    });
  }

  /** The server does not help, and other phones may wait for it at the same address. */
  function goOnAlone(mesh: MeshConfig): void {
    const {mesh: now} = view();
    if (now && isSameNetwork(mesh, now) && isProvisional(now.meshAddressOfApp)) takeOwn(ownAddress(now));
  }

  function request(): void {
    const {secret, isCloudLogin, device, mesh} = view();
    timers.clear('phoneAddress');
    if (mesh && config.canRestoreSno) {
      if (isProvisional(mesh.meshAddressOfApp)) takeOwn(ownAddress(mesh));
      return;
    }
    // The server may have given it one already, and others of the network may have the first free one.
    if (!secret || (isCloudLogin && !device.gotDataFromServer) || isUnread(mesh)) {
      timers.set('phoneAddress', RETRY_MS, request);
      if (secret && mesh && !isUnread(mesh) && ++waits > MOST_WAITS) goOnAlone(mesh);
      return;
    }
    waits = 0;
    if (!mesh || !isProvisional(mesh.meshAddressOfApp) || isAsking) return;
    if (!isCloudLogin) allocate(mesh);
    else if (mesh.cloudId) {
      isAsking = true;
      reserve(mesh, mesh.cloudId)
        .catch((error) => {
          log.warn('fetchPostConsumeNodeAddress', error, mesh.cloudId);
          goOnAlone(mesh);
        })
        .finally(() => {
          isAsking = false;
        });
    }
  }

  /**
   * Another address has numbers of its own, from the first one on. Gives whether the phone could take one: where a server
   * hands them out, it cannot. Lamps remember few senders, so this is for the end of the numbers alone.
   */
  function renew(mesh: MeshConfig): boolean {
    const {isCloudLogin} = view();
    if (isCloudLogin && !config.canRestoreSno) return false;
    const address = config.canRestoreSno ? ownAddress(mesh) : freeAddress(mesh);
    if (address < 0 || isProvisional(address)) return false;
    log.warn(`The phone has used up its numbers at ${mesh.meshAddressOfApp}, and goes on at ${address}.`);
    actions.saveMisc({meshAddressOfApp: address, meshSnoOfApp: 0, maxAllocedAddr: address});
    actions.justReplaceMeshSetting();
    return true;
  }

  /**
   * Lamps have heard far higher numbers from the phone's address, and ignore the phone there. Gives whether the phone may go on
   * at this `address`, which the lamps take in.
   */
  function moveTo(address: number): boolean {
    const {mesh, isCloudLogin} = view();
    const isFromServer = isCloudLogin && !config.canRestoreSno && !isProvisional(mesh?.meshAddressOfApp);
    if (isFromServer) return false;
    takeOwn(address);
    return true;
  }

  return {request, renew, moveTo};
}
