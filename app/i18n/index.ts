import {appIdentity} from '../configs/appIdentity';
import {editionTexts} from './editionTexts';
import {english} from './texts/english';
import type {Lookup, TextTable} from './types';

export type {TextKey} from './types';

/**
 * The languages that a user can choose, in the order of the pickers. Only English comes with the app: the others are more than
 * all the rest that a browser loads first. `ownName`: for those who look for their language before its texts are here.
 */
const languages = {
  'zh-CN': {language: 'chinese', ownName: '中文(简体)', load: async () => (await import('./texts/chinese')).chinese},
  'en-US': {language: 'english', ownName: 'English', load: async () => english},
  'fr-FR': {language: 'french', ownName: 'France', load: async () => (await import('./texts/french')).french},
  'ru-RU': {language: 'russian', ownName: 'Русский', load: async () => (await import('./texts/russian')).russian},
  'th-TH': {language: 'thai', ownName: 'ไทย', load: async () => (await import('./texts/thai')).thai},
} as const satisfies Record<string, {language: string; ownName: string; load(): Promise<TextTable>}>;

export type LocaleCode = keyof typeof languages;
export type Language = (typeof languages)[LocaleCode]['language'];
export const localeCodes = Object.keys(languages) as LocaleCode[];

/** A language's texts with the names that the edition of this display name gives some of them. */
export const tableOfEdition = (language: Language, base: TextTable, displayName: string): TextTable => {
  const own = Object.hasOwn(editionTexts, displayName) ? editionTexts[displayName]?.[language] : undefined;
  return own ? {...base, ...own} : base;
};

const ownEnglish = tableOfEdition('english', english, appIdentity.name);
const tables = Object.fromEntries(
  localeCodes.map((code) => [code, code === 'en-US' ? ownEnglish : {...ownEnglish, [code]: languages[code].ownName}]),
) as Record<LocaleCode, TextTable>;
const loaded = new Set<LocaleCode>(['en-US']);

/** For a language tag of a phone ("" when it reports none), which may name another country. */
export const localeOfPhone = (tag: string): LocaleCode =>
  localeCodes.find((code) => code === tag) ??
  localeCodes.find((code) => code.slice(0, 2) === tag.slice(0, 2)) ??
  'en-US';

/** To be called before the app speaks the language; until then it speaks English. */
export async function loadLanguage(locale: string): Promise<void> {
  const code = localeOfPhone(locale);
  if (loaded.has(code)) return;
  const {language, load} = languages[code];
  tables[code] = tableOfEdition(language, await load(), appIdentity.name);
  loaded.add(code);
}

/**
 * The text of `key` in the language of `locale`. A key that this language lacks comes back unchanged, as does any text
 * that is no key at all. `keyWord` comes with a server's error codes and changes nothing.
 */
export function localeGet<K extends string>(locale: string, key: K & Lookup<K>, _keyWord?: string): string {
  const table = tables[locale as LocaleCode] ?? tables[localeOfPhone(locale)];
  return (Object.hasOwn(table, key) && table[key]) || key;
}
