/*
 * Holds the rules for the three entries of a password change: a page can ask whether all are
 * filled in, or for the first fault, with the field it belongs to and the key of its message.
 */
import type {TextKey} from '../../../i18n';
import {SHORTEST_PASSWORD} from './accountForm';

export interface PasswordChange {
  old: string;
  next: string;
  again: string;
}

export const noPasswords: PasswordChange = {old: '', next: '', again: ''};

export const isFilledIn = ({old, next, again}: PasswordChange) => !!(old && next && again);

/**
 * The order decides which fault is told: with "old", "12345" and an empty repetition the empty
 * field is named first, not the short password.
 */
const checks: [field: keyof PasswordChange, message: TextKey, isWrong: (change: PasswordChange) => boolean][] = [
  ['old', 'OldPasswordIsEmpty', ({old}) => !old],
  ['next', 'PasswordChangeIsEmpty', ({next}) => !next],
  ['again', 'PasswordConfirmNotEmpty', ({again}) => !again],
  ['next', 'NewPassword', ({next}) => next.length < SHORTEST_PASSWORD],
  ['next', 'SamePwdBeforeAfter', ({old, next}) => old === next],
  ['again', 'PasswordConfirmNotMatch', ({next, again}) => next !== again],
];

export function faultOfChange(change: PasswordChange) {
  const [field, message] = checks.find(([, , isWrong]) => isWrong(change)) ?? [];
  return field && message && {field, message};
}
