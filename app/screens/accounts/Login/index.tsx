import {useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {Button} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {LOG} from '../../../utils/log';
import {dismissKeyBoard} from '../../../utils/system';
import {FormPage} from '../shared/FormPage';
import {EmailField, PasswordField} from '../shared/fields';
import {loginAtServer, type NameAndPassword} from '../shared/loginAtServer';
import {useBusy} from '../shared/useBusy';
import {whyFailed} from '../shared/whyFailed';
import {openUserFile, readUserFile} from './userFile';

export const mapStateToProps = ({utils, localPersistence}: RootState) => ({
  appBaseCfg: utils.appBaseCfg,
  phone: localPersistence.userPhone,
});

export interface LoginProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {goBack: () => void; navigate: (route: 'Register') => void};
}

async function loginByFile({username, password}: NameAndPassword, {actions, appBaseCfg, navigation}: LoginProps) {
  try {
    const text = await readUserFile(username, appBaseCfg);
    actions.saveUserPhone(username);
    const record = openUserFile(text, password);
    actions.toast(t(record ? 'LoginSuccessful' : 'WrongPassword'));
    if (!record) return;
    navigation.goBack();
    actions.saveLogin(record);
  } catch (failure) {
    LOG.extend('LOGIN').warn('The login failed:', whyFailed(failure));
    actions.toast(t('LoginFail'));
  }
}

const loginByServer = (form: NameAndPassword, {actions}: LoginProps) =>
  loginAtServer(form, actions, () => {
    actions.toast(t('LoginSuccessful'));
    actions.saveUserPhone(form.username);
  });

/** Login by e-mail address in the editions for homes. */
export const LayoutComponent = (props: LoginProps) => {
  const {actions, navigation} = props;
  const [username, setUsername] = useState(props.phone);
  const [password, setPassword] = useState('');
  const busy = useBusy();

  const login = async () => {
    if (!username) return actions.toast(t('EmailAddressNotEmpty'));
    if (!password) return actions.toast(t('PasswordNotEmpty'));
    if (!busy.begin()) return;
    await (config.ossBackend ? loginByFile : loginByServer)({username, password}, props);
    busy.end();
  };

  return (
    <FormPage name={t('Login')} onBack={navigation.goBack} style={{justifyContent: 'center'}}>
      <EmailField value={username} onChangeText={setUsername} clearButtonMode="while-editing" />
      <PasswordField label={t('Password')} value={password} onChangeText={setPassword} />
      <Button label={t('LOGIN')} onPress={login} wide />
      <Button
        kind="plainOnWall"
        label={t('RegisteredAccount')}
        onPress={() => {
          dismissKeyBoard();
          navigation.navigate('Register');
        }}
      />
      {busy.box}
    </FormPage>
  );
};
