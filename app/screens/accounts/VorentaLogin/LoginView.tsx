/*
 * Draws the login page from its props alone: fields, server picker, buttons and links. It keeps no
 * entries itself; each change goes up through a callback and comes back as a new prop. What the
 * server allows and whether a login is possible decide which buttons exist at all, while a running
 * login only changes how they behave.
 */
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {LostNetworks} from '../../../shell/lostNetworks';
import {space, type} from '../../../shell/theme';
import {Button, EasyCustomPicker, IconButton, Text, useLargeType} from '../../../shell/widgets';
import {FormPage} from '../shared/FormPage';
import {EmailField, PasswordField} from '../shared/fields';
import {LanguageButton} from '../shared/LanguageButton';
import {Logo} from './Logo';

export interface LoginViewProps {
  username: string;
  password: string;
  /**
   * Selects the entry of the picker, and is also where the logo is looked for.
   */
  serverAddress: string;
  /**
   * Each one serves as both the label and the value of its option.
   */
  serverAddresses: string[];
  logo: string;
  /** why the last try went wrong, at its field */
  refused?: {field: 'Username' | 'Password'; why: string};
  /**
   * The login button shows itself busy, and the return key in the password field starts no second
   * login.
   */
  isRunning: boolean;
  /** The server gives no answer, and is asked again. */
  isSilent: boolean;
  /**
   * Governs two places: the link to registering, and the button for a forgotten password inside
   * the password field.
   */
  canRegister: boolean;
  /**
   * Without it the login button is left out, not just disabled, and the return key does nothing.
   */
  canLogin: boolean;
  /** the picker forgets its own choice with it */
  pickerKey: string;
  onUsername: (text: string) => void;
  onPassword: (text: string) => void;
  /**
   * Called only with a real choice. The picker may report none, and that is dropped.
   */
  onServer: (address: string) => void;
  onAddServer: () => void;
  onLanguage: () => void;
  onLogin: () => void;
  onRegister: () => void;
  onForgotten: () => void;
  /**
   * Its button is drawn whatever the server allows, so the page offers a way on even when no login
   * is possible.
   */
  onLocalControl: () => void;
}

/**
 * A refusal reaches just the field it names: with field "Password", the email field gets false and
 * the password field gets the reason.
 */
export const LoginView = (props: LoginViewProps) => {
  const {serverAddress, refused, isRunning, canRegister} = props;
  // Then they stand one below the other.
  const isLarge = useLargeType();
  // The bar between the two links is only an ornament: it is hidden from screen readers, and left
  // out with large type, where it would stand on a line of its own.
  return (
    <FormPage name={t('Login')}>
      <LanguageButton onPress={props.onLanguage} />
      <Logo logo={props.logo} serverAddress={serverAddress} />
      <LostNetworks />
      <EmailField
        value={props.username}
        onChangeText={props.onUsername}
        refused={refused?.field === 'Username' && refused.why}
      />
      <PasswordField
        label={t('Password')}
        // The button comes when the server has answered, and must not move what lies below the field.
        short={t('Password')}
        value={props.password}
        onChangeText={props.onPassword}
        refused={refused?.field === 'Password' && refused.why}
        onSubmitEditing={props.canLogin && !isRunning ? props.onLogin : undefined}
        right={canRegister && <Button kind="inField" label={`${t('ForgotPassword')}?`} onPress={props.onForgotten} />}
      />
      <View style={styles.server}>
        {/* In the same line, so that nothing moves for it. */}
        <Text kind="smallStrong" color="barSoft" style={styles.label} aria-live="polite">
          {t(props.isSilent ? 'ServerSilentTryingAgain' : 'ServerAddress')}
        </Text>
        <View style={styles.row}>
          <View style={styles.picker}>
            <EasyCustomPicker
              key={props.pickerKey}
              label={t('ServerAddress')}
              fieldPlaceholderText={t('ServerAddress')}
              options={props.serverAddresses.map((value) => ({label: value, value}))}
              itemValue={serverAddress}
              onChange={(option) => option && props.onServer(option.value)}
              styleFieldContainer={styles.address}
              styleFieldLabel={type.small}
            />
          </View>
          <IconButton kind="outlined" icon="plus" label={t('PleaseEnterServerAddress')} onPress={props.onAddServer} />
        </View>
      </View>
      {props.canLogin && <Button label={t('Login')} onPress={props.onLogin} busy={isRunning} wide />}
      <View style={styles.links}>
        {canRegister && (
          <>
            <Button kind="plainOnWall" label={t('RegisteredAccount')} onPress={props.onRegister} />
            {!isLarge && (
              <Text color="barSoft" aria-hidden>
                |
              </Text>
            )}
          </>
        )}
        <Button kind="plainOnWall" label={t('ServerlessMode')} onPress={props.onLocalControl} />
      </View>
    </FormPage>
  );
};

/**
 * In the picker, minWidth 0 lets it become narrower than its content, so that a long address does
 * not push the plus button out of the row. The negative margin of the links gives them more width
 * before they wrap.
 */
const styles = StyleSheet.create({
  server: {gap: space.s, marginTop: space.m, marginBottom: space.l},
  label: {marginLeft: space.xs},
  row: {flexDirection: 'row', gap: 10},
  picker: {flex: 1, minWidth: 0},
  // On a small phone an address of usual length just fits.
  address: {gap: space.xs, paddingRight: space.s},
  links: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    marginHorizontal: -space.l,
  },
});
