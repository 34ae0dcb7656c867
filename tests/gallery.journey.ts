import type {Page} from 'playwright-core';
import {expect} from 'vitest';
import {journey} from './app';

const open = (page: Page, search: string) => page.goto(new URL(search, page.url()).href);

/** Texts that are wider than their room, or stand outside the window. */
const cutTexts = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll('[dir=auto]')]
      .filter((element) => {
        const {left, right, width} = element.getBoundingClientRect();
        const isCut =
          element.scrollWidth > element.clientWidth + 1 && getComputedStyle(element).overflowX !== 'visible';
        return width && (isCut || left < -1 || right > innerWidth + 1);
      })
      .map(({textContent}) => textContent),
  );

/** The same for what stands in empty fields, which cannot wrap. */
const cutHints = (page: Page) =>
  page.evaluate(() => {
    const pen = document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D;
    const isCut = (field: HTMLInputElement) => {
      pen.font = getComputedStyle(field).font;
      return pen.measureText(field.placeholder).width > field.clientWidth + 1;
    };
    return [...document.querySelectorAll('input')].filter(isCut).map(({placeholder}) => placeholder);
  });

for (const locale of ['zh-CN', 'en-US', 'fr-FR', 'ru-RU', 'th-TH']) {
  journey(`no text is cut off on a small phone in ${locale}`, {size: 'small'}, async ({page, see}) => {
    await open(page, `?gallery&locale=${locale}`);
    await see('Switches');
    expect([...(await cutTexts(page)), ...(await cutHints(page))]).toEqual([]);
    await open(page, `?gallery&locale=${locale}&type=1.5`);
    await see('Switches');
    expect(await cutTexts(page)).toEqual([]);
  });
}

journey('every route opens its page', {expectedErrors: /ERR_NAME_NOT_RESOLVED/}, async ({page, press}) => {
  await open(page, '?gallery=routes');
  const routes = page.getByRole('button').filter({hasNotText: 'All routes'});
  await routes.first().waitFor();
  const names = await routes.allInnerTexts();
  expect(names).toHaveLength(82);
  for (const name of names) {
    await press(name);
    await page.getByRole('button', {name, exact: true}).waitFor({state: 'hidden'});
    await press('All routes');
  }
});
