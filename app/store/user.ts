/*
 * Keeps the account part of the store: who is logged in, what the server says about itself, and
 * public data of this and other users. Answers to requests are merged into the state, while
 * logging out rebuilds it from the defaults and carries over only the server's fields. The cases
 * stay free of side effects: token and API version reach the running app through `putInUse`,
 * handed to `after`. On a start, the stored slice is checked field by field before it replaces the
 * defaults.
 */
import type {AreaRecord} from '../common/cloudRecords';
import {soundAnswer} from '../common/serverFields';
import {config} from '../configs/config';
import {putInUse} from '../configs/inUse';
import type {ActionType} from './actionTypes';
import type {After} from './after';
import {asRecord, asRecords, asText, isRecord} from './device/input';
import {type Case, type Cases, sliceOfResults, soundFields} from './slice';

/** Whether the user has an account at a server. */
export const isWithAccount = (secret: Partial<LoginRecord> | null | undefined): boolean =>
  !!secret && secret.localControl !== true;

/** The server's login answer, or the mark of a user who works without a server. */
export interface LoginRecord {
  token?: string;
  /**
   * Only the exact value true marks work without a server. With any other value, or none, the
   * record counts as an account.
   */
  localControl?: boolean;
  [more: string]: unknown;
}

export interface PublicInfo {
  id?: number | string;
  name?: string;
  phone?: string;
  addr?: string;
  email?: string;
  headimage?: string;
  [more: string]: unknown;
}

export interface Login {
  secret?: LoginRecord | null;
  publicInfo?: PublicInfo | null;
}

export interface ServerCfg {
  sysName?: string;
  sysVersion?: string;
  allowUserRegister?: boolean;
  logo?: string;
}

/**
 * An `id` of 0 or none makes a stored map count as absent when it is read back.
 */
export interface AreaMap {
  id: number;
  areas: readonly AreaRecord[];
}

export interface UserState {
  /** the navigator waits for it */
  gotReducerFromAsyncStorage: boolean;
  /** of the server */
  sysName: string;
  apiVersion: string;
  allowUserRegister: boolean;
  logo: string;
  /** null when logged out */
  secret: LoginRecord | null;
  publicInfo: PublicInfo | null;
  updatePending: boolean;
  /**
   * By user id, or under 'anonymous' when the request named none.
   */
  users: Record<string, unknown>;
  /**
   * The `secret` of the latest login answer, null if that had none. The default is an empty
   * object, so test `secret` to see whether someone is logged in.
   */
  user: LoginRecord | null;
  /** keys in hex of the networks that the server has not taken since the login */
  refusedUploads: string[];
  /** as the server has last told them, for the next start; null when there are none */
  areaMap: AreaMap | null;
  /** answer to the check of a token */
  result?: unknown;
  alioss?: {region?: string; bucket?: string};
}

/**
 * A function, so that each reset gets new objects and lists.
 */
const defaults = (): UserState => ({
  gotReducerFromAsyncStorage: false,
  sysName: '',
  apiVersion: config.apiVersionDefault,
  allowUserRegister: false,
  logo: '',
  secret: null,
  publicInfo: null,
  updatePending: false,
  users: {},
  user: {},
  refusedUploads: [],
  areaMap: null,
});

const ANONYMOUS = 'anonymous';

type Change<T extends ActionType> = Case<UserState, T>;

/**
 * Fields of the answer land directly in the slice and replace those of the same name.
 */
const merge: Change<'GET_BIND_PHONE_SEND' | 'GET_BIND_PHONE_VERIFY' | 'EMAIL_SEND'> = (state, {payload}) => ({
  ...state,
  ...asRecord(payload),
});

/**
 * `refusedUploads` and `areaMap` come after the answer is spread, so nothing from the previous
 * login survives here.
 */
const login: Change<'LOGIN' | 'SAVE_LOGIN' | 'LOGIN_CODE' | 'CHECK_LOGIN'> = (state, {payload}) => ({
  ...state,
  ...asRecord(payload),
  user: payload?.secret ?? null,
  refusedUploads: [],
  areaMap: null,
});

/** What belongs to the server stays, what belonged to the user goes. */
const logout = ({sysName, apiVersion, allowUserRegister, logo}: UserState): UserState => ({
  ...defaults(),
  sysName,
  apiVersion,
  allowUserRegister,
  logo,
  gotReducerFromAsyncStorage: true,
});

/**
 * `logo` is the fallback for an answer without one: 'default' when the server has answered, ''
 * when the request failed.
 */
