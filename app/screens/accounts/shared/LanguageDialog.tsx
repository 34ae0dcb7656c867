/*
 * Offers the known languages in a dialog that its page opens through the ref. The pick stays in
 * local state until it is confirmed; then it goes to `chooseLanguage` and the dialog closes.
 */
import {type Ref, useImperativeHandle, useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {localeCodes} from '../../../i18n';
import {Dialog, EasyCustomPicker} from '../../../shell/widgets';
import {languageSelect} from '../../../utils/localisedNames';
import {chooseLanguage} from './chooseLanguage';

export interface LanguageDialogHandle {
  show: () => void;
  hide: () => void;
}

interface LanguageDialogProps {
  /**
   * Without it a confirmed choice is dropped, and the dialog just closes.
   */
  actions?: Pick<Actions, 'saveLocale'>;
  ref?: Ref<LanguageDialogHandle>;
}

/** Nothing changes before the choice is confirmed. */
export const LanguageDialog = ({actions, ref}: LanguageDialogProps) => {
  const [isOpen, setOpen] = useState(false);
  const [locale, setLocale] = useState(config.locale);

  const hide = () => setOpen(false);
  const show = () => {
    // Read anew at each opening, so that a pick given up last time is not offered as the current
    // language.
    setLocale(config.locale);
    setOpen(true);
  };
  const save = () => {
    // Not awaited: the dialog closes at once, whatever becomes of the saving.
    if (actions) void chooseLanguage(locale, actions);
    hide();
  };
  useImperativeHandle(ref, () => ({show, hide}));

  if (!isOpen) return null;
  return (
    <Dialog visible title={t('Language')} onClose={hide} button={{label: t('Confirm'), onPress: save}}>
      <EasyCustomPicker
        label={t('Language')}
        fieldPlaceholderText={' '.repeat(7)}
        fieldIndiText=""
        options={localeCodes.map((value) => ({value, label: languageSelect({config, localeRegion: value})}))}
        itemValue={locale}
        onChange={(option) => option && setLocale(option.value)}
      />
    </Dialog>
  );
};
