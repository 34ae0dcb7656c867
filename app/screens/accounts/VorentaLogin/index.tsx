/*
 * Runs the login page: it holds the entries, starts the login and keeps track of the chosen
 * server. LoginView draws and reports, useServer asks the server and waits for it, and logIn sends
 * the entries. A login without an answer waits for the server and is then repeated once by itself.
 * Whatever makes that repeat unwanted, such as typing, adding an address or leaving for another
 * page, has to call server.forget.
 */
import {useEffect, useRef, useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {genDefaultRegisterBody} from '../../../common/newMesh';
import {devAttrParams} from '../../../common/products';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {LanguageDialog, type LanguageDialogHandle} from '../shared/LanguageDialog';
import {AddressDialog} from './AddressDialog';
import {LoginView, type LoginViewProps} from './LoginView';
import {logIn} from './login';
import {useServer} from './useServer';

export const mapStateToProps = ({localPersistence, user, device}: RootState) => ({
  serverAddr: localPersistence.serverAddr,
  serverAddresses: localPersistence.serverAddresses,
  userPhone: localPersistence.userPhone,
  allowUserRegister: user.allowUserRegister,
  logo: user.logo,
  /** network key of the mesh that local control starts with */
  localKey: device.ndata[0]?.c_client_config?.user_mesh_pwd,
});

export interface VorentaLoginProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {navigate: (route: string, parameters: {serverAddr: string}) => void};
}

/**
 * Needs no server: after the user confirms, a login record with localControl goes to the store,
 * followed by the mesh setting.
 */
function localControl(actions: Actions) {
  const confirm = () => {
    actions.saveLogin({localControl: true});
    actions.justReplaceMeshSetting();
  };
  alerts.alert(
    t('Remind'),
    t(
      'LocalControlWillUseBluetoothOfYourPhoneToControlLightsDirectlyButMayCauseChaosWhenMultiPhonesSoWeRecommendNotUseItStillWantLocalControl',
    ),
    [
      {text: t('Cancel'), style: 'cancel'},
      {text: t('Confirm'), onPress: confirm},
    ],
  );
}

/** First page of an app without a login. A login record in the store, however it came there, takes the page away. */
export const LayoutComponent = (props: VorentaLoginProps) => {
  const {actions, navigation, serverAddr, localKey, userPhone} = props;
  // The stored values only start the entries. Later changes come in through the effect on
  // userPhone and through choose.
  const [username, setUsername] = useState(userPhone);
  const [password, setPassword] = useState('');
  const [serverAddress, setServerAddress] = useState(serverAddr);
  const [isEditing, setEditing] = useState(false);
  const [isRunning, setRunning] = useState(false);
  const [refused, setRefused] = useState<LoginViewProps['refused']>();
  const languages = useRef<LanguageDialogHandle>(null);
  const server = useServer(actions);

  // Who has just registered logs in with that address.
  useEffect(() => {
    setUsername(userPhone);
    setRefused(undefined);
  }, [userPhone]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, with what was stored
  useEffect(() => {
    // Without a network key the page shows neither the login nor the registering button, so the
    // default mesh is registered at once.
    if (!localKey) actions.register(genDefaultRegisterBody({config, devAttrParams}));
    server.ask(serverAddr);
  }, []);

  const choose = (address: string) => {
    // Another server knows another password.
    setRefused(undefined);
    setServerAddress(address);
    // Asks with the argument, since the state still holds the old address until the next drawing.
    server.ask(address);
  };
  const closeEditor = () => {
    setEditing(false);
    // Closing without saving also gives up a server that was picked but is not the stored one.
    if (serverAddress !== serverAddr) choose(serverAddr);
  };
  const saveAddress = (address: string) => {
    actions.saveServerAddress(address);
    choose(address);
    // Not closeEditor: that still sees the addresses of this drawing. With A stored, C picked and
    // B saved, it would go back to A.
    setEditing(false);
  };

  /** Whoever comes back from there may have a new password. */
  const open = (page: 'Register' | 'LoginResetPasswd') => {
    setRefused(undefined);
    server.forget();
    navigation.navigate(page, {serverAddr: serverAddress});
  };

  /** `isAgain`: the server is there again, and the last try got no answer. */
  const login = async (isAgain = false) => {
    // The name comes first: with both entries empty, Username is marked; with only the password
    // missing, Password.
    const field = username ? (password ? undefined : 'Password') : 'Username';
    // The field has a name of its own.
    setRefused(field && {field, why: t('CanNotBeEmpty')});
    // Nothing has been started yet, so there is no running state to take back.
    if (field) return say(`${t(field)} ${t('CanNotBeEmpty')}`);
    setRunning(true);
    // Whoever has typed something else meanwhile wants no other try with this.
    const isWanted = server.forget();
    // The repeat passes no further repeat on, so a second silence ends the matter. It also sends
    // the name and password of this drawing, even if the fields have changed since; isWanted is
    // asked first for that reason.
    const unanswered = () => isWanted() && server.wait(serverAddress, isAgain ? undefined : () => void login(true));
    const why = await logIn({username, password, serverAddress}, actions, unanswered);
    // Whatever the server says about the pair is shown at the password. Without a reason the
    // fields stay unmarked.
    if (why) setRefused({field: 'Password', why});
    setRunning(false);
  };

  return (
    <>
      <LoginView
        {...props}
        {...{username, password, serverAddress, refused, isRunning}}
        canRegister={!!props.allowUserRegister && !!localKey}
        canLogin={!!localKey}
        isSilent={server.isSilent}
        pickerKey={String(isEditing)}
        onUsername={(text) => {
          setUsername(text);
          // A refusal at the password concerned the old name too, so it goes as well.
          setRefused(undefined);
          server.forget();
        }}
        onPassword={(text) => {
          setPassword(text);
          server.forget();
          // A missing name is still missing, so its mark stays while the password is typed.
          if (refused?.field === 'Password') setRefused(undefined);
        }}
        onServer={choose}
        onAddServer={() => {
          // This also turns pickerKey from "false" to "true", and React builds the picker anew.
          setEditing(true);
          server.forget();
        }}
        onLanguage={() => languages.current?.show()}
        onLogin={() => void login()}
        onRegister={() => open('Register')}
        onForgotten={() => open('LoginResetPasswd')}
        onLocalControl={() => localControl(actions)}
      />
      {isEditing && <AddressDialog address={serverAddress} onSave={saveAddress} onClose={closeEditor} />}
      <LanguageDialog ref={languages} actions={actions} />
    </>
  );
};
