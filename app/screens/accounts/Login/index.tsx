/*
 * Logs in with an e-mail address and a password, by a file in the object storage or by the server,
 * depending on the configuration. Both ways give back a text when a field is to be marked as
 * refused, and nothing otherwise. When the file gets no answer, useUserFile keeps the form and
 * later calls login with it again. Any edit of the form, or leaving for the registration, makes it
 * forget that form.
 */
import {useEffect, useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {NoAnswer} from '../../../platform/http/noAnswer';
import {Button, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {LOG} from '../../../utils/log';
import {dismissKeyBoard} from '../../../utils/system';
import {FormPage} from '../shared/FormPage';
import {EmailField, PasswordField} from '../shared/fields';
import {loginAtServer, type NameAndPassword} from '../shared/loginAtServer';
import {useBusy} from '../shared/useBusy';
import {whyFailed} from '../shared/whyFailed';
import {openUserFile, readUserFile} from './userFile';
import {useUserFile} from './useUserFile';

export const mapStateToProps = ({utils, localPersistence}: RootState) => ({
  appBaseCfg: utils.appBaseCfg,
  phone: localPersistence.userPhone,
});

export interface LoginProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {goBack: () => void; navigate: (route: 'Register') => void};
}

/** The login in the file belongs to all phones of the account, and ends as soon as one of them logs out. */
const ownLogin = ({username, password}: NameAndPassword, actions: Actions): Promise<boolean> =>
  new Promise((ended) =>
    actions.login(
      username,
      password,
      () => ended(true),
      () => ended(false),
    ),
  );

/** `unanswered` is called when the file cannot be had now. */
async function loginByFile(
  form: NameAndPassword,
  {actions, appBaseCfg, navigation}: LoginProps,
  unanswered: () => void,
) {
  const {username, password} = form;
  try {
    const text = await readUserFile(username, appBaseCfg);
    // The file could be read, so the address is kept even if the password then proves wrong.
    actions.saveUserPhone(username);
    const record = openUserFile(text, password);
    // The account's own login is tried only with the right password. If it succeeds, the record
    // from the file is not used; if it fails, the record is what the user is logged in with below.
    const isDone = !!record && (await ownLogin(form, actions));
    actions.toast(t(record ? 'LoginSuccessful' : 'WrongPassword'));
    // The text goes back to the form, which shows it at the password field.
    if (!record) return t('WrongPassword');
    if (isDone) return undefined;
    navigation.goBack();
    actions.saveLogin(record);
    return undefined;
  } catch (failure) {
    LOG.extend('LOGIN').warn('The login failed:', whyFailed(failure));
    // Only silence is worth another try. Whatever else is thrown, such as by a file that is no
    // JSON, ends the attempt with the general message.
    const isUnanswered = failure instanceof NoAnswer;
    actions.toast(t(isUnanswered ? 'NetworkLinkError' : 'LoginFail'));
    if (isUnanswered) unanswered();
    return undefined;
  }
}

/**
 * The callback runs once the server has accepted the login, so here the address is kept only after
 * success.
 */
const loginByServer = (form: NameAndPassword, {actions}: LoginProps) =>
  loginAtServer(form, actions, () => {
    actions.toast(t('LoginSuccessful'));
    actions.saveUserPhone(form.username);
  });

/** Login by e-mail address in the editions for homes. */
export const LayoutComponent = (props: LoginProps) => {
  const {actions, navigation, phone} = props;
  const [username, setUsername] = useState(phone);
  const [password, setPassword] = useState('');
  // One field at most is marked. The name is checked first, so with both empty only the name is
  // refused.
  const [refused, setRefused] = useState<{field: 'name' | 'password'; why: string}>();
  const busy = useBusy('LoginingWait');
  // Who has just registered logs in with that address.
  useEffect(() => {
    setUsername(phone);
    setRefused(undefined);
  }, [phone]);

  const login = async (form: NameAndPassword) => {
    const {username, password} = form;
    // Comes before the checks, so that even a refused press ends the waiting for an earlier form.
    // The hook compares forms by identity, so the same object must go to wait below.
    file.begin(form);
    // With a name given, whatever is refused later is put down to the password.
    const field = username ? 'password' : 'name';
    if (!username || !password) {
      const why = t(username ? 'PasswordNotEmpty' : 'EmailAddressNotEmpty');
      setRefused({field, why});
      return actions.toast(why);
    }
    // A second press while a login is under way stops here.
    if (!busy.begin()) return;
    setRefused(undefined);
    // The waiting is entered only by way of the file; the other way has no new tries of its own
    // here.
    const why = await (config.ossBackend
      ? loginByFile(form, props, () => file.wait(form))
      : loginByServer(form, props));
    setRefused(why ? {field, why} : undefined);
    busy.end();
  };
  // Declared after login, which uses it: login runs only from a press or from the hook, when this
  // line has long been reached. The hook hands back the form it kept, not what the fields hold.
  const file = useUserFile(props.appBaseCfg, (form) => void login(form));

  return (
    <FormPage name={t('Login')} onBack={navigation.goBack} style={{justifyContent: 'center'}}>
      {/* Its line is always there, so that nothing moves for it. */}
      <Text kind="smallStrong" color="barSoft" align="center" aria-live="polite">
        {file.isSilent ? t('ServerSilentTryingAgain') : ' '}
      </Text>
      <EmailField
        value={username}
        onChangeText={(text) => {
          setUsername(text);
          setRefused(undefined);
          // Without this, the login would go on by itself with the old address.
          file.forget();
        }}
        refused={refused?.field === 'name' && refused.why}
        clearButtonMode="while-editing"
      />
      <PasswordField
        label={t('Password')}
        value={password}
        onChangeText={(text) => {
          setPassword(text);
          file.forget();
          // A mark at the name stays, since a new password does not mend it. Editing the name,
          // however, clears either mark.
          if (refused?.field === 'password') setRefused(undefined);
        }}
        refused={refused?.field === 'password' && refused.why}
      />
      <Button label={t('LOGIN')} onPress={() => void login({username, password})} wide />
      <Button
        kind="plainOnWall"
        label={t('RegisteredAccount')}
        onPress={() => {
          dismissKeyBoard();
          setRefused(undefined);
          // Otherwise a waiting login could go on while the user is registering.
          file.forget();
          navigation.navigate('Register');
        }}
      />
      {busy.box}
    </FormPage>
  );
};
