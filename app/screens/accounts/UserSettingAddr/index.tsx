/*
 * Describes the page for the city to ownFieldPage: its texts, its limit, the request and the local
 * update.
 */
import {t} from '../../../configs/t';
import {ownFieldPage} from '../shared/OwnFieldPage';

export {mapStateToProps} from '../shared/OwnFieldPage';

export const LayoutComponent = ownFieldPage({
  field: 'addr',
  // A function, so the text is looked up at each call and not once at loading.
  title: () => t('ChangeCity'),
  label: () => t('City'),
  maxLength: 30,
  send: (addr, {actions, userId}, outcome) => actions.changeUserAddr({addr, id: userId as number, ...outcome}),
  keep: (addr, actions) => actions.updateUserAddrLocal(addr),
  failed: () => t('ReplaceFail'),
});
