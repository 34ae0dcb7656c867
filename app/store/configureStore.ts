import {applyMiddleware, createStore, type Reducer, type Store, type UnknownAction} from 'redux';
import {effectQueue} from './after';
import {asyncActionCallbackMiddleware} from './middleware/callbacks';
import {utilsMiddleware} from './middleware/errorToast';
import {functionActions} from './middleware/functionActions';
import {promiseMiddleware} from './middleware/promise';
import {storageSyncMiddleware} from './middleware/storageSync';
import {tabTopicsDelayMiddleware} from './middleware/tabTopicsDelay';
import {type RootState, rootReducer} from './rootReducer';
import type {Storage} from './storage/createStorage';
import {storageService} from './storageService';

export type AppStore = Store<RootState>;

/** To be called once: the app has one store. Tests bring a storage of their own. */
export function configureStore(storage: Storage = storageService): AppStore {
  const effects = effectQueue();
  const store = createStore(
    effects.collecting(rootReducer) as unknown as Reducer<RootState, UnknownAction>,
    applyMiddleware(
      functionActions,
      promiseMiddleware,
      asyncActionCallbackMiddleware,
      tabTopicsDelayMiddleware,
      utilsMiddleware,
      storageSyncMiddleware(storage),
    ),
  );
  // No middleware: it would come after the subscribers, and these expect driver and configuration to follow the state.
  store.subscribe(effects.run);
  return store;
}
