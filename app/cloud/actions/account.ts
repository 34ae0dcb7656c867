// Logging in and out, registration, and what the server knows of the user.

import type {Action} from '../../store/action';
import type {ActionType} from '../../store/actionTypes';
import type {Callbacks} from '../../store/commonActions';
import type {LoginRecord} from '../../store/user';
import {clearStored, clearStoredNetworks} from '../services/clearStored';
import {checkLogin, checkToken, type Login, loginWithCode, loginWithPassword, logoutBackend} from '../services/login';
import {type UserInfoAnswer, userService} from '../services/userService';
import {beginLogin, changeLogin} from '../session';
import {local, request} from './creators';

type Resolved<T> = Callbacks<T>['resolved'];
type Rejected = Callbacks['rejected'];

/**
 * For creators that take the phone number and the callbacks one by one, where `request` takes a
 * single object. `ask` runs as soon as the creator is called, so making the action already sends
 * the request.
 */
const aboutPhone =
  <T extends ActionType>(type: T, ask: (phone: string) => Promise<unknown>) =>
  (phone: string, resolved?: Resolved<unknown>, rejected?: Rejected) => ({
    type,
    payload: ask(phone),
    meta: {resolved, rejected},
  });

/**
 * Turns an empty answer into a rejection, so that whoever waits for a user never gets a success
 * without one. What is thrown is a plain string, not an Error, and `updateClientUserInfo` rejects
 * with the same one.
 */
async function knownUser(id: number | string | undefined): Promise<UserInfoAnswer> {
  const info = await userService.getUserInfo(id);
  if (!info) throw 'getUserInfoError';
  return info;
}

/**
 * Both ways of logging in differ only in the service and the type. The payload resolves to the
 * record with the token and to the user's info together, so `resolved` is not called on the token
 * alone: a login whose user cannot be had ends in `rejected`.
 */
const withLogin =
  <T extends 'LOGIN' | 'LOGIN_CODE'>(type: T, login: (username: string, secret: string) => Promise<Login>) =>
  (username: string, secret: string, resolved?: Resolved<Login>, rejected?: Rejected) => ({
    type,
    payload: login(username, secret),
    meta: {resolved, rejected},
  });

/**
 * `bindActions` merges these with the other groups into one object, so a name used here must not
 * occur in another group, or the later group would replace it.
 */
