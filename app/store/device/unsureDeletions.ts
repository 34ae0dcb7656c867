// Networks that this phone has asked the server to delete, without an answer. When one is gone later, nobody else has done it.

import {networkKey} from '../../common/networkKey';
import type {MeshConfig} from '../../common/records';

const keys = new Set<string>();

export const unsureDeletions = {
  add: (mesh: MeshConfig) => void keys.add(networkKey(mesh)),
  /** Tells whether it was one of them. */
  take: (mesh: MeshConfig): boolean => keys.delete(networkKey(mesh)),
};
