/*
 * Lets the user change the password, and ends the login once the server has accepted it. A press
 * on the button checks the entries first, then takes the busy state, then sends the request. Both
 * outcomes release the busy state, so a refused change can be tried again with the entries still
 * there.
 */
import {useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {endLogin} from '../../../shell/endLogin';
import {Button} from '../../../shell/widgets';
import {FormPage} from '../shared/FormPage';
import {PasswordChangeFields} from '../shared/PasswordChangeFields';
import {faultOfChange, isFilledIn, noPasswords} from '../shared/passwordChange';
import {useBusy} from '../shared/useBusy';

export interface UserSettingPasswdProps {
  actions: Actions;
  navigation: {goBack: () => void};
}

export const LayoutComponent = ({actions, navigation}: UserSettingPasswdProps) => {
  const [change, setChange] = useState(noPasswords);
  const [fault, setFault] = useState<ReturnType<typeof faultOfChange>>();
  const busy = useBusy('PasswordModifying');

  const confirm = () => {
    const found = faultOfChange(change);
    // Set even when nothing was found, which clears the mark of an earlier try.
    setFault(found);
    if (found) return actions.toast(t(found.message));
    // While a change is running, begin refuses, and a second press sends nothing.
    if (!busy.begin()) return;
    actions.changeUserPasswd({
      oldpasswd: change.old,
      newpasswd: change.next,
      resolved: () => {
        // Released before the login ends, since that may take this page away.
        busy.end();
        actions.toast(t('LoginAgain'));
        void endLogin(actions);
      },
      rejected: busy.end,
    });
  };

  return (
    <FormPage title={t('ChangePassword')} onBack={navigation.goBack} style={{paddingTop: 24}}>
      <PasswordChangeFields
        change={change}
        onChange={(next) => {
          setChange(next);
          // The mark belonged to the old entries.
          setFault(undefined);
        }}
        fault={fault}
      />
      <Button label={t('ConfirmChange')} onPress={confirm} disabled={!isFilledIn(change)} wide />
      {busy.box}
    </FormPage>
  );
};
