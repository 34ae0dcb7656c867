/*
 * Keeps the user accounts of the cloud: registering, logging in and out, editing one's own data,
 * changing or resetting a password. Handlers refuse bad input before they alter the shared state,
 * and call changed() to announce what they altered. Codes wait in state.codes from mailCode until
 * takeCode consumes them, and state.logins ties each token to an account id. A password is kept in
 * two forms, as a hash in the account and encrypted in the user file, so newAccount and
 * setPassword write both together.
 */
import {randomBytes, randomInt} from 'node:crypto';
import {settings} from '../../app/configs/settings';
import {encrypt} from '../../app/utils/texts';
import type {Cloud} from './cloud';
import {anyText, optional, record, text} from './fields';
import {hashPassword, isPassword} from './passwords';
import {found, refuse, refuseWith} from './refusal';
import {type LoggedIn, publicRoute, type Routes, route, whole} from './route';
import {type Account, ALL_GROUP, newGroup, newId, newNetwork, type State} from './state';
import {temporaryKeys} from './storageKeys';

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** A user is known by e-mail address or phone number. */
const contact = {email: optional(anyText), phone: optional(anyText)};
/**
 * The e-mail address wins when both are given; with neither, the result is '', which callers
 * refuse. Trimming and lower case give codes one spelling to be filed under.
 */
const contactIn = ({email, phone}: {email?: string; phone?: string}) => (email ?? phone ?? '').trim().toLowerCase();

/**
 * An account without a phone number holds '' there, so an empty name would otherwise find the
 * first such account.
 */
export const accountWith = ({accounts}: State, name: string) =>
  accounts.find(({email, phone}) => name !== '' && [email, phone].includes(name.trim().toLowerCase()));

/** Editions for homes log in by this file: it holds the login, and the password in their way of writing. */
function writeUserFile(state: State, account: Account, password: string) {
  // The file brings a login of its own. That is why endLogins has to run before setPassword:
  // afterwards it would end this new login too.
  const token = newToken(state, account);
  const file = JSON.stringify({token, ...publicInfo(account), password: encrypt(password)});
  // A contact that the account lacks is '' and not undefined, hence || and not ?? to fall back on
  // the phone number.
  state.objects[`${settings.ossUsersBucket}/${account.email || account.phone}`] = Buffer.from(file).toString('base64');
}

/**
 * 24 random bytes give 48 hex digits. Earlier tokens of the account stay valid, so one user can be
 * logged in at several places.
 */
function newToken(state: State, {id}: Account): string {
  const token = randomBytes(24).toString('hex');
  state.logins[token] = id;
  return token;
}

/**
 * Needs the password in plain text, because the user file cannot be written from the hash. Calling
 * changed() is left to the caller.
 */
function setPassword(state: State, account: Account, password: string) {
  account.password = hashPassword(password);
  writeUserFile(state, account, password);
}

/**
 * A name in the form of an e-mail address is stored as one, anything else as a phone number. The
 * part before the @ becomes the display name; a phone number stays whole. Whether the name is
 * already taken has to be checked before, as register does.
 */
export function newAccount(state: State, name: string, password: string): Account {
  const isEmail = EMAIL.test(name);
  const account: Account = {
    id: newId(state),
    projectId: newId(state),
    email: isEmail ? name : '',
    phone: isEmail ? '' : name,
    name: name.split('@')[0],
    addr: '',
    headimage: '',
    password: hashPassword(password),
  };
  state.accounts.push(account);
  writeUserFile(state, account, password);
  state.groups.push(newGroup(state, account.projectId, ALL_GROUP));
  return account;
}

/**
 * Takes out the hash and the project id and lets the rest through, so a field added to Account
 * goes out to clients unless it is named here as well.
 */
const publicInfo = ({password, projectId, ...account}: Account) => account;

type Purpose = 'register' | 'reset' | 'login' | 'bind' | 'owner';
/**
 * The purpose is part of the key: a code sent for 'login' does not work for 'reset', and a second
 * code for the same purpose and name replaces the first.
 */
const codeName = (purpose: Purpose, name: string) => `${purpose} ${name}`;

