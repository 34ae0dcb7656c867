import type {Actions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {endLogin} from '../../../shell/endLogin';

/** With the login goes what is stored of the account; meshes that are on this phone alone stay. */
export const askToLogOut = (actions: Actions): void => {
  const confirm = async () => {
    await endLogin(actions);
    actions.clear({});
  };
  alerts.alert(t('Remind'), t('SureToLogout'), [
    {text: t('Cancel'), style: 'cancel'},
    {text: t('Confirm'), onPress: confirm},
  ]);
};
