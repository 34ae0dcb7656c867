import {useState} from 'react';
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
  const [isRefused, setRefused] = useState(false);
  const refusal = (field: keyof RadioTexts) => isRefused && whyNotRadio({[field]: readRadio(texts)[field]});
  const change = (changes: Partial<RadioTexts>) => {
    onChange({...texts, ...changes});
    setRefused(false);
  };
  const save = () => {
    const radio = readRadio(texts);
    const why = whyNotRadio(radio);
    setRefused(!!why);
    if (why) return actions.toast(why);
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
        refused={refusal('pan')}
        onChangeText={(pan) => change({pan})}
      />
      <TitledField
        label={`${t('ChannelNumber')}: `}
        placeholder="20"
        inputMode="numeric"
        value={texts.chn}
        refused={refusal('chn')}
        onChangeText={(chn) => change({chn})}
      />
    </Dialog>
  );
};
