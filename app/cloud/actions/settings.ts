// Settings that stay on the phone.

import type {Action} from '../../store/action';
import type {Callbacks} from '../../store/commonActions';
import {local, value} from './creators';

export const localPersistenceActions = {
  saveServerAddressChangeable: value('SAVE_SERVER_ADDRESS_CHANGEABLE'),
  saveAppOnceValues: local('SAVE_APP_ONCE_VALUES'),
  /** `resolved` gets the address before the slice has it. */
  saveServerAddress: (
    address: string,
    resolved?: Callbacks<string>['resolved'],
    rejected?: Callbacks['rejected'],
  ): Action<'SAVE_SERVER_ADDRESS'> => ({
    type: 'SAVE_SERVER_ADDRESS',
    payload: Promise.resolve(address),
    meta: {resolved, rejected},
  }),
  saveDns: local('SAVE_DNS'),
  saveLocale: local('SAVE_LOCALE'),
  saveUserPhone: value('SAVE_USER_PHONE'),
  saveMode: value('SAVE_MODE'),
  saveDebugFwPrint: value('SAVE_DEBUG_FW_PRINT'),
  saveForceBtDimming: value('SAVE_FORCE_BT_DIMMING'),
  saveUnfinishedUpdates: value('SAVE_UNFINISHED_UPDATES'),
};
