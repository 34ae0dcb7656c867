// Settings that stay on the phone.

import type {Action} from '../../store/action';
import type {Callbacks} from '../../store/commonActions';
import {local, value} from './creators';

export const localPersistenceActions = {
  saveServerAddressChangeable: value<boolean>('SAVE_SERVER_ADDRESS_CHANGEABLE', 'localPersistence'),
  saveAppOnceValues: local<{appOnceEditScene?: boolean}>('SAVE_APP_ONCE_VALUES', 'localPersistence'),
  /** `resolved` gets the address before the slice has it. */
  saveServerAddress: (
    address: string,
    resolved?: Callbacks<string>['resolved'],
    rejected?: Callbacks['rejected'],
  ): Action => ({
    type: 'SAVE_SERVER_ADDRESS',
    payload: Promise.resolve(address),
    meta: {resolved, rejected, sync: 'localPersistence'},
  }),
  saveDns: local<{domain: string; ip: string}>('SAVE_DNS', 'localPersistence'),
  saveLocale: local<string>('SAVE_LOCALE', 'localPersistence'),
  saveUserPhone: value<string>('SAVE_USER_PHONE', 'localPersistence'),
  saveMode: value<number>('SAVE_MODE', 'local'),
  saveDebugFwPrint: value<boolean>('SAVE_DEBUG_FW_PRINT', 'localPersistence'),
  saveForceBtDimming: value<boolean>('SAVE_FORCE_BT_DIMMING', 'localPersistence'),
};
