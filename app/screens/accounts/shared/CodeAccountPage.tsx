import {useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {isToldByStore} from '../../../cloud/untoldFailure';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {space} from '../../../shell/theme';
import {Button, Field, Text} from '../../../shell/widgets';
import {type AccountForm, type Fault, faultOfAnswer, faultOfEmail, faultOfForm} from './accountForm';
import {CODE_PAUSE, CountDown, type CountDownHandle} from './CountDown';
import {FormPage} from './FormPage';
import {EmailField, PasswordField} from './fields';
import {agreesToServer} from './openServer';

/** A server that does not answer has been given up by then. */
const LONGEST_WAIT_MS = 11_000;

interface Outcome {
  resolved: () => void;
  rejected: (failure: unknown) => void;
}

interface CodeAccountPageProps {
  serverAddr: string;
  title: TextKey;
  button: TextKey;
  /** said when the server has done it */
  done: TextKey;
  /** `isBusy`: a request runs, so that nothing else should be begun */
  say: (key: TextKey, look: {ms?: number; isBusy?: boolean; isError?: boolean}) => void;
  askCode: (email: string, outcome: Outcome) => void;
  send: (form: AccountForm, outcome: Outcome) => void;
  onDone?: (email: string) => void;
  onBack: () => void;
}

const empty: AccountForm = {email: '', code: '', password: '', passwordAgain: ''};

/** An account by e-mail address, the code that the server mails to it, and a new password. */
export const CodeAccountPage = (props: CodeAccountPageProps) => {
  const {serverAddr, title, button, done, say, askCode, send, onDone, onBack} = props;
  const [form, setForm] = useState(empty);
  const [fault, setFault] = useState<Fault>();
  const [running, setRunning] = useState<'code' | 'form'>();
  const countDown = useRef<CountDownHandle>(null);

  const bind = (field: keyof AccountForm, clean = (text: string) => text) => ({
    value: form[field],
    refused: fault?.field === field && fault.text,
    onChangeText: (text: string) => {
      setForm((now) => ({...now, [field]: clean(text)}));
      // Two passwords that differ are made alike in either field.
      const isMeant = (at: keyof AccountForm) => at === field || (at === 'passwordAgain' && field === 'password');
      setFault((before) => (before && isMeant(before.field) ? undefined : before));
    },
  });
  const trim = (text: string) => text.trim();

  const run = async (
    kind: 'code' | 'form',
    found: Fault | undefined,
    request: (outcome: Outcome) => void,
    then: () => void,
  ) => {
    if (running) return;
    setFault(found);
    // The field itself says why, and no toast lies over it.
    if (found || !(await agreesToServer(serverAddr))) return;
    setRunning(kind);
    say('SendingRequest', {ms: LONGEST_WAIT_MS, isBusy: true});
    request({
      resolved: () => {
        setRunning(undefined);
        then();
      },
      rejected: (failure) => {
        setRunning(undefined);
        // The note of the store goes, this stays.
        setFault(faultOfAnswer(failure));
        // Where the store tells why, the note about the request only has to go.
        if (isToldByStore(failure)) say('SendingRequest', {ms: 0});
        else say('Fail', {isError: true});
      },
    });
  };
  const onCode = () =>
    run(
      'code',
      faultOfEmail(form),
      (outcome) => askCode(form.email, outcome),
      () => {
        say('VerificationCodeSentSuccessfully', {});
        countDown.current?.startCountDown(CODE_PAUSE);
      },
    );
  const onSend = () =>
    run(
      'form',
      faultOfForm(form),
      (outcome) => send(form, outcome),
      () => {
        say(done, {});
        onDone?.(form.email);
        onBack();
      },
    );

  return (
    <FormPage name={t(title)} onBack={onBack}>
      <Text kind="homeChosen" color="barText" role="heading" style={styles.title}>
        {t(title)}
      </Text>
      <EmailField {...bind('email')} />
      <Field
        label={t('VerificationCode')}
        {...bind('code', trim)}
        autoComplete="one-time-code"
        autoCapitalize="none"
        autoCorrect={false}
        right={<CountDown ref={countDown} onPress={onCode} busy={running === 'code'} />}
      />
      <PasswordField label={t('Password')} {...bind('password')} autoComplete="new-password" />
      <PasswordField label={t('ConfirmNewPassword')} {...bind('passwordAgain')} autoComplete="new-password" />
      <View style={styles.button}>
        <Button label={t(button)} onPress={onSend} busy={running === 'form'} wide />
      </View>
    </FormPage>
  );
};

const styles = StyleSheet.create({
  title: {marginVertical: space.xl},
  button: {marginTop: space.l},
});
