import {keyStore} from '../platform/keyStore';
import {keyValueStore} from '../platform/keyValueStore';
import {createStorage} from './storage/createStorage';

/** The one way to stored slices: see `createStorage`. */
export const storageService = createStorage(keyValueStore, keyStore);
