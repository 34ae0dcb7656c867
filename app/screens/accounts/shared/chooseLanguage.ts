import type {Actions} from '../../../cloud/actions';
import {loadLanguage} from '../../../i18n';
import {say} from '../../../utils/say';

/** The app speaks as before until the texts are there. */
export async function chooseLanguage(locale: string, {saveLocale}: Pick<Actions, 'saveLocale'>): Promise<void> {
  try {
    await loadLanguage(locale);
  } catch {
    say('NetworkLinkError', {isError: true});
    return;
  }
  saveLocale(locale);
}
