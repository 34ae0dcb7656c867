/*
 * Asks for a server address in a dialog and hands it on only when serverAddressIn accepts it. The
 * button and the return key run the same save. Closing is left to the owner, which is told of
 * either outcome through a callback.
 */
import {useState} from 'react';
import {t} from '../../../configs/t';
import {Dialog, Field} from '../../../shell/widgets';
import {refuse} from '../../../utils/say';
import {serverAddressIn} from '../shared/serverAddress';

interface AddressDialogProps {
  address: string;
  /** with an address that can be used */
  onSave: (address: string) => void;
  onClose: () => void;
}

/** Nobody is asked anything under an address that is still being typed. */
export const AddressDialog = ({address, onSave, onClose}: AddressDialogProps) => {
  // Only the first address counts. A later one from the owner does not overwrite what is being
  // typed.
  const [typed, setTyped] = useState(address);
  const [refused, setRefused] = useState(false);

  const save = () => {
    // Saved is what serverAddressIn returns, not the typed text. If it returns nothing, the dialog
    // stays open with the field marked.
    const sound = serverAddressIn(typed);
    setRefused(!sound);
    if (!sound) return refuse('InvalidAddress');
    onSave(sound);
  };

  return (
    <Dialog visible title={t('ServerAddress')} onClose={onClose} button={{label: t('Save'), onPress: save}}>
      <Field
        label={t('PleaseEnterServerAddress')}
        value={typed}
        onChangeText={(text) => {
          // Trimmed at each change, so blanks around a pasted address never reach the field.
          setTyped(text.trim());
          setRefused(false);
        }}
        refused={refused && t('InvalidAddress')}
        maxLength={60}
        autoFocus
        autoCapitalize="none"
        autoCorrect={false}
        inputMode="url"
        returnKeyType="done"
        onSubmitEditing={save}
      />
    </Dialog>
  );
};
