import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {Dialog} from '../../../shell/widgets';
import {readRadio, whyNotRadio} from '../radioRules';
import {TitledField} from '../threads/TitledField';
import type {RadioTexts} from './radioTexts';

interface RadioDialogProps {
  visible: boolean;
  texts: RadioTexts;
  onChange(texts: RadioTexts): void;
  onSave(radio: {pan: number; chn: number}): void;
  onClose(): void;
}

export const RadioDialog = ({visible, texts, onChange, onSave, onClose}: RadioDialogProps) => {
  const actions = useActions();
  const save = () => {
    const radio = readRadio(texts);
    const refusal = whyNotRadio(radio);
    if (refusal) return actions.toast(refusal);
    onSave(radio);
    onClose();
  };
  return (
    <Dialog
      visible={visible}
      size="narrow"
      title={t('ModifyAttribute')}
      onClose={onClose}
      button={{label: t('Save'), onPress: save}}
    >
      <TitledField
        label={`${t('PanId')}: 0x`}
        placeholder="1000"
        value={texts.pan}
        onChangeText={(pan) => onChange({...texts, pan})}
      />
      <TitledField
        label={`${t('ChannelNumber')}: `}
        placeholder="20"
        inputMode="numeric"
        value={texts.chn}
        onChangeText={(chn) => onChange({...texts, chn})}
      />
    </Dialog>
  );
};
