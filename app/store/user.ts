import {soundAnswer} from '../common/serverFields';
import {config} from '../configs/config';
import type {Action} from './action';
import type {After} from './after';
import {asRecord, asText, isRecord} from './device/input';
import {type Cases, sliceOfResults, soundFields, storedSlice} from './slice';

/** Whether the user has an account at a server. */
export const isWithAccount = (secret: Partial<LoginRecord> | null | undefined): boolean =>
  !!secret && secret.localControl !== true;

/** The server's login answer, or the mark of a user who works without a server. */
export interface LoginRecord {
  token?: string;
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
  users: Record<string, unknown>;
  user: LoginRecord | null;
  /** keys in hex of the networks that the server has not taken since the login */
  refusedUploads: string[];
  /** answer to the check of a token */
  result?: unknown;
  alioss?: {region?: string; bucket?: string};
}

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
});

const ANONYMOUS = 'anonymous';

const merge = (state: UserState, {payload}: Action): UserState => ({...state, ...asRecord<UserState>(payload)});

const login = (state: UserState, action: Action): UserState => ({
  ...merge(state, action),
  user: asRecord<UserState>(action.payload).secret ?? null,
  refusedUploads: [],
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

function serverConfig(state: UserState, data: Partial<Record<string, unknown>>, logo: string, after: After): UserState {
  const apiVersion = asText(data.sysVersion) || config.apiVersionDefault;
  after(() => {
    config.apiVersion = apiVersion;
  });
  return {
    ...state,
    sysName: asText(data.sysName),
    apiVersion,
    allowUserRegister: data.allowUserRegister as boolean,
    logo: asText(data.logo) || logo,
  };
}

function userInfo(state: UserState, {payload, meta}: Action): UserState {
  const id = meta?.userId ?? ANONYMOUS;
  const isOwn = state.publicInfo?.id !== undefined && String(state.publicInfo.id) === String(id);
  return {
    ...state,
    users: {...state.users, [id]: payload},
    publicInfo: isOwn && isRecord(payload) ? payload : state.publicInfo,
  };
}

const ownInfo =
  (field: keyof PublicInfo, given: 'name' | 'phone' | 'addr' | 'email' | 'headImage') =>
  (state: UserState, {meta}: Action): UserState => ({
    ...state,
    publicInfo: {...state.publicInfo, [field]: meta?.[given]},
  });

function readBack(state: UserState, action: Action, after: After): UserState {
  const stored = soundAnswer(storedSlice(action, 'user'));
  const fields = stored ? soundFields(stored, defaults()) : defaults();
  after(() => {
    if (stored && fields.secret) config.token = asText(fields.secret.token);
    if (stored && fields.apiVersion) config.apiVersion = fields.apiVersion;
  });
  return {...state, ...fields, gotReducerFromAsyncStorage: true};
}

const cases: Cases<UserState> = {
  SET_ALLOW_USER_REGISTER: (state, {meta}) => ({...state, allowUserRegister: meta?.data as boolean}),
  GET_SERVER_CFG: (state, {payload}, after) =>
    serverConfig(state, asRecord(asRecord<{data: unknown}>(payload).data), 'default', after),
  GET_SERVER_CFG_FAIL_DEFAULT: (state, _, after) => serverConfig(state, {allowUserRegister: false}, '', after),
  LOGIN: login,
  SAVE_LOGIN: login,
  LOGIN_CODE: login,
  CHECK_LOGIN: login,
  CHECK_TOKEN: (state, {payload}) => ({...state, result: payload}),
  GET_BIND_PHONE_SEND: merge,
  GET_BIND_PHONE_VERIFY: merge,
  EMAIL_SEND: merge,
  UPDATE_CLIENT_USER_INFO: (state, {payload}) => (isRecord(payload) ? {...state, publicInfo: payload} : state),
  GET_USER_INFO: userInfo,
  UPDATE_USER_NAME_LOCAL: ownInfo('name', 'name'),
  UPDATE_USER_PHONE_LOCAL: ownInfo('phone', 'phone'),
  UPDATE_USER_ADDR_LOCAL: ownInfo('addr', 'addr'),
  UPDATE_USER_EMAIL_LOCAL: ownInfo('email', 'email'),
  UPDATE_USER_HEAD_IMAGE_LOCAL: ownInfo('headimage', 'headImage'),
  REFUSE_UPLOAD: (state, {meta}) => ({...state, refusedUploads: [...state.refusedUploads, meta?.data as string]}),
  LOGOUT: logout,
  LOGOUT_BACKEND: (state, _, after) => {
    after(() => {
      config.token = '';
    });
    return logout(state);
  },
  GET_ALI_OSS_TOKEN_OF_USER_SETTING: (state, {payload}) => {
    const {region, bucket} = asRecord<{region: string; bucket: string}>(payload);
    return {...state, alioss: {region, bucket}};
  },
  GET_REDUCER_FROM_ASYNC_STORAGE: readBack,
};

export const userReducer = sliceOfResults(defaults, cases);
