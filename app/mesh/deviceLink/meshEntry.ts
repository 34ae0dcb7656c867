import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {type RadioHold, takeRadio} from '../holdRadio';

interface Linked {
  device: {connected: boolean; connectMeshAddress?: number};
  nodesFetched: readonly MeshNode[];
  gateways: readonly MeshNode[];
}

/** Whether the phone is connected to the mesh through this very device. */
export const isMeshEntry = (mac: string | undefined, {device, nodesFetched, gateways}: Linked): boolean =>
  device.connected && [...nodesFetched, ...gateways].some(({m, a}) => m === mac && a === device.connectMeshAddress);

export interface Speaker {
  view(): Linked & {device: {meshModule?: RadioHold['driver']}};
  actions: RadioHold['actions'];
}

/** For as long as a page speaks to the device with this MAC, or looks around for any. */
export const takeRadioFor = (mac: string | undefined, {view, actions}: Speaker, newcomer?: string) =>
  takeRadio({
    actions,
    driver: view().device.meshModule,
    newcomer,
    settleMs: isMeshEntry(mac, view()) ? config.autoConnectTimeout : 0,
  });