function serverConfig(state: UserState, data: ServerCfg, logo: string, after: After): UserState {
  // An empty version falls back to the default, so the state and `putInUse` get the same usable
  // value.
  const apiVersion = asText(data.sysVersion) || config.apiVersionDefault;
  after(() => putInUse({apiVersion}));
  return {
    ...state,
    sysName: asText(data.sysName),
    apiVersion,
    allowUserRegister: data.allowUserRegister as boolean,
    logo: asText(data.logo) || logo,
  };
}

const userInfo: Change<'GET_USER_INFO'> = (state, {payload, data}) => {
  const id = data.userId ?? ANONYMOUS;
  // Ids may be numbers or strings, so 7 and '7' must match. Without an own id nothing counts as
  // own; otherwise a missing one could match by its text.
  const isOwn = state.publicInfo?.id !== undefined && String(state.publicInfo.id) === String(id);
  return {
    ...state,
    users: {...state.users, [id]: payload},
    publicInfo: isOwn && isRecord(payload) ? payload : state.publicInfo,
  };
};

/**
 * Builds the case for one field. Spreading a null `publicInfo` gives no fields, so the first
 * change creates the record.
 */
const ownInfo =
  (field: keyof PublicInfo) =>
  (state: UserState, {data}: {data: string}): UserState => ({
    ...state,
    publicInfo: {...state.publicInfo, [field]: data},
  });

function areaMapOf(stored: unknown): AreaMap | null {
  const {id, areas} = asRecord<AreaMap>(stored);
  return id ? {id, areas: asRecords<AreaRecord>(areas) as AreaRecord[]} : null;
}

const readBack: Change<'GET_REDUCER_FROM_ASYNC_STORAGE'> = (state, {payload, after}) => {
  const stored = soundAnswer(payload?.user);
  // If nothing sound is stored, the defaults are taken and neither token nor version is put in
  // use.
  const fields = stored ? soundFields(stored, defaults()) : defaults();
  after(() => {
    if (stored && fields.secret) putInUse({token: asText(fields.secret.token)});
    if (stored && fields.apiVersion) putInUse({apiVersion: fields.apiVersion});
  });
  // The flag is set last and also when nothing was stored, or the navigator would wait forever.
  return {...state, ...fields, areaMap: areaMapOf(fields.areaMap), gotReducerFromAsyncStorage: true};
};

const cases: Cases<UserState> = {
  SET_ALLOW_USER_REGISTER: (state, {data}) => ({...state, allowUserRegister: data}),
  GET_SERVER_CFG: (state, {payload, after}) => serverConfig(state, asRecord(payload?.data), 'default', after),
  GET_SERVER_CFG_FAIL_DEFAULT: (state, {after}) => serverConfig(state, {allowUserRegister: false}, '', after),
  LOGIN: login,
  SAVE_LOGIN: login,
  LOGIN_CODE: login,
  CHECK_LOGIN: login,
  CHECK_TOKEN: (state, {payload}) => ({...state, result: payload}),
  GET_BIND_PHONE_SEND: merge,
  GET_BIND_PHONE_VERIFY: merge,
  EMAIL_SEND: merge,
  SAVE_AREA_MAP: (state, {data}) => ({...state, areaMap: data}),
  // An answer that is no record leaves the state object as it is, so the known data stays.
  UPDATE_CLIENT_USER_INFO: (state, {payload}) => (isRecord(payload) ? {...state, publicInfo: payload} : state),
  GET_USER_INFO: userInfo,
  UPDATE_USER_NAME_LOCAL: ownInfo('name'),
  UPDATE_USER_PHONE_LOCAL: ownInfo('phone'),
  UPDATE_USER_ADDR_LOCAL: ownInfo('addr'),
  UPDATE_USER_EMAIL_LOCAL: ownInfo('email'),
  UPDATE_USER_HEAD_IMAGE_LOCAL: ownInfo('headimage'),
  REFUSE_UPLOAD: (state, {data}) => ({...state, refusedUploads: [...state.refusedUploads, data]}),
  LOGOUT: logout,
  // Differs from LOGOUT in that it also takes the token out of use, once the new state has been
  // computed.
  LOGOUT_BACKEND: (state, {after}) => {
    after(() => putInUse({token: ''}));
    return logout(state);
  },
  // Replaces `alioss` as a whole and copies just these two fields, so nothing else from the answer
  // gets into the store.
  GET_ALI_OSS_TOKEN_OF_USER_SETTING: (state, {payload}) => {
    const {region, bucket} = asRecord(payload);
    return {...state, alioss: {region, bucket}};
  },
  GET_REDUCER_FROM_ASYNC_STORAGE: readBack,
};

export const userReducer = sliceOfResults(defaults, cases);
