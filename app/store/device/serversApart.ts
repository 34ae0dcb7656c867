// Servers in houses have no names, and that of another house may have the same address. Whoever works in both has networks of
// both: what waits for one server must not go to the other, where the same numbers stand for other networks.

import {networkKey} from '../../common/networkKey';
import type {MeshConfig} from '../../common/records';
import {config} from '../../configs/config';
import {mapKeep, put} from './keep';
import {isOwn, ownerOfNewMeshes} from './meshes';
import {digestOfKey, networkDigest} from './networkName';

/** So many of its networks tell a server, as some may be deleted until the phone is back. */
const MOST_NAMED = 5;

/** The meshes as they belong to the server that lists networks with these keys. */
export function withServersApart(ndata: MeshConfig[], listed: ReadonlySet<string>): MeshConfig[] {
  if (config.domain.startsWith('https:') || !listed.size) return ndata;
  const {appServerAddr: address, appLoginName} = ownerOfNewMeshes();
  const isListed = (mesh: MeshConfig) => listed.has(networkKey(mesh));
  const known = ndata.filter((mesh) => mesh.cloudId && isOwn(mesh));
  const isAnother = known.length > 0 && !known.some(isListed);
  const names = known.slice(0, MOST_NAMED).map(networkDigest);

  const theirs = [address, ...names].join('#');
  const isBack = (mesh: MeshConfig) => {
    const [before, ...named] = mesh.appServerAddr?.split('#') ?? [];
    if (!named.length || before !== address || mesh.appLoginName !== appLoginName) return false;
    return [...listed].some((key) => named.includes(digestOfKey(key)));
  };
  return mapKeep(ndata, (mesh) => {
    if (isBack(mesh)) return put(mesh, 'appServerAddr', address);
    return isAnother && isOwn(mesh) ? put(mesh, 'appServerAddr', theirs) : mesh;
  });
}
