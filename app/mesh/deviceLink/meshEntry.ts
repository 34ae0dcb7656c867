import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {uptime} from '../../platform/uptime';
import {type RadioHold, takeRadio} from '../holdRadio';

interface Linked {
  device: {connected: boolean; connectMeshAddress?: number};
  nodesFetched: readonly MeshNode[];
  gateways: readonly MeshNode[];
}

/** Whether the phone is connected to the mesh through this very device. */
export const isMeshEntry = (mac: string | undefined, {device, nodesFetched, gateways}: Linked): boolean =>
  device.connected && [...nodesFetched, ...gateways].some(({m, a}) => m === mac && a === device.connectMeshAddress);

let linkedAt = Number.NEGATIVE_INFINITY;
/** The phone has joined its mesh in this moment. */
export function noteLinked(): void {
  linkedAt = uptime();
}

/** ms until the link to the device may be ended: one that has just come about is left alone */
export const settleMsOf = (mac: string | undefined, linked: Linked): number =>
  isMeshEntry(mac, linked) ? Math.max(0, linkedAt + config.autoConnectTimeout - uptime()) : 0;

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
    settleMs: settleMsOf(mac, view()),
  });
