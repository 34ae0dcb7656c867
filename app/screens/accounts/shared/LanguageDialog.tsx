import {type Ref, useImperativeHandle, useState} from 'react';
import {StyleSheet, useWindowDimensions} from 'react-native';
import type {Actions} from '../../../cloud/actions';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {localeCodes} from '../../../i18n';
import {size, space} from '../../../shell/theme';
import {Dialog, EasyCustomPicker} from '../../../shell/widgets';
import {languageSelect} from '../../../utils/localisedNames';

export interface LanguageDialogHandle {
  show: () => void;
  hide: () => void;
}

export interface LanguageDialogProps {
  actions?: Pick<Actions, 'saveLocale'>;
  ref?: Ref<LanguageDialogHandle>;
}

/** Where the list of languages opens, so that it covers the field. */
const LIST_TOP = 369;
const LIST_HEIGHT = localeCodes.length * size.field;

/** Nothing changes before the choice is confirmed. */
export const LanguageDialog = ({actions, ref}: LanguageDialogProps) => {
  const [isOpen, setOpen] = useState(false);
  const [locale, setLocale] = useState(config.locale);
  const {height} = useWindowDimensions();

  const hide = () => setOpen(false);
  const show = () => {
    setLocale(config.locale);
    setOpen(true);
  };
  const save = () => {
    actions?.saveLocale(locale);
    hide();
  };
  useImperativeHandle(ref, () => ({show, hide}));

  if (!isOpen) return null;
  const top = Math.min(LIST_TOP + config.customPickerTopOffsetV3, height - LIST_HEIGHT - space.xl);
  return (
    <Dialog visible title={t('Language')} onClose={hide} button={{label: t('Confirm'), onPress: save}}>
      <EasyCustomPicker
        label={t('Language')}
        fieldPlaceholderText={' '.repeat(7)}
        fieldIndiText=""
        options={localeCodes.map((value) => ({value, label: languageSelect({config, localeRegion: value})}))}
        itemValue={locale}
        onChange={(option) => option && setLocale(option.value)}
        styleModalContainer={[styles.list, {top}]}
      />
    </Dialog>
  );
};

const styles = StyleSheet.create({list: {position: 'absolute', width: 315, alignSelf: 'center'}});
