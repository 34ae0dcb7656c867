import {useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import {space} from '../theme';
import {Button} from './Button';
import {Dialog} from './Dialog';
import {Field} from './Field';

interface NameDialogProps {
  title: string;
  /** proposed, or the one so far */
  name: string;
  maxLength: number;
  /** what becomes of the text so far when this is typed */
  textAfter?(before: string, typed: string): string;
  /** Gives true when the dialog may close. */
  onSave(name: string): boolean | Promise<boolean>;
  onClose(): void;
}

const trimmed = (_: string, typed: string) => typed.trimStart();

export const NameDialog = ({title, name, maxLength, textAfter = trimmed, onSave, onClose}: NameDialogProps) => {
  const [text, setText] = useState(name);
  const [isSaving, setSaving] = useState(false);
  // While the dialog fades away its button can still be pressed.
  const isBusy = useRef(false);
  const save = async () => {
    if (isBusy.current) return;
    isBusy.current = true;
    setSaving(true);
    if (await onSave(text.trim())) return onClose();
    isBusy.current = false;
    setSaving(false);
  };
  return (
    <Dialog visible size="narrow" title={title} onClose={onClose}>
      {/* One line, where there is room for it: on a phone that lies, the keyboard leaves no second one. */}
      <View style={styles.line}>
        <Field
          label={t('Name')}
          placeholder={t('InputByHand')}
          value={text}
          onChangeText={(typed) => setText(textAfter(text, typed))}
          maxLength={maxLength}
          autoFocus
          selectTextOnFocus
          onSubmitEditing={save}
          style={styles.name}
        />
        <View style={styles.buttons}>
          <Button kind="plain" label={t('CANCEL')} onPress={onClose} />
          <Button label={t('SAVE')} onPress={save} busy={isSaving} />
        </View>
      </View>
    </Dialog>
  );
};

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: space.s,
    rowGap: 20,
    paddingBottom: space.m,
  },
  name: {flexGrow: 1, flexShrink: 1, flexBasis: 200},
  // Large words stand one below the other, and none beyond the edge.
  buttons: {
    flexGrow: 1,
    maxWidth: '100%',
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    gap: space.s,
  },
});
