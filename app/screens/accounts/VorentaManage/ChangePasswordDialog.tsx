/*
 * Lets the user change the password in a dialog that its parent opens through a ref. The input is
 * checked on the phone first, and only then does the request go out. Success ends the login and
 * closes the dialog; a failure leaves it open with what was typed, for another try.
 */
import {type Ref, useImperativeHandle, useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {isToldByStore} from '../../../cloud/untoldFailure';
import {t} from '../../../configs/t';
import {endLogin} from '../../../shell/endLogin';
import {Dialog} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import {PasswordChangeFields} from '../shared/PasswordChangeFields';
import {faultOfChange, isFilledIn, noPasswords, type PasswordChange} from '../shared/passwordChange';

export interface DialogHandle {
  show: () => void;
  hide: () => void;
}

interface ChangePasswordDialogProps {
  actions: Actions;
  ref?: Ref<DialogHandle>;
}

/** With a new password the user has to log in again. */
export const ChangePasswordDialog = ({actions, ref}: ChangePasswordDialogProps) => {
  const [isOpen, setOpen] = useState(false);
  const [change, setChange] = useState(noPasswords);
  const [fault, setFault] = useState<ReturnType<typeof faultOfChange>>();
  const [isRunning, setRunning] = useState(false);

  const put = (next: PasswordChange) => {
    setChange(next);
    // The mark belongs to the text that was checked, so any edit removes it.
    setFault(undefined);
  };
  const hide = () => setOpen(false);
  const show = () => {
    // The component stays mounted while closed, so old passwords would show up again without this.
    put(noPasswords);
    setOpen(true);
  };
  useImperativeHandle(ref, () => ({show, hide}));

  const confirm = () => {
    const found = faultOfChange(change);
    setFault(found);
    if (found) return say(found.message);
    // Closing does not stop a running request, and a dialog opened again meanwhile still shows the
    // button as busy.
    setRunning(true);
    say('Waiting');
    actions.changeUserPasswd({
      oldpasswd: change.old,
      newpasswd: change.next,
      resolved: () => {
        setRunning(false);
        say('LoginAgain');
        void endLogin(actions);
        hide();
      },
      rejected: (failure) => {
        setRunning(false);
        // Some failures have been reported by the store already; a second message would cover that
        // one.
        if (!isToldByStore(failure)) say('Fail', {isError: true});
      },
    });
  };

  // This must stay below the hooks, which have to run on each render and keep the handle usable
  // while nothing is shown.
  if (!isOpen) return null;
  const button = {label: t('Confirm'), onPress: confirm, disabled: !isFilledIn(change), busy: isRunning};
  return (
    <Dialog visible title={t('ChangePassword')} onClose={hide} button={button}>
      <PasswordChangeFields change={change} onChange={put} fault={fault} />
    </Dialog>
  );
};