/** In place of a mail: whoever runs the server reads the code in its log. */
export function mailCode({state, changed, log}: Cloud, purpose: Purpose, name: string) {
  // randomInt leaves out its upper bound, so the range is 0 to 999999. It stays a string to keep
  // leading zeros: 42 becomes '000042'.
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  state.codes[codeName(purpose, name)] = code;
  // The code has to end the line, since the tests cut it off as the last six characters.
  log(`Code for ${name} (${purpose}): ${code}`);
  changed();
}

/** A code is good for one use. */
export function takeCode({state}: Cloud, purpose: Purpose, name: string, code: string): boolean {
  const entry = codeName(purpose, name);
  // A wrong try leaves the code in place, so the user can try again.
  if (!name || !Object.hasOwn(state.codes, entry) || state.codes[entry] !== code) return false;
  delete state.codes[entry];
  return true;
}

function logIn({state, changed}: Cloud, account: Account) {
  const token = newToken(state, account);
  changed();
  return {token, ...publicInfo(account)};
}

/**
 * Without exceptToken all logins of the account end. Object.entries gives a list of its own, so
 * deleting inside the loop skips nothing.
 */
function endLogins({state, push}: Cloud, {id}: Account, exceptToken?: string) {
  for (const [token, accountId] of Object.entries(state.logins)) {
    if (accountId !== id || token === exceptToken) continue;
    delete state.logins[token];
    push.end(token);
  }
}

/** 0 stands for the user of the login; nobody sees or changes others. */
const self = ({account, place}: LoggedIn) =>
  found(['0', String(account.id)].includes(place) ? account : undefined, 'user');

/**
 * The password is not among these: it has its own route, which asks for the old one.
 */
const editable = {
  name: optional(anyText),
  phone: optional(anyText),
  email: optional(anyText),
  addr: optional(anyText),
  headimage: optional(anyText),
};

function edit(values: Partial<Account>, call: LoggedIn) {
  const {email, phone} = values;
  const {state, changed} = call.cloud;
  for (const name of [email, phone]) {
    // An address that nobody has falls back to the caller's account and passes, as does the
    // caller's own; only somebody else's is refused.
    if (name && (accountWith(state, name) ?? call.account) !== call.account) refuse('Another user has this address.');
  }
  Object.assign(self(call), values);
  changed();
}

interface Registration {
  email?: string;
  phone?: string;
  password: string;
}

/**
 * The code is checked last, so a missing password or a taken address does not use it up.
 */
function register(cloud: Cloud, {password, ...contacts}: Registration, code: string): Account {
  const name = contactIn(contacts);
  if (!name || !password) refuseWith('registerPOST_0', 'password');
  if (accountWith(cloud.state, name)) refuseWith('registerPOST_2', 'email');
  if (!takeCode(cloud, 'register', name, code)) refuseWith('registerPOST_1', 'code');
  const account = newAccount(cloud.state, name, password);
  cloud.changed();
  return account;
}

