import {activateKeepAwakeAsync, deactivateKeepAwake} from 'expo-keep-awake';
import type {KeepAwake} from './types';

// A screen that goes dark is no reason to fail what asked for it.
const ignore = () => undefined;

export const keepAwake: KeepAwake = {
  activate: (tag) => void activateKeepAwakeAsync(tag).catch(ignore),
  deactivate: (tag) => void deactivateKeepAwake(tag).catch(ignore),
};
