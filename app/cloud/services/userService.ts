import {genDefaultMeshSetting, type RegisterBody} from '../../common/newMesh';
import type {MeshConfig} from '../../common/records';
import {config} from '../../configs/config';
import type {LoginRecord, PublicInfo, ServerCfg, UserState} from '../../store/user';
import {isEmail} from '../../utils/validators';
import {httpClient} from '../httpClient';

const {api} = config;
const {get, post, put} = httpClient;

/** The server takes 0 for the logged-in user. */
const forSelf = (path: string) => path.replace(':userDbid', '0');

const on = (serverAddr: string, {path}: {path: string}) => serverAddr + api.apiPath + path;

const contact = (phoneOrEmail?: string) => (isEmail(phoneOrEmail) ? {email: phoneOrEmail} : {phone: phoneOrEmail});

type Id = number | string;

/** The server need not be the one in use. */
interface At {
  serverAddr: string;
}
interface ToContact extends At {
  phoneOrEmail: string;
}
interface WithCode extends ToContact {
  password: string;
  verifCode: string;
}

interface Registration extends RegisterBody {
  phoneOrEmail?: string;
  password?: string;
  verifCode?: string;
}

export type UserInfoAnswer = PublicInfo & {data?: {user?: unknown}};

interface ServerCfgAnswer {
  data?: ServerCfg;
}

let latestCfg: Promise<ServerCfgAnswer> = Promise.resolve({});

/** Whoever asked about another server before gets the answer to the latest question too, however late the own one is. */
async function whenLatest(asked: Promise<ServerCfgAnswer>): Promise<ServerCfgAnswer> {
  await asked.catch(() => {});
  return asked === latestCfg ? asked : whenLatest(latestCfg);
}

/** Answers are the server's, of any shape; the types say what is hoped for. */
export const userService = {
  login: (username: string, password: string) =>
    post<{data?: LoginRecord}>(api.appLoginPOST.path, {username, password, platform: 'app'}),
  loginCode: (username: string, verifycode: string) =>
    post<LoginRecord & {id?: Id}>(api.loginVerificationPOST.path, {username, verifycode}),
  async checkToken(accesstoken: string) {
    const answer = await post<LoginRecord & {id?: Id; success?: boolean}>('/accesstoken', {accesstoken});
    if (answer?.success !== true) throw 'wrong token';
    return {...answer, token: accesstoken};
  },
  getCurrentUserId: () => get<Id>(api.currentUserIdGET.path),
  getUserLoginInfo: () => get<{data?: LoginRecord}>(forSelf(api.checkLoginGET.path)),
  getUserInfo: (id: Id | undefined) => get<UserInfoAnswer | null>(`${api.userInfoGET.path}${id}`),
  checkUserExistence: (phone: string) => get(api.checkUserExistenceGET.path, {phone}),

  getVcode: ({serverAddr, phoneOrEmail}: ToContact) =>
    post(on(serverAddr, api.registerRequestPOST), contact(phoneOrEmail)),
  getLoginVerification: (phone: string) => put(api.loginVerificationPUT.path + phone, {}),
  getBindPhoneSend: ({phone}: {phone: string}) => get<Partial<UserState>>(api.bindPhoneSendGET.path, {phone}),
  getBindPhoneVerify: ({phone, verifycode}: {phone: string; verifycode: string}) =>
    get<Partial<UserState>>(api.bindPhoneVerifyGET.path, {phone, verifycode}),
  getUserChangeDevOwnerVerification: (phone: string) => put(api.userChangeDevOwnerVerificationPUT.path + phone, {}),
  getUserForgetPasswdVerification: ({serverAddr, phoneOrEmail}: ToContact) =>
    post(on(serverAddr, api.forgotPasswordPOST), contact(phoneOrEmail)),

  getServerCfg({serverAddr}: At) {
    latestCfg = get<ServerCfgAnswer>(on(serverAddr, api.sysCfgGET));
    return whenLatest(latestCfg);
  },
  getBackendVersion: () => get<{version?: string}>(api.versionGET.path),

  /** Where devices are configured on the phone first, so is the first network. */
  async register({phoneOrEmail, password, verifCode, id2, devCfg}: Registration): Promise<{ndata?: MeshConfig[]}> {
    const body = {password, verifCode, id2, devCfg, ...contact(phoneOrEmail)};
    if (config.configDevLocal1st || config.ipfsBackend) return {ndata: [genDefaultMeshSetting({config, body})]};
    return post(api.registerPOST.path, body);
  },
  registerAccount: ({serverAddr, phoneOrEmail, password, verifCode}: WithCode) =>
    post(on(serverAddr, api.registerVerifyPOST), {password, code: verifCode, ...contact(phoneOrEmail)}),
  resetUserPasswd: ({serverAddr, phoneOrEmail, password, verifCode}: WithCode) =>
    post(on(serverAddr, api.resetPasswordPOST), {newPassword: password, code: verifCode, ...contact(phoneOrEmail)}),
  changeUserPasswd: ({oldpasswd, newpasswd}: {oldpasswd: string; newpasswd: string}) =>
    put(forSelf(api.changeUserPasswdPUT.path), {oldPassword: oldpasswd, password: newpasswd}),

  changeUserName: ({name}: {name: string}) => post(api.changeUserNamePOST.path, {name}),
  changeUserAddr: ({id, addr}: {id: Id; addr: string}) => post(api.userInfoPOST.path + id, {addr}),
  changeUserEmail: ({id, email}: {id: Id; email: string}) => post(api.userInfoPOST.path + id, {email}),
  changeUserInfo: ({id, name, phone, email, addr}: Pick<PublicInfo, 'name' | 'phone' | 'email' | 'addr'> & {id: Id}) =>
    post(api.userInfoPOST.path + id, {name, phone, email, addr}),
  changeUserHeadImage: ({id, headimage}: {id: Id; headimage: string}) => post(api.userInfoPOST.path + id, {headimage}),
};
