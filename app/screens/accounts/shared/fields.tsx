import {t} from '../../../configs/t';
import {Field, type FieldProps} from '../../../shell/widgets/Field';

/** Blanks beside the address are dropped while it is typed. */
export const EmailField = ({onChangeText, ...props}: Omit<FieldProps, 'label'>) => (
  <Field
    label={t('EmailAddress')}
    autoCapitalize="none"
    autoComplete="email"
    autoCorrect={false}
    inputMode="email"
    onChangeText={(text) => onChangeText?.(text.trim())}
    {...props}
  />
);

/** What is typed stays hidden, and as it was typed. */
export const PasswordField = (props: FieldProps) => (
  <Field autoCapitalize="none" autoComplete="current-password" autoCorrect={false} {...props} secureTextEntry />
);
