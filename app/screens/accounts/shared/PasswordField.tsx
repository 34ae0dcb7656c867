import {Field, type FieldProps} from '../../../shell/widgets/Field';

/** What is typed stays hidden, and as it was typed. */
export const PasswordField = (props: FieldProps) => (
  <Field autoCapitalize="none" autoComplete="current-password" autoCorrect={false} {...props} secureTextEntry />
);
