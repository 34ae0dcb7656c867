// Two roads lead to a lamp: over the server and its gateway, or over the phone's own link into the mesh.

import type {MeshModule} from '../../common/meshModule';
import {config} from '../../configs/config';
import {ordersOf} from '../../mesh/orders';
import {compareVersion} from '../../utils/compareVersion';
import {sayNotConnected} from '../../utils/nextStep';

export interface Road {
  /** the phone has a Bluetooth link into the mesh */
  connected?: boolean;
  isCloudCtrl?: boolean;
}

/** The server reaches only what it knows. */
export const goesByCloud = ({isCloudCtrl}: Road, target: {id?: number | null} | undefined) =>
  !!isCloudCtrl && !!target?.id;

/** To be asked before a message goes into the mesh; without a link it would go nowhere. */
export function hasLink({connected}: Road): boolean {
  if (!connected) sayNotConnected();
  return !!connected;
}

/** The same, for what can wait while the link is being made. */
export const untilLinked = async ({connected, meshModule}: Road & {meshModule?: MeshModule}): Promise<boolean> =>
  hasLink({connected: connected || !!(await (meshModule && ordersOf(meshModule).untilLinked()))});

/** The same for an order to lamps, which waits while the link is being made. */
export const mayOrder = ({connected, meshModule}: Road & {meshModule?: MeshModule}): boolean =>
  hasLink({connected: connected || (meshModule && ordersOf(meshModule).isLinkDue())});

const serverHas = (version: string) => compareVersion(config.apiVersion || undefined, version) >= 0;

/** Older servers refuse fields that they do not know. */
export const ifServerTakesTransitions = <T>(value: T) => (serverHas('2.1.0') ? value : undefined);
export const ifServerTakesGroupStates = <T>(value: T) => (serverHas('2.0.0') ? value : undefined);
