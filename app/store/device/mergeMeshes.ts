// The meshes that two devices have changed, each without knowing of the other.

import {newPeerGateway, peerGatewaysOf} from '../../common/busNodes';
import {isSameNetwork, networkKey} from '../../common/networkKey';
import {nodesOf} from '../../common/nodeStatus';
import type {MeshConfig} from '../../common/records';
import {withPeerGateways} from './busNodes';
import {pick, sameValue, without} from './keep';
import type {Doubts} from './mergeEdits';
import {mergeMesh, ownFields} from './mergeMesh';

/** Somebody has set something up there. */
export const isInUse = (mesh: MeshConfig) =>
  nodesOf(mesh).length > 0 || peerGatewaysOf(mesh).some(({buses}) => buses.length);

const isSameMesh = (one: MeshConfig, other: MeshConfig): boolean =>
  sameValue(without(one, ownFields), without(other, ownFields));

export const areSameMeshes = (some: readonly MeshConfig[], others: readonly MeshConfig[]): boolean =>
  some.length === others.length && some.every((mesh, place) => isSameMesh(mesh, others[place]));

/** What people set up there; the rest says which mesh it is. */
const contents = ['b_virtual_screens', 'b_screen_groups', 'gateways', 'ipfsRelaysManual'] as const;

const asPartOf = (house: MeshConfig, mesh: MeshConfig): MeshConfig =>
  isSameNetwork(house, mesh) ? mesh : {...without(house, contents), ...(pick(mesh, contents) as MeshConfig)};

/** Two parts of a house that was set up apart have known no more than that there are other devices. */
function beforeMeeting(one: MeshConfig, other: MeshConfig): MeshConfig {
  const known = new Set(peerGatewaysOf(other).map(({peer}) => peer));
  const both = peerGatewaysOf(one).flatMap(({peer}) => (known.has(peer) ? newPeerGateway(peer) : []));
  const b_screen_groups = one.b_screen_groups.filter((group) => group.is_all_group);
  return {...withPeerGateways(one, both), b_screen_groups, b_virtual_screens: [], ipfsRelaysManual: []};
}

const meet = (house: MeshConfig, guest: MeshConfig) => mergeMesh(beforeMeeting(guest, house), guest, house);

/** The largest, on all devices alike. */
function houseIn(meshes: readonly MeshConfig[]): MeshConfig | undefined {
  const sizeOf = (mesh: MeshConfig) => nodesOf(mesh).length;
  const [house] = meshes
    .filter(isInUse)
    .sort((one, other) => sizeOf(other) - sizeOf(one) || (networkKey(one) < networkKey(other) ? -1 : 1));
  return house;
}

/** With all that is in use as one mesh. */
function asOne<T extends readonly MeshConfig[]>(meshes: T, house: MeshConfig | undefined): T | MeshConfig[] {
  const parts = meshes.filter(isInUse);
  if (!house || parts.every((mesh) => mesh === parts[0] && isSameNetwork(mesh, house))) return meshes;
  const whole = parts.map((mesh) => asPartOf(house, mesh)).reduce(meet);
  const others = meshes.filter((mesh) => !parts.includes(mesh) && !isSameNetwork(mesh, house));
  return [whole, ...others];
}

/**
 * An account has one house. Devices that were set up apart have made several: the largest takes the others in, on all devices
 * alike.
 */
export const inOneHouse = (meshes: MeshConfig[]): MeshConfig[] => asOne(meshes, houseIn(meshes));

/**
 * A mesh that only one of both has was made there, or taken away by the other. `base`: what has become of all that both have
 * known. Where a part of the house lives on by itself after others have taken it in, it is still the same.
 */
export function mergeMeshes(
  base: readonly MeshConfig[] | undefined,
  mine: readonly MeshConfig[],
  theirs: readonly MeshConfig[],
  {former = [], doubted}: Doubts<readonly MeshConfig[]> = {},
): MeshConfig[] {
  const house = houseIn([...theirs, ...mine]);
  const [before, here, there] = [base ?? [], mine, theirs].map((meshes) => asOne(meshes, house));
  const sameIn = (meshes: readonly MeshConfig[] | undefined, mesh: MeshConfig) =>
    meshes?.find((each) => isSameNetwork(each, mesh));
  const isNews = (mesh: MeshConfig) => {
    const old = sameIn(before, mesh);
    return old ? !isSameMesh(old, mesh) : isInUse(mesh);
  };
  const earlier = former.map(({value, isCommon}) => ({value: value && asOne(value, house), isCommon}));
  const common = there.flatMap((mesh) => {
    const own = sameIn(here, mesh);
    if (own)
      return mergeMesh(sameIn(before, mesh) ?? beforeMeeting(own, mesh), own, mesh, {
        former: earlier.map(({value, isCommon}) => ({value: sameIn(value, mesh), isCommon})),
        doubted,
      });
    return !sameIn(before, mesh) || isNews(mesh) ? mesh : [];
  });
  return [...common, ...here.filter((mesh) => !sameIn(there, mesh) && isNews(mesh))];
}
