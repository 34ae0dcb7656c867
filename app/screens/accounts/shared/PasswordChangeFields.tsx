/*
 * Draws the three fields of a password change from one table. It keeps no state: the values and
 * the fault come from the caller, and each edit goes back there.
 */
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {PasswordField} from './fields';
import type {faultOfChange, PasswordChange} from './passwordChange';

/**
 * The order here is the order on the page.
 */
const labels: [field: keyof PasswordChange, label: TextKey][] = [
  ['old', 'OldPassword'],
  ['next', 'NewPassword'],
  ['again', 'ConfirmNewPassword'],
];

interface PasswordChangeFieldsProps {
  change: PasswordChange;
  /**
   * Gets a whole new object with one field replaced, which the caller has to store for the typing
   * to show.
   */
  onChange: (change: PasswordChange) => void;
  fault?: ReturnType<typeof faultOfChange>;
}

export const PasswordChangeFields = ({change, onChange, fault}: PasswordChangeFieldsProps) =>
  labels.map(([field, label]) => (
    <PasswordField
      key={field}
      label={t(label)}
      value={change[field]}
      onChangeText={(text) => onChange({...change, [field]: text})}
      refused={fault?.field === field && t(fault.message)}
      autoFocus={field === 'old'}
      autoComplete={field === 'old' ? 'current-password' : 'new-password'}
    />
  ));
