import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {PasswordField} from './fields';
import type {PasswordChange} from './passwordChange';

const labels: [field: keyof PasswordChange, label: TextKey][] = [
  ['old', 'OldPassword'],
  ['next', 'NewPassword'],
  ['again', 'ConfirmNewPassword'],
];

export interface PasswordChangeFieldsProps {
  change: PasswordChange;
  onChange: (change: PasswordChange) => void;
  refused?: keyof PasswordChange;
}

export const PasswordChangeFields = ({change, onChange, refused}: PasswordChangeFieldsProps) =>
  labels.map(([field, label]) => (
    <PasswordField
      key={field}
      label={t(label)}
      value={change[field]}
      onChangeText={(text) => onChange({...change, [field]: text})}
      refused={refused === field}
      autoFocus={field === 'old'}
      autoComplete={field === 'old' ? 'current-password' : 'new-password'}
    />
  ));
