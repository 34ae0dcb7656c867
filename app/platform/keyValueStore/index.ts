import {SQLiteStorage} from 'expo-sqlite/kv-store';
import type {KeyValueStore} from './types';

// SQLite of its own, read without the cursor window that limits entries of the phone's usual store to about 2 MB.
export const keyValueStore: KeyValueStore = new SQLiteStorage('keyValueStore');
