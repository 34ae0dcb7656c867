import {beforeAll, describe, expect, it} from 'vitest';
import {loadLanguage, localeCodes, localeGet, localeOfPhone, tableOfEdition} from './index';
import {chinese} from './texts/chinese';
import {english} from './texts/english';
import {russian} from './texts/russian';

describe('localeGet', () => {
  beforeAll(async () => {
    const ownNames = () => localeCodes.map((code) => localeGet(code, code));
    const before = ownNames();
    expect(localeGet('fr-FR', 'Group')).toBe('Group');
    await Promise.all(localeCodes.map(loadLanguage));
    expect(ownNames()).toEqual(before);
  });

  it.each([
    ['fr-CA', 'Groupe'],
    ['fr-LU', 'Groupe'],
    ['zh-TW', '分组'],
    ['ru', 'Группа'],
    ['th-TH', 'กลุ่ม'],
    ['de-DE', 'Group'],
    ['EN-US', 'Group'],
    ['f', 'Group'],
    ['', 'Group'],
  ])('finds the table for the locale "%s"', (locale, text) => {
    expect(localeGet(locale, 'Group')).toBe(text);
  });

  it('shows what a table lacks as the key, never in another language', () => {
    expect(localeGet('fr-FR', 'Please log in first')).toBe('Please log in first');
    expect(localeGet('en-US', 'ON/OFF')).toBe('ON/OFF');
    expect(localeGet('zh-CN', 'ON/OFF')).toBe('开/关');
  });

  it('returns texts that are no keys unchanged, whatever they are called', () => {
    for (const text of ['Nobody answered', 'constructor', '__proto__', '']) {
      expect(localeGet('en-US', text as string)).toBe(text);
    }
    expect(localeGet('ru-RU', 'appLoginPOST_3' as string, 'phone')).toBe('Неверный аккаунт Alipay');
  });

  it('takes only known keys as literals', () => {
    // @ts-expect-error a slip in a key must not compile
    expect(localeGet('en-US', 'Confrim')).toBe('Confrim');
  });
});

it.each([
  ['fr_CA', 'fr-FR'],
  ['zh-Hant-TW', 'zh-CN'],
  ['de-DE', 'en-US'],
  ['', 'en-US'],
])('starts in the language of the phone: "%s"', (tag, locale) => {
  expect(localeOfPhone(tag)).toBe(locale);
});

it('puts in the names that an edition gives to its effects', () => {
  const bexaro = tableOfEdition('chinese', chinese, 'BEXARO');
  expect([bexaro.normal, bexaro.fading]).toEqual(['静止', '渐变']);
  expect(tableOfEdition('russian', russian, 'BEXARO').DC).toBe('Бексаро');
  expect(tableOfEdition('english', english, 'Wiskel').themeRainbowFixedcolor).toBe('fall rainbow');
  expect(tableOfEdition('english', english, 'Bexaro')).toEqual(english);
});
