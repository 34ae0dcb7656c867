// Short-lived credentials for files of the user's own.

import {config} from '../../configs/config';
import type {Action} from '../../store/action';
import type {AliossState} from '../../store/alioss';
import type {Callbacks} from '../../store/commonActions';
import {httpClient} from '../httpClient';
import {request} from './creators';

export const ossService = {
  getAliOSSInputToken: ({type = 'input'}: {type?: string}) =>
    httpClient.get<AliossState>(config.api.aliOSSTokenGET.path.replace(':userDbid', '0'), {type}),
};

export const ossActions = {
  getAliOSSToken: request('GET_ALI_OSS_TOKEN', ossService.getAliOSSInputToken),
  getAliOSSTokenUserSetting: (
    resolved?: Callbacks<AliossState>['resolved'],
    rejected?: Callbacks['rejected'],
  ): Action<'GET_ALI_OSS_TOKEN_OF_USER_SETTING'> => ({
    type: 'GET_ALI_OSS_TOKEN_OF_USER_SETTING',
    payload: ossService.getAliOSSInputToken({}),
    meta: {resolved, rejected},
  }),
};
