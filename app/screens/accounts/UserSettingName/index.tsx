/*
 * Describes the page for the user's name to ownFieldPage. The request carries the name and the
 * outcome callbacks, but no user id.
 */
import {t} from '../../../configs/t';
import {ownFieldPage} from '../shared/OwnFieldPage';

export {mapStateToProps} from '../shared/OwnFieldPage';

export const LayoutComponent = ownFieldPage({
  field: 'name',
  title: () => t('ChangeName'),
  label: () => t('Username'),
  maxLength: 12,
  send: (name, {actions}, outcome) => actions.changeUserName({name, ...outcome}),
  keep: (name, actions) => actions.updateUserNameLocal(name),
});
