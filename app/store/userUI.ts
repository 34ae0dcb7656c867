/*
 * Tracks which account requests are running, one flag for each kind, all false at first. The table
 * `flags` ties request actions to their flags, and `pendingCases` makes the reducer cases from it.
 */
import type {ActionType} from './actionTypes';
import {pendingCases, slice} from './slice';

const defaults = () => ({
  registerPending: false,
  resetUserPasswdPending: false,
  loginPending: false,
  changeUserNamePending: false,
  changeUserPasswdPending: false,
  checkTokenPending: false,
  clientUserInfoPending: false,
  otherUserPending: false,
  changeUserHeadImagePending: false,
  changeUserAddrPending: false,
  changeUserEmailPending: false,
});

/** Which account requests are running. */
type UserUIState = ReturnType<typeof defaults>;

/**
 * A new request needs its flag both here and in `defaults`, from which the type of the state is
 * derived.
 */
const flags: {[T in ActionType]?: keyof UserUIState} = {
  REGISTER: 'registerPending',
  LOGIN: 'loginPending',
  CHECK_TOKEN: 'checkTokenPending',
  UPDATE_CLIENT_USER_INFO: 'clientUserInfoPending',
  GET_USER_INFO: 'otherUserPending',
  CHANGE_USER_PASSWD: 'changeUserPasswdPending',
  RESET_USER_PASSWD: 'resetUserPasswdPending',
  CHANGE_USER_NAME: 'changeUserNamePending',
  CHANGE_USER_ADDR: 'changeUserAddrPending',
  CHANGE_USER_EMAIL: 'changeUserEmailPending',
  CHANGE_USER_HEADIMAGE: 'changeUserHeadImagePending',
};

/**
 * Logging out clears all flags, even those of requests still running.
 */
export const userUIReducer = slice<UserUIState>(defaults, {
  ...pendingCases<UserUIState>(flags),
  LOGOUT: defaults,
});