export const accountRoutes: Routes = {
  sysCfgGET: publicRoute({}, (_, {cloud}) => cloud.state.system),
  versionGET: whole(publicRoute({}, (_, {cloud}) => ({version: cloud.state.system.sysVersion}))),

  appLoginPOST: publicRoute({username: optional(anyText), password: optional(anyText)}, (values, {cloud}) => {
    if (!values.username) refuseWith('appLoginPOST_0', 'username');
    if (!values.password) refuseWith('appLoginPOST_1', 'password');
    const account = accountWith(cloud.state, values.username ?? '');
    // An unknown user and a wrong password get the same answer, so it does not tell which of them
    // was wrong.
    if (!account || !isPassword(account, values.password ?? '')) return refuseWith('appLoginPOST_2', 'password');
    return logIn(cloud, account);
  }),
  appLogoutDELETE: route({}, (_, {cloud, token}) => {
    delete cloud.state.logins[token];
    cloud.push.end(token);
    cloud.changed();
  }),
  loginVerificationPUT: publicRoute({}, (_, {cloud, place}) => {
    if (!accountWith(cloud.state, place)) refuseWith('loginVerificationPOST_0', 'phone');
    // Lower case here and in loginVerificationPOST, or a name typed in another case would not find
    // its code.
    mailCode(cloud, 'login', place.toLowerCase());
  }),
  loginVerificationPOST: whole(
    publicRoute({username: anyText, verifycode: anyText}, ({username, verifycode}, {cloud}) => {
      const account = accountWith(cloud.state, username);
      if (!account || !takeCode(cloud, 'login', username.toLowerCase(), verifycode)) {
        return refuseWith('loginVerificationPOST_2', 'verifycode');
      }
      return logIn(cloud, account);
    }),
  ),

  currentUserIdGET: whole(route({}, (_, {account}) => account.id)),
  checkLoginGET: route({}, (_, {account, token}) => ({token, ...publicInfo(account)})),
  checkUserExistenceGET: publicRoute({phone: text}, ({phone}, {cloud}) => {
    if (!accountWith(cloud.state, phone)) refuseWith('checkUserExistenceGET_0', 'phone');
  }),
  userInfoGET: route({}, (_, call) => ({user: publicInfo(self(call))})),
  userInfoPOST: route(editable, edit),
  changeUserNamePOST: route({name: text}, ({name}, call) => edit({name}, {...call, place: '0'})),
  changeUserPasswdPUT: route({oldPassword: anyText, password: text}, ({oldPassword, password}, call) => {
    const account = self(call);
    if (!isPassword(account, oldPassword)) refuse('The old password is wrong.');
    // Spares the login that asks, so the user stays logged in here and is logged out elsewhere.
    endLogins(call.cloud, account, call.token);
    setPassword(call.cloud.state, account, password);
    call.cloud.changed();
  }),
  bindPhoneSendGET: route({phone: text}, ({phone}, {cloud}) => mailCode(cloud, 'bind', phone)),
  bindPhoneVerifyGET: whole(
    route({phone: text, verifycode: anyText}, ({phone, verifycode}, {cloud, account}) => {
      // The code is filed under the number exactly as bindPhoneSendGET got it, so both requests
      // have to spell it alike.
      if (!takeCode(cloud, 'bind', phone, verifycode)) refuseWith('userVerificationPUT_1', 'verifycode');
      account.phone = phone;
      cloud.changed();
      return {phone};
    }),
  ),

  registerRequestPOST: publicRoute(contact, (values, {cloud}) => {
    const name = contactIn(values);
    if (!cloud.state.system.allowUserRegister) refuse('This server takes no new users.');
    if (!name) refuseWith('userVerificationPUT_0', 'email');
    if (accountWith(cloud.state, name)) refuseWith('userVerificationPUT_2', 'email');
    mailCode(cloud, 'register', name);
  }),
  registerVerifyPOST: publicRoute({...contact, password: anyText, code: anyText}, ({code, ...values}, {cloud}) => {
    // The account is not returned, which keeps its hash out of the answer.
    register(cloud, values, code);
  }),
  /** The first network comes with the account. */
  registerPOST: publicRoute(
    {...contact, password: anyText, verifCode: anyText, id2: text, devCfg: record({name: text})},
    ({verifCode, id2: _, devCfg, ...values}, {cloud}) => {
      // The account comes first because the network needs its project id. id2 is picked out only
      // to keep it from the values for register.
      const {projectId} = register(cloud, values, verifCode);
      cloud.state.networks.push(newNetwork(cloud.state, projectId, devCfg.name));
    },
  ),
  forgotPasswordPOST: publicRoute(contact, (values, {cloud}) => {
    const name = contactIn(values);
    if (!name) refuseWith('userForgetPasswdVerificationPUT_0', 'email');
    if (!accountWith(cloud.state, name)) refuseWith('userForgetPasswdVerificationPUT_2', 'email');
    mailCode(cloud, 'reset', name);
  }),
  resetPasswordPOST: publicRoute({...contact, newPassword: text, code: anyText}, (values, {cloud}) => {
    const name = contactIn(values);
    const account = accountWith(cloud.state, name);
    if (!account) return refuseWith('userResetPasswdPOST_1', 'email');
    if (!takeCode(cloud, 'reset', name, values.code)) refuseWith('userResetPasswdPOST_2', 'code');
    // No login is spared here, as the request comes without one.
    endLogins(cloud, account);
    setPassword(cloud.state, account, values.newPassword);
    cloud.changed();
  }),

  aliOSSTokenGET: whole(route({type: optional(text)}, (_, {account}) => temporaryKeys(account))),
};
