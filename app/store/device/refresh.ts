// A refresh from the server drops what the server can give back at any time: its meshes of other logins, and those that
// it has no longer. What only this phone knows must outlive that, and so must what is used without a login.

import {isSameNetwork, type networkKey} from '../../common/networkKey';
import {gatewaysOf, nodesOf} from '../../common/nodeStatus';
import type {MeshConfig, MeshGroup} from '../../common/records';
import {filterKeep, mapKeep, patch} from './keep';
import {isInUse} from './mergeMeshes';
import {existsOnlyHere, isOwn, isPrivate} from './meshes';
import {highestSnos, networkDigest, networkName} from './networkName';
import type {DeviceState} from './state';
import {latestNumbers} from './usedNumbers';

/** A network made by the serial of its gateway stood in the list of earlier versions once more, under its key. */
export function withoutTwins(ndata: MeshConfig[]): MeshConfig[] {
  const twinOf = (mesh: MeshConfig) => ndata.find((other) => other !== mesh && isSameNetwork(other, mesh));
  const kept = filterKeep(ndata, (mesh) => {
    const twin = twinOf(mesh);
    return !twin || isInUse(mesh) || (!isInUse(twin) && ndata.indexOf(twin) > ndata.indexOf(mesh));
  });
  // The phone may have spoken in either.
  return mapKeep(kept, (mesh) => patch(mesh, latestNumbers(mesh, twinOf(mesh) ?? mesh)));
}

/** They have joined without the server, so their keys are nowhere else. */
const holdsNewDevices = (mesh: MeshConfig) =>
  [...nodesOf(mesh), ...gatewaysOf(mesh), ...(mesh.aside ?? [])].some((node) => !node.id && node.k && !node.if);

const isFilled = (value: unknown) => (value instanceof Object ? Object.keys(value).length > 0 : !!value);

/** What the server has yet to learn is in the fields whose names begin with "upload". */
const isUntold = (record: MeshConfig | MeshGroup) =>
  Object.entries(record).some(([field, value]) => field.startsWith('upload') && isFilled(value));

/** The server learns of it at the next login to the account of the mesh. */
const holdsUntold = (mesh: MeshConfig) => isUntold(mesh) || mesh.b_screen_groups?.some(isUntold);

/** On its server, and by its key: another phone may have it made there again. */
const namesOf = (mesh: Network) => [networkName(mesh), networkDigest(mesh)];
type Network = Parameters<typeof networkName>[0] & Parameters<typeof networkKey>[0];

/**
 * The phone may have the same address there when the user comes back, and members take a sequence number that was used
 * before for a replay.
 */
export const formerSno = ({formerSnos}: Pick<DeviceState, 'formerSnos'>, network: Network): number =>
  Math.max(...namesOf(network).map((name) => formerSnos[name] ?? 0));

/** To be called for meshes that leave the list. */
export const noteSnos = (formerSnos: DeviceState['formerSnos'], gone: readonly MeshConfig[]) =>
  highestSnos(
    formerSnos,
    Object.fromEntries(gone.flatMap((mesh) => namesOf(mesh).map((name) => [name, mesh.meshSnoOfApp ?? 0]))),
  );

export function keptMeshes(
  {ndata, formerSnos}: Pick<DeviceState, 'ndata' | 'formerSnos'>,
  isListed: (mesh: MeshConfig) => boolean,
): Pick<DeviceState, 'ndata' | 'formerSnos'> {
  const stays = (mesh: MeshConfig) =>
    existsOnlyHere(mesh) ||
    isListed(mesh) ||
    holdsNewDevices(mesh) ||
    (!isOwn(mesh) && (isPrivate(mesh) || holdsUntold(mesh)));
  return {
    ndata: ndata.filter(stays),
    formerSnos: noteSnos(
      formerSnos,
      ndata.filter((mesh) => !stays(mesh)),
    ),
  };
}
