import {useState} from 'react';
import {t} from '../../../configs/t';
import {Dialog, Field} from '../../../shell/widgets';

const PROPOSED = '64';

interface AmountDialogProps {
  visible: boolean;
  /** how many devices the bus can have */
  limit: number;
  onSave(amount: number): void;
  onClose(): void;
}

export const AmountDialog = ({visible, limit, onSave, onClose}: AmountDialogProps) => {
  const [text, setText] = useState(PROPOSED);
  const [why, setWhy] = useState<string>();
  const close = () => {
    setWhy(undefined);
    onClose();
  };
  const save = () => {
    const amount = Number.parseInt(text, 10);
    if (!(amount >= 0 && amount <= limit)) {
      // A toast would lie over the field, which says it by itself.
      return setWhy(`${t('AmountRange')}[0~${limit}]`);
    }
    onSave(amount);
    close();
  };
  return (
    <Dialog
      visible={visible}
      size="narrow"
      title={t('AmountOfDevices')}
      onClose={close}
      button={{label: t('Save'), onPress: save}}
    >
      <Field
        label={t('AmountOfDevices')}
        value={text}
        maxLength={16}
        inputMode="numeric"
        refused={why}
        onChangeText={(typed) => {
          setText(typed.trim());
          setWhy(undefined);
        }}
        onSubmitEditing={save}
      />
    </Dialog>
  );
};
