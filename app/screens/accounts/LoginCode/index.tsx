/*
 * Logs in by a code sent to the phone. Asking for the code and logging in are separate requests,
 * each with its own busy state, and both first pass the same check of the fields. The answers
 * arrive through callbacks, which end the busy state and tell the user.
 */
import {useRef, useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {Button, Field} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {dismissKeyBoard} from '../../../utils/system';
import {checkPhone} from '../../../utils/validators';
import {CODE_PAUSE, CountDown, type CountDownHandle} from '../shared/CountDown';
import {FormPage} from '../shared/FormPage';
import {useBusy} from '../shared/useBusy';

export const mapStateToProps = ({localPersistence}: RootState) => ({phone: localPersistence.userPhone});

export interface LoginCodeProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {goBack: () => void; navigate: (route: 'LoginResetPasswd' | 'Register') => void};
}

/** Login by phone number and a code that the server sends there. */
export const LayoutComponent = ({actions, navigation, ...props}: LoginCodeProps) => {
  // The kept number is only the first value; later changes of it do not reach the field.
  const [phone, setPhone] = useState(props.phone);
  const [code, setCode] = useState('');
  const [isAsking, setAsking] = useState(false);
  const busy = useBusy('LoginingWait');
  const countDown = useRef<CountDownHandle>(null);

  const toast = (key: TextKey) => actions.toast(t(key));
  const isSound = (needsCode: boolean) => {
    // The first fault found is the only one told: empty number, then missing code, then a
    // malformed number. So "12" without a code is told of the code when logging in, but of the
    // number when asking for one.
    const fault = !phone
      ? 'PhoneNumberNotEmpty'
      : needsCode && !code
        ? 'VerificationCodeNotEmpty'
        : !checkPhone(phone) && 'WrongTelephoneNumber';
    if (fault) toast(fault);
    return !fault;
  };
  const askCode = () => {
    if (!isSound(false)) return;
    // Shared by both outcomes, so that the button is freed whether or not the code was sent.
    const end = (key: TextKey) => {
      setAsking(false);
      toast(key);
    };
    setAsking(true);
    actions.getLoginVerification(
      phone,
      () => {
        end('VerificationCodeSentSuccessfully');
        // The pause begins only once a code is on its way; a failure starts none. The handle is
        // empty when the page is gone, hence the question mark.
        countDown.current?.startCountDown(CODE_PAUSE);
      },
      () => end('VerificationCodeSentFailed'),
    );
  };
  const login = () => {
    // The order matters: busy must not begin for a form that is refused, as nothing would end it.
    if (!isSound(true) || !busy.begin()) return;
    // After a failure only the busy state ends here, and the page stays with what was typed.
    actions.loginCode(
      phone,
      code,
      () => {
        busy.end();
        toast('LoginSuccessful');
        // Kept only now, so a number that failed to log in does not replace the last good one.
        actions.saveUserPhone(phone);
        navigation.goBack();
      },
      busy.end,
    );
  };
  // Gives back a handler for the route, so it can be called while drawing without navigating.
  const open = (route: 'LoginResetPasswd' | 'Register') => () => {
    dismissKeyBoard();
    navigation.navigate(route);
  };

  return (
    <FormPage name={t('Login')} style={{justifyContent: 'center'}}>
      <Field
        label={t('EmailAddress')}
        value={phone}
        onChangeText={(text) => setPhone(text.trim())}
        clearButtonMode="while-editing"
        inputMode="tel"
      />
      <Field
        label={t('VerificationCode')}
        value={code}
        onChangeText={(text) => setCode(text.trim())}
        autoComplete="one-time-code"
        autoCapitalize="none"
        autoCorrect={false}
        right={<CountDown ref={countDown} onPress={askCode} busy={isAsking} />}
      />
      <Button label={t('Login')} onPress={login} wide />
      <Button kind="plainOnWall" label={`${t('ForgetPass')}?`} onPress={open('LoginResetPasswd')} />
      <Button kind="plainOnWall" label={t('RegisterNow')} onPress={open('Register')} />
      {busy.box}
    </FormPage>
  );
};
