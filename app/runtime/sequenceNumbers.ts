// The phone's sequence number in its mesh must never be used twice: members take such a message for a replay.

import type {MeshConfig, SnoEntry} from '../common/records';
import {mergeBySrcKeepMaxSno} from '../common/snoEntries';
import {config} from '../configs/config';
import type {StackEvents} from '../platform/meshStack/types';
import {say} from '../utils/say';
import type {Context} from './context';
import type {createPhoneAddress} from './phoneAddress';

const RETRY_MS = 5000;
const ADDRESS_MS = 100;
/** of 16.7 million; after the last one lamps hear nothing more of this address until their IV index rises */
const RUNS_SHORT = 12_000_000;

export function createSequenceNumbers(
  {view, actions, timers}: Context,
  address: ReturnType<typeof createPhoneAddress>,
) {
  /** Compares with what the server has from the gateway, and tells it what this phone knows. */
  function exchange(snos: SnoEntry[]): void {
    const {secret, isCloudLogin, gateways} = view();
    if (!secret) {
      timers.set('sequenceNumbers', RETRY_MS, () => exchange(snos));
      return;
    }
    timers.clear('sequenceNumbers');
    const gatewaySN = gateways[0]?.sn;
    if (!isCloudLogin || !gatewaySN) return;
    actions.getSnos({
      gatewaySN,
      resolved: ({data}) =>
        data && actions.updateGateway({gatewaySN, snos: mergeBySrcKeepMaxSno(snos, data.snos ?? [])}),
    });
  }

  /** meshes that the user was told of */
  const warnedFor = new Set<MeshConfig['id']>();

  return {
    saveOrUpdateJS(report: StackEvents['saveOrUpdateJS']): void {
      const {mesh, device, secret} = view();
      const {provisionerSno, provisionerIvIndex, provisionerAddress, hasOnlineStatusNotifyRaw = false} = report ?? {};
      const driver = device.meshModule;
      if (driver) driver.hasOnlineStatusNotifyRaw = hasOnlineStatusNotifyRaw;
      if (!mesh) return;
      // The stack still works in the mesh before, whose numbers mean nothing here.
      if (driver?.netKey !== undefined && driver.netKey !== mesh.c_client_config.user_mesh_pwd) return;
      // Each address has numbers of its own.
      const own = mesh.meshAddressOfApp || config.meshAddressMinApp;
      if ((provisionerAddress ?? driver?.meshAddressOfApp ?? own) !== own) return;

      const ivIndex = provisionerIvIndex ?? mesh.ivIndex ?? 0;
      // Numbers start again only with a new IV index. A report that was overtaken by a correction is out of date.
      const lowest = ivIndex > (mesh.ivIndex ?? 0) ? 0 : (mesh.meshSnoOfApp ?? 0);
      const known = {...(provisionerIvIndex !== undefined && {ivIndex})};
      if (provisionerSno === undefined) {
        actions.saveMisc(known);
        return;
      }
      const meshSnoOfApp = Math.max(provisionerSno, lowest);
      if (meshSnoOfApp > RUNS_SHORT) {
        if (address.renew(mesh)) return;
        if (!warnedFor.has(mesh.id)) say('PhoneNeedsNewAddressSoon', {ms: 8000});
        warnedFor.add(mesh.id);
      }
      timers.set('phoneAddress', secret || config.canRestoreSno ? ADDRESS_MS : RETRY_MS, address.request);
      if (!config.canRestoreSno) {
        actions.saveMisc({...known, meshSnoOfApp});
        return;
      }
      const snos = mergeBySrcKeepMaxSno(mesh.snos ?? [], [{src: own, sno: meshSnoOfApp}]);
      actions.saveMisc({...known, meshSnoOfApp, snos});
      if (!secret?.localControl) exchange(snos);
    },
  };
}
