// Settings that stay on the phone.

import type {Action} from '../../store/action';
import type {Callbacks} from '../../store/commonActions';
import {local, value} from './creators';

export const localPersistenceActions = {
  saveServerAddressChangeable: value('SAVE_SERVER_ADDRESS_CHANGEABLE', 'localPersistence'),
  saveAppOnceValues: local('SAVE_APP_ONCE_VALUES', 'localPersistence'),
  /** `resolved` gets the address before the slice has it. */
  saveServerAddress: (
    address: string,
    resolved?: Callbacks<string>['resolved'],
    rejected?: Callbacks['rejected'],
  ): Action<'SAVE_SERVER_ADDRESS'> => ({
    type: 'SAVE_SERVER_ADDRESS',
    payload: Promise.resolve(address),
    meta: {resolved, rejected, sync: 'localPersistence'},
  }),
  saveDns: local('SAVE_DNS', 'localPersistence'),
  saveLocale: local('SAVE_LOCALE', 'localPersistence'),
  saveUserPhone: value('SAVE_USER_PHONE', 'localPersistence'),
  saveMode: value('SAVE_MODE', 'local'),
  saveDebugFwPrint: value('SAVE_DEBUG_FW_PRINT', 'localPersistence'),
  saveForceBtDimming: value('SAVE_FORCE_BT_DIMMING', 'localPersistence'),
  saveUnfinishedUpdates: value('SAVE_UNFINISHED_UPDATES', 'localPersistence'),
};
