/*
 * Makes pages that edit a single value of the user, each described by an `OwnField`. The trimmed
 * text passes the check, then goes to the server; the phone's copy changes after the server has
 * accepted it, and the page closes. Call `ownFieldPage` once per page and outside of drawing,
 * since each call gives a new component, which would lose what was typed.
 */
import {useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {Button, Field} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {FormPage} from './FormPage';
import {ownInfo} from './ownInfo';
import {useBusy} from './useBusy';

export const mapStateToProps = ({user}: RootState) => ({userInfo: user.publicInfo, userId: user.user?.id});

interface OwnFieldProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {goBack: () => void};
}

interface OwnField {
  field: 'name' | 'addr' | 'email';
  title: () => string;
  label: () => string;
  placeholder?: () => string;
  maxLength: number;
  /** what is wrong with the text, other than that it is empty or unchanged */
  fault?: (text: string) => string | undefined;
  /**
   * Has to call one of the two outcomes in the end, since nothing else here ends the busy state.
   */
  send: (text: string, {actions, userId}: OwnFieldProps, outcome: {resolved: () => void; rejected: () => void}) => void;
  /** the copy on the phone, once the server has it */
  keep: (text: string, actions: Actions) => void;
  /** said beside what the store says */
  failed?: () => string;
}

/** Changes one thing that the server knows of the user. */
export const ownFieldPage = (own: OwnField) => (props: OwnFieldProps) => {
  const {actions, navigation, userInfo} = props;
  const current = ownInfo({publicInfo: userInfo})?.[own.field] ?? '';
  // Taken on the first drawing; a later change of `current` does not overwrite the typing, but
  // does count for the button.
  const [typed, setTyped] = useState(current);
  // Check, comparison and sending share this text: "Ann " equals a stored "Ann" and leaves the
  // button disabled.
  const text = typed.trim();
  const busy = useBusy('Saving');

  const confirm = () => {
    const fault = own.fault?.(text);
    if (fault) return actions.toast(fault);
    // Begun after the check, so that a fault does not leave the page busy.
    if (!busy.begin()) return;
    own.send(text, props, {
      resolved: () => {
        busy.end();
        own.keep(text, actions);
        actions.toast(t('ChangedSuccessfully'));
        navigation.goBack();
      },
      // The page stays open with the typed text, ready for another try.
      rejected: () => {
        busy.end();
        if (own.failed) actions.toast(own.failed());
      },
    });
  };

  return (
    <FormPage title={own.title()} onBack={navigation.goBack} style={{paddingTop: 24}}>
      <Field
        label={own.label()}
        placeholder={own.placeholder?.()}
        value={typed}
        onChangeText={(changed) => setTyped(changed.trimStart())}
        maxLength={own.maxLength}
        inputMode={own.field === 'email' ? 'email' : 'text'}
        autoFocus
      />
      <Button label={t('Confirm')} onPress={confirm} disabled={!text || text === current} wide />
      {busy.box}
    </FormPage>
  );
};
