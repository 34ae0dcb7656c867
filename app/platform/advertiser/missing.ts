/*
 * Stands in where nothing can advertise: start rejects, but stop resolves, so cleaning up needs no
 * check first.
 */
import type {Advertiser} from './types';

export const missingAdvertiser: Advertiser = {
  available: false,
  start: () => Promise.reject(new Error('This device cannot advertise over Bluetooth.')),
  stop: async () => undefined,
};
