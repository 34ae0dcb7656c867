import type {Page} from 'playwright-core';
import {expect} from 'vitest';
import {journey} from './app';
import {cutHints, cutTexts} from './cutTexts';

const open = (page: Page, search: string) => page.goto(new URL(search, page.url()).href);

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

journey('every route opens its page', {expectedErrors: /ERR_NAME_NOT_RESOLVED/}, async ({page}) => {
  // Pages that work on a network would leave at once without one.
  await open(page, '?gallery=routes&scenario=furnished');
  const routes = page.getByRole('button').filter({hasNotText: 'All routes'});
  await routes.first().waitFor();
  const names = await routes.allInnerTexts();
  expect(names).toHaveLength(82);
  // Without the wait for a finger's way there: it would take most of the time.
  const click = (name: string) => page.getByRole('button', {name, exact: true}).dispatchEvent('click');
  // The start pages of other editions put a network of their own in the place of the stored one.
  const isStart = (name: string) => name.endsWith('LoginPlease');
  for (const name of [...names.filter((each) => !isStart(each)), ...names.filter(isStart)]) {
    await click(name);
    await page.getByRole('button', {name, exact: true}).waitFor({state: 'hidden'});
    await click('All routes').catch(() => expect.fail(`"${name}" took the whole app down.`));
  }
});
