// What a registration and a new password after a forgotten one ask for, and what may be wrong with it.

import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {failureText, serverFailure} from '../../../store/serverFailure';
import {isEmail} from '../../../utils/validators';

export interface AccountForm {
  email: string;
  code: string;
  password: string;
  passwordAgain: string;
}

export const SHORTEST_PASSWORD = 6;

type Check = [field: keyof AccountForm, message: TextKey, isWrong: (form: AccountForm) => boolean];

const emailChecks: Check[] = [
  ['email', 'EmailAddressNotEmpty', ({email}) => !email],
  ['email', 'EmailAddressNotValid', ({email}) => !isEmail(email)],
];

const formChecks: Check[] = [
  ...emailChecks,
  ['code', 'VerificationCodeNotEmpty', ({code}) => !code],
  ['password', 'PasswordNotEmpty', ({password}) => !password],
  ['passwordAgain', 'PasswordConfirmNotEmpty', ({passwordAgain}) => !passwordAgain],
  ['password', 'NewPassword', ({password}) => password.length < SHORTEST_PASSWORD],
  ['passwordAgain', 'PasswordConfirmNotMatch', ({password, passwordAgain}) => password !== passwordAgain],
];

export interface Fault {
  field: keyof AccountForm;
  /** why, as the user reads it */
  text: string;
}

const firstFault = (checks: Check[], form: AccountForm): Fault | undefined => {
  const [field, message] = checks.find(([, , isWrong]) => isWrong(form)) ?? [];
  return field && message && {field, text: t(message)};
};

export const faultOfEmail = (form: AccountForm) => firstFault(emailChecks, form);
export const faultOfForm = (form: AccountForm) => firstFault(formChecks, form);

/** Servers name the values that they were sent in their own way. */
const namesOfServer: [RegExp, keyof AccountForm][] = [
  [/code/i, 'code'],
  [/passw/i, 'password'],
  [/mail|phone|user/i, 'email'],
];

/** What the server does not like of a form that looked right here. */
export function faultOfAnswer(failure: unknown): Fault | undefined {
  const {field: name = ''} = serverFailure(failure);
  const [, field] = namesOfServer.find(([pattern]) => pattern.test(name)) ?? [];
  return field && {field, text: failureText(failure)};
}
