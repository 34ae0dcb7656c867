import {useState} from 'react';
import {t} from '../../../configs/t';
import {Dialog, Field} from '../../../shell/widgets';

const PROPOSED = '64';

interface AmountDialogProps {
  visible: boolean;
  /** how many devices the bus can have */
  limit: number;
  onSave(amount: number): void;
  /** The text is no such number. */
  onRefuse(reason: string): void;
  onClose(): void;
}

export const AmountDialog = ({visible, limit, onSave, onRefuse, onClose}: AmountDialogProps) => {
  const [text, setText] = useState(PROPOSED);
  const save = () => {
    const amount = Number.parseInt(text, 10);
    if (!(amount >= 0 && amount <= limit)) return onRefuse(`${t('AmountRange')}[0~${limit}]`);
    onSave(amount);
    onClose();
  };
  return (
    <Dialog
      visible={visible}
      size="narrow"
      title={t('AmountOfDevices')}
      onClose={onClose}
      button={{label: t('Save'), onPress: save}}
    >
      <Field
        label={t('AmountOfDevices')}
        value={text}
        maxLength={16}
        inputMode="numeric"
        onChangeText={(typed) => setText(typed.trim())}
        onSubmitEditing={save}
      />
    </Dialog>
  );
};
