import {config} from './config';

/** The text of a key in the language in use. Look it up while drawing, so that it follows a change of language. */
export const t: <K extends string>(key: Parameters<typeof config.localeGet<K>>[1]) => string = (key) =>
  config.localeGet(config.locale, key as string);
