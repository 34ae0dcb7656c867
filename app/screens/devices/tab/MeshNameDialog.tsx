/*
 * Asks for a name in a narrow dialog and passes the trimmed text to the owner's onSave. The answer
 * decides what follows: true closes the dialog, false leaves it open with the text for another
 * try.
 */
import {useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Button, Dialog, Field} from '../../../shell/widgets';

export interface MeshNameDialogProps {
  title: string;
  /** proposed, or the one so far */
  name: string;
  /** Gives true when the dialog may close. */
  onSave(name: string): boolean | Promise<boolean>;
  onClose(): void;
}

const MOST_LETTERS = 16;

export const MeshNameDialog = ({title, name, onSave, onClose}: MeshNameDialogProps) => {
  // The name is only the starting value; a later change of the prop does not replace what has been
  // typed.
  const [text, setText] = useState(name);
  const [isSaving, setSaving] = useState(false);
  // While the dialog fades away its button can still be pressed.
  const isBusy = useRef(false);
  const save = async () => {
    // The ref changes at once, while isSaving is seen only after the next render, so a quick
    // second press or the keyboard's submit key cannot save twice.
    if (isBusy.current) return;
    isBusy.current = true;
    setSaving(true);
    // After success isBusy stays true, so nothing more is saved from this dialog. An empty text is
    // passed on as well, and onSave decides about it.
    if (await onSave(text.trim())) return onClose();
    isBusy.current = false;
    setSaving(false);
  };
  return (
    <Dialog visible size="narrow" title={title} onClose={onClose}>
      <Field
        label={t('InputByHand')}
        value={text}
        onChangeText={(typed) => setText(typed.trimStart())}
        maxLength={MOST_LETTERS}
        autoFocus
        selectTextOnFocus
        onSubmitEditing={save}
      />
      <View style={styles.buttons}>
        <Button kind="plain" label={t('CANCEL')} onPress={onClose} />
        <Button label={t('SAVE')} onPress={save} busy={isSaving} />
      </View>
    </Dialog>
  );
};

const styles = StyleSheet.create({
  buttons: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    gap: space.s,
    paddingTop: space.s,
    paddingBottom: space.m,
  },
});
