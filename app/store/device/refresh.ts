// A refresh from the server drops what the server can give back at any time: its meshes of other logins, and those that
// it has no longer. What only this phone knows must outlive that.

import {isSameNetwork} from '../../common/networkKey';
import {gatewaysOf, nodesOf} from '../../common/nodeStatus';
import type {MeshConfig} from '../../common/records';
import {filterKeep} from './keep';
import {existsOnlyHere} from './meshes';
import {highestSnos, networkName} from './networkName';
import {isInUse} from './sharedMeshes';
import type {DeviceState} from './state';

/** A network made by the serial of its gateway stood in the list of earlier versions once more, under its key. */
export const withoutTwins = (ndata: MeshConfig[]): MeshConfig[] =>
  filterKeep(ndata, (mesh) => {
    const twin = ndata.find((other) => other !== mesh && isSameNetwork(other, mesh));
    return !twin || isInUse(mesh) || (!isInUse(twin) && ndata.indexOf(twin) > ndata.indexOf(mesh));
  });

/** They have joined without the server, so their keys are nowhere else. */
const holdsNewDevices = (mesh: MeshConfig) =>
  [...nodesOf(mesh), ...gatewaysOf(mesh), ...(mesh.aside ?? [])].some((node) => !node.id && node.k && !node.if);

type Network = Parameters<typeof networkName>[0];

/**
 * The phone has the same address there when the user comes back, and members take a sequence number that was used before
 * for a replay.
 */
export const formerSno = ({formerSnos}: DeviceState, network: Network): number => formerSnos[networkName(network)] ?? 0;

export function keptMeshes(
  {ndata, formerSnos}: Pick<DeviceState, 'ndata' | 'formerSnos'>,
  isListed: (mesh: MeshConfig) => boolean,
): Pick<DeviceState, 'ndata' | 'formerSnos'> {
  const stays = (mesh: MeshConfig) => existsOnlyHere(mesh) || isListed(mesh) || holdsNewDevices(mesh);
  const gone = ndata.filter((mesh) => !stays(mesh));
  return {
    ndata: ndata.filter(stays),
    formerSnos: highestSnos(
      formerSnos,
      Object.fromEntries(gone.map((mesh) => [networkName(mesh), mesh.meshSnoOfApp ?? 0])),
    ),
  };
}
