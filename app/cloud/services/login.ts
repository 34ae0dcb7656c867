// The ways into a login and out of it. The token is in use from the moment the server has issued it.

import {config} from '../../configs/config';
import {putInUse} from '../../configs/inUse';
import {isVorenta} from '../../configs/project';
import type {LoginRecord} from '../../store/user';
import {askEarly, httpClient} from '../httpClient';
import {beginLogin, changeLogin, session, tokenHolder} from '../session';
import {pageQuery} from './groupService';
import {type UserInfoAnswer, userService} from './userService';

export interface Login {
  secret?: LoginRecord;
  publicInfo: UserInfoAnswer | null;
}

/** The login before this one goes on when the server does not say who the user is. */
async function enter(token: string, who: () => Promise<Login>): Promise<Login> {
  const {token: before} = config;
  beginLogin(token);
  const isStill = session();
  try {
    return await who();
  } catch (failure) {
    if (isStill()) beginLogin(before);
    throw failure;
  }
}

/** As the home will. */
function askForHome(): void {
  if (config.ipfsBackend) return;
  const {networkListRequest, dispGroupsGET, areaMapListGET} = config.api;
  askEarly(networkListRequest.path, {});
  askEarly(dispGroupsGET.path, pageQuery({}));
  if (isVorenta()) askEarly(areaMapListGET.path, {});
}

export async function loginWithPassword(username: string, password: string): Promise<Login> {
  const {data: secret} = await userService.login(username, password);
  return enter(secret?.token ?? '', async () => {
    askForHome();
    const publicInfo = await userService.getUserInfo(0);
    if (!secret || !publicInfo?.data?.user) throw new Error('getUserInfo() user null');
    return {secret, publicInfo};
  });
}

export async function loginWithCode(username: string, code: string): Promise<Login> {
  const secret = await userService.loginCode(username, code);
  const who = async () => ({secret, publicInfo: await userService.getUserInfo(secret.id)});
  return secret.token ? enter(secret.token, who) : who();
}

export async function checkLogin(): Promise<Login> {
  const id = await userService.getCurrentUserId();
  const {data: secret} = await userService.getUserLoginInfo();
  return {secret, publicInfo: await userService.getUserInfo(id)};
}

export async function checkToken(token: string): Promise<Login> {
  const secret = await userService.checkToken(token);
  const publicInfo = await userService.getUserInfo(secret.id);
  tokenHolder.setToken(token);
  return {secret, publicInfo};
}

/** The request takes the token along; nothing after it has one, whatever the server answers. */
export function logoutBackend(): Promise<unknown> {
  changeLogin();
  const answer = httpClient.del(config.api.appLogoutDELETE.path, {});
  putInUse({token: ''});
  return answer;
}
