/*
 * A reader for where packages cannot be read: both lookups resolve to undefined.
 */
import type {PackageReader} from './types';

export const missingPackageReader: PackageReader = {
  available: false,
  read: async () => undefined,
  own: async () => undefined,
  operations: {},
};
