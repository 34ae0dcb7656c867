import {combineReducers} from 'redux';
import {aliossReducer} from './alioss';
import {deviceReducer} from './device';
import {deviceUIReducer} from './deviceUI';
import {disGroupReducer} from './disGroup';
import {disGroupUIReducer} from './disGroupUI';
import {localReducer} from './local';
import {localPersistenceReducer} from './localPersistence';
import {textileReducer} from './textile';
import {userReducer} from './user';
import {userUIReducer} from './userUI';
import {utilsReducer} from './utils';

/** Slices that write to the configuration do so in this order: a later one sees what an earlier one wrote. */
export const rootReducer = combineReducers({
  local: localReducer,
  user: userReducer,
  userUI: userUIReducer,
  utils: utilsReducer,
  device: deviceReducer,
  deviceUI: deviceUIReducer,
  disGroup: disGroupReducer,
  disGroupUI: disGroupUIReducer,
  localPersistence: localPersistenceReducer,
  alioss: aliossReducer,
  textile: textileReducer,
});

export type RootState = ReturnType<typeof rootReducer>;
