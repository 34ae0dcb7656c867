/*
 * Describes the page for the email address to ownFieldPage. Unlike a plain text field it brings a
 * check of its own.
 */
import {t} from '../../../configs/t';
import {ownFieldPage} from '../shared/OwnFieldPage';

export {mapStateToProps} from '../shared/OwnFieldPage';

/**
 * Separators may not double: a..b before the at sign fails, a.b passes. The last part has two to
 * four letters.
 */
const EMAIL = /^[A-Za-z0-9]+([-_.][A-Za-z0-9]+)*@([A-Za-z0-9]+[-.])+[A-Za-z]{2,4}$/;

// This page is in Chinese whatever the language.
export const LayoutComponent = ownFieldPage({
  field: 'email',
  title: () => '修改邮箱',
  label: () => '邮箱',
  placeholder: () => '在此输入您的邮箱',
  maxLength: 30,
  fault: (email) => (EMAIL.test(email) ? undefined : '邮箱格式不正确，请重新输入'),
  send: (email, {actions, userId}, outcome) => actions.changeUserEmail({email, id: userId as number, ...outcome}),
  keep: (email, actions) => actions.updateUserEmailLocal(email),
  failed: () => t('ReplaceFail'),
});
