import {appIdentity} from '../configs/appIdentity';
import {editionTexts} from './editionTexts';
import {english} from './texts/english';
import type {Language, Lookup, TextTable} from './types';

export type {TextKey} from './types';

/** The languages that a user can choose, in the order of the pickers. */
export const localeCodes = ['zh-CN', 'en-US', 'fr-FR', 'ru-RU', 'th-TH'] as const;
export type LocaleCode = (typeof localeCodes)[number];

/** The order counts: a code without an entry takes the first one that shares its first two characters. */
const languageOfLocale = new Map<string, Language>([
  ['zh-CN', 'chinese'],
  ['en-US', 'english'],
  ['fr', 'french'],
  ['fr-FR', 'french'],
  ['fr-BE', 'french'],
  ['fr-CA', 'french'],
  ['fr-CH', 'french'],
  ['ru-RU', 'russian'],
  ['th-TH', 'thai'],
]);

/** A language's texts with the names that the edition of this display name gives some of them. */
export const tableOfEdition = (language: Language, base: TextTable, displayName: string): TextTable => {
  const own = Object.hasOwn(editionTexts, displayName) ? editionTexts[displayName]?.[language] : undefined;
  return own ? {...base, ...own} : base;
};

/** Only English comes with the app: the others are more than all the rest that a browser loads first. */
const others: Record<Exclude<Language, 'english'>, () => Promise<TextTable>> = {
  chinese: async () => (await import('./texts/chinese')).chinese,
  french: async () => (await import('./texts/french')).french,
  russian: async () => (await import('./texts/russian')).russian,
  thai: async () => (await import('./texts/thai')).thai,
};

const ownEnglish = tableOfEdition('english', english, appIdentity.name);
/** Before its texts are here, a language knows no more than its own name, for those who look for it in a picker. */
const tables: Record<Language, TextTable> = {
  english: ownEnglish,
  chinese: {...ownEnglish, 'zh-CN': '中文(简体)'},
  french: ownEnglish,
  russian: {...ownEnglish, 'ru-RU': 'Русский'},
  thai: {...ownEnglish, 'th-TH': 'ไทย'},
};
const loaded = new Set<Language>(['english']);

const languageFor = (locale: string): Language => {
  const exact = languageOfLocale.get(locale);
  if (exact) return exact;
  if (locale.length >= 2) {
    for (const [code, language] of languageOfLocale) {
      if (code.slice(0, 2) === locale.slice(0, 2)) return language;
    }
  }
  return 'english';
};

/** To be called before the app speaks the language; until then it speaks English. */
export async function loadLanguage(locale: string): Promise<void> {
  const language = languageFor(locale);
  if (language === 'english' || loaded.has(language)) return;
  tables[language] = tableOfEdition(language, await others[language](), appIdentity.name);
  loaded.add(language);
}

/**
 * The text of `key` in the language of `locale`. A key that this language lacks comes back unchanged, as does any text
 * that is no key at all. `keyWord` comes with a server's error codes and changes nothing.
 */
export function localeGet<K extends string>(locale: string, key: K & Lookup<K>, _keyWord?: string): string {
  const table = tables[languageFor(locale)];
  return (Object.hasOwn(table, key) && table[key]) || key;
}

/** The language that the app starts in on a phone with this language tag ("" when it reports none). */
export const localeOfPhone = (tag: string): LocaleCode =>
  localeCodes.find((code) => code.slice(0, 2) === tag.slice(0, 2)) ?? 'en-US';
