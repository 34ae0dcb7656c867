// The record from which a device learns its mesh.

import type {ClientConfig} from '../../common/records';
import {bytes, type Layout, u16, writeFields} from '../../mesh/packets/fields';
import type {NfcTag} from '../../platform/nfc/types';
import {bytesOf} from '../../utils/quickCrypto';
import {lengthOf, seal} from './sealed';

export const MESH_INFO_BLOCK = 128;
const KEY_LENGTH = 16;

/** Meshes have keys of 16 characters; the record of another mesh would be as much longer or shorter. */
export const meshInfoLayout = {
  netKey: bytes(KEY_LENGTH),
  appKey: bytes(KEY_LENGTH),
  address: u16,
} satisfies Layout;

export async function meshInfoRecord(
  tag: NfcTag,
  {user_mesh_pwd, user_mesh_name}: Pick<ClientConfig, 'user_mesh_pwd' | 'user_mesh_name'>,
  meshAddress: number,
): Promise<number[]> {
  const sealed = await seal(
    tag,
    writeFields(meshInfoLayout, {
      netKey: [...bytesOf(user_mesh_pwd)],
      appKey: [...bytesOf(user_mesh_name)],
      address: meshAddress,
    }),
  );
  return [...lengthOf(sealed), ...sealed];
}
