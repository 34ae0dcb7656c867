/*
 * Checks the rules behind the account pages as plain functions, without drawing a page: which
 * server addresses are taken, which entries are refused and with what message, and how the stored
 * user is read. Several rows hold more than one fault, to pin down which one is told first.
 */
import {expect, it} from 'vitest';
import {t} from '../../../configs/t';
import {ServerFailure} from '../../../store/serverFailure';
import {type AccountForm, faultOfAnswer, faultOfForm} from './accountForm';
import {ownInfo} from './ownInfo';
import {faultOfChange} from './passwordChange';
import {serverAddressIn} from './serverAddress';

it.each([
  [' https://a.example/ ', 'https://a.example'],
  ['http://10.0.0.7:8080', 'http://10.0.0.7:8080'],
  ['https://a.example/cloud//', 'https://a.example/cloud/'],
  ['a.example', undefined],
  ['HTTPS://a.example', undefined],
  ['https://', undefined],
  ['https:///a', undefined],
  ['https://a.exam ple', undefined],
])('takes the server address "%s" as %s', (typed, stored) => {
  expect(serverAddressIn(typed)).toBe(stored);
});

/**
 * Each row below changes some fields of this form, so the empty change stands for a form without
 * fault.
 */
const sound: AccountForm = {email: 'ann@x.example', code: '1', password: '123456', passwordAgain: '123456'};

it.each([
  [{}, undefined],
  [{email: '', code: '', password: ''}, 'EmailAddressNotEmpty'],
  [{email: 'ann@x', code: ''}, 'EmailAddressNotValid'],
  [{code: '', password: ''}, 'VerificationCodeNotEmpty'],
  [{password: '', passwordAgain: ''}, 'PasswordNotEmpty'],
  [{password: '12345', passwordAgain: ''}, 'PasswordConfirmNotEmpty'],
  [{password: '12345', passwordAgain: 'x'}, 'NewPassword'],
  [{passwordAgain: '123456 '}, 'PasswordConfirmNotMatch'],
] as const)('an account with %j is refused with %s', (change, message) => {
  expect(faultOfForm({...sound, ...change})?.text).toBe(message && t(message));
});

it.each([
  ['code', 'code'],
  ['verifycode', 'code'],
  ['phoneOrEmail', 'email'],
  ['roof', undefined],
])('finds the field that the server calls "%s"', (keyWord, field) => {
  const body = JSON.stringify([{errCode: 'registerPOST_1', keyWord}]);
  expect(faultOfAnswer(new ServerFailure({status: 400, body}))?.field).toBe(field);
});

// Blanks count as typed: in the last row six of them pass the checks for emptiness and length, and
// only the comparison with five blanks fails.
it.each([
  ['old', '123456', '123456', undefined],
  ['', '', '', 'OldPasswordIsEmpty'],
  ['old', '', '', 'PasswordChangeIsEmpty'],
  ['old', '12345', '', 'PasswordConfirmNotEmpty'],
  ['old', '12345', 'other', 'NewPassword'],
  ['123456', '123456', 'other', 'SamePwdBeforeAfter'],
  ['old', '      ', '     ', 'PasswordConfirmNotMatch'],
])('changing "%s" to "%s" and "%s" is refused with %s', (old, next, again, message) => {
  expect(faultOfChange({old, next, again})?.message).toBe(message);
});

it('reads what is known of the user in both forms, and changes made since', () => {
  const answer = {data: {user: {name: 'Ann', email: 'ann@x.example'}}};
  expect(ownInfo({publicInfo: answer})).toEqual({name: 'Ann', email: 'ann@x.example'});
  // A name beside `data` wins over the wrapped one, while the address still comes from the
  // wrapping.
  expect(ownInfo({publicInfo: {...answer, name: 'Bea'}})).toMatchObject({name: 'Bea', email: 'ann@x.example'});
  expect(ownInfo({publicInfo: {name: 'Ann'}})).toEqual({name: 'Ann'});
});
