/*
 * Stands in where there is no bus: sending rejects, and listening reports nothing.
 */
import type {DaliBus} from './types';

export const missingDaliBus: DaliBus = {
  available: false,
  busCount: 0,
  pathOf: () => undefined,
  send: () => Promise.reject(new Error('This device has no DALI bus.')),
  listen: () => () => undefined,
};
