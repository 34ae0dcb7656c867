import {appIdentity} from '../configs/appIdentity';
import {editionTexts} from './editionTexts';
import {chinese} from './texts/chinese';
import {english} from './texts/english';
import {french} from './texts/french';
import {russian} from './texts/russian';
import {thai} from './texts/thai';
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

const tables: Record<Language, TextTable> = {
  english: tableOfEdition('english', english, appIdentity.name),
  chinese: tableOfEdition('chinese', chinese, appIdentity.name),
  french: tableOfEdition('french', french, appIdentity.name),
  russian: tableOfEdition('russian', russian, appIdentity.name),
  thai: tableOfEdition('thai', thai, appIdentity.name),
};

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
