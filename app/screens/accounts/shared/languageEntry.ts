import {config} from '../../../configs/config';
import {t} from '../../../configs/t';

/** Names the language in use in that of the phone, for whoever cannot read it. */
export const languageEntry = (): string =>
  `${t('SelectLanguage')}: ${config.localeGet(config.localeSystem, config.locale)}`;