export const userActions = {
  login: withLogin('LOGIN', loginWithPassword),
  loginCode: withLogin('LOGIN_CODE', loginWithCode),
  checkLogin: (): Action<'CHECK_LOGIN'> => ({type: 'CHECK_LOGIN', payload: checkLogin()}),
  // Takes no `rejected`. The token is used for the check alone, and later requests go on with the
  // one in use.
  checkToken: (token: string, resolved?: Resolved<Login>): Action<'CHECK_TOKEN'> => ({
    type: 'CHECK_TOKEN',
    payload: checkToken(token),
    meta: {resolved},
  }),
  // The session changes when the creator is called, before the action reaches the store. Null, or
  // a record without a token such as `{localControl: true}`, begins a login with the empty token,
  // and answers that belong to an earlier login or log-out then leave the new record alone.
  saveLogin(secret: LoginRecord | null = null): Action<'SAVE_LOGIN'> {
    beginLogin(secret?.token ?? '');
    return {type: 'SAVE_LOGIN', payload: {secret}};
  },
  /** On the phone alone; the token stays for `logoutBackend`, which ends the login on the server. */
  logout(): Action<'LOGOUT'> {
    changeLogin();
    return {type: 'LOGOUT'};
  },
  // The phone is out of the account whatever the server answers, and the next login may run already.
  logoutBackend: request(
    'LOGOUT_BACKEND',
    (_: object) => logoutBackend(),
    () => ({suppressErrorToast: true}),
  ),

  getServerCfg: request('GET_SERVER_CFG', userService.getServerCfg, () => ({suppressErrorToast: true})),
  // Meant for the `rejected` of `getServerCfg`, whose failures show no toast; it carries nothing
  // but its type.
  getServerCfgFailDefault: (): Action<'GET_SERVER_CFG_FAIL_DEFAULT'> => ({
    type: 'GET_SERVER_CFG_FAIL_DEFAULT',
  }),
  setAllowUserRegister: local('SET_ALLOW_USER_REGISTER'),
  /** The server does not take the network with this key. */
  refuseUpload: local('REFUSE_UPLOAD'),
  saveAreaMap: local('SAVE_AREA_MAP'),
  getBackendVersion: request('GET_BACKEND_VERSION', (_: object) => userService.getBackendVersion()),

  register: request('REGISTER', userService.register),
  registerAccount: request('REGISTER_ACCOUNT', userService.registerAccount),
  getVcode: request('GET_VCODE', userService.getVcode),
  getUserForgetPasswdVerification: request(
    'GET_USER_FORGETPASSWD_VERIFICATION',
    userService.getUserForgetPasswdVerification,
  ),
  resetUserPasswd: request('RESET_USER_PASSWD', userService.resetUserPasswd),
  changeUserPasswd: request('CHANGE_USER_PASSWD', userService.changeUserPasswd),

  checkUserExistence: aboutPhone('CHECK_USER', userService.checkUserExistence),
  getLoginVerification: aboutPhone('GET_LOGIN_VERIFICATION', userService.getLoginVerification),
  getUserChangeDevOwnerVerification: aboutPhone(
    'GET_USER_CHANGE_DEV_OWNER_VERIFICATION',
    userService.getUserChangeDevOwnerVerification,
  ),
  getBindPhoneSend: request('GET_BIND_PHONE_SEND', userService.getBindPhoneSend),
  getBindPhoneVerify: request('GET_BIND_PHONE_VERIFY', userService.getBindPhoneVerify),

  // The id travels in `meta` as well, so the slices can tell whose info was asked for.
  getUserInfo: (userId: number | string): Action<'GET_USER_INFO'> => ({
    type: 'GET_USER_INFO',
    payload: knownUser(userId),
    meta: {data: {userId}},
  }),
  // Without a record it rejects at once and sends no request. The cast is for the compiler only: a
  // record may lack an id, and `knownUser` takes undefined too.
  updateClientUserInfo: ({secret}: {secret?: LoginRecord | null}): Action<'UPDATE_CLIENT_USER_INFO'> => ({
    type: 'UPDATE_CLIENT_USER_INFO',
    payload: secret ? knownUser(secret.id as number) : Promise.reject('getUserInfoError'),
  }),
  changeUserName: request('CHANGE_USER_NAME', userService.changeUserName),
  changeUserAddr: request('CHANGE_USER_ADDR', userService.changeUserAddr),
  changeUserEmail: request('CHANGE_USER_EMAIL', userService.changeUserEmail),
  changeUserInfo: request('CHANGE_USER_INFO', userService.changeUserInfo),
  changeUserHeadImage: request('CHANGE_USER_HEADIMAGE', userService.changeUserHeadImage),
  // The copy on the phone, once the server has taken the change.
  updateUserNameLocal: local('UPDATE_USER_NAME_LOCAL'),
  updateUserAddrLocal: local('UPDATE_USER_ADDR_LOCAL'),
  updateUserPhonerLocal: local('UPDATE_USER_PHONE_LOCAL'),
  updateUserEmailLocal: local('UPDATE_USER_EMAIL_LOCAL'),

  // The creator is built inside the call so that the callbacks can be left out altogether;
  // `request` by itself wants an object.
  clear: (callbacks: Callbacks<void> = {}) => request('CLEAR', (_: object) => clearStored())(callbacks),
  // Has the same type as `clear`, so the slices cannot tell the two apart by it; only the work on
  // the storage differs.
  clearCache: (callbacks: Callbacks<void> = {}) => request('CLEAR', (_: object) => clearStoredNetworks())(callbacks),
};
