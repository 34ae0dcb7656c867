import type {Page} from 'playwright-core';
import {expect} from 'vitest';
import {localeCodes} from '../app/i18n';
import {journey} from './app';
import {barriers} from './barriers';
import {cutTexts} from './cutTexts';
import {fonts} from './fonts';
import {ofGallery} from './typing';

const open = (page: Page, search: string) => page.goto(new URL(search, page.url()).href);

/** Until a page has loaded what it shows, ms. */
const SETTLED = 200;

for (const font of fonts) {
  journey(`no widget cuts a ${font} text off on a small phone`, {size: 'small', font}, async ({page, see}) => {
    for (const locale of localeCodes) {
      for (const scale of [1, 1.5]) {
        await open(page, `?gallery&locale=${locale}&type=${scale}`);
        await see('Switches');
        expect(await cutTexts(page), `${locale} × ${scale}`).toEqual([]);
      }
    }
  });

  for (const half of [0, 1])
    journey(
      `every route opens its page, and cuts no ${font} text off in any language (${half + 1} of 2)`,
      {size: 'small', locale: localeCodes[0], font, expectedErrors: /ERR_NAME_NOT_RESOLVED/},
      async ({page, shoot}) => {
        // Pages that work on a network would leave at once without one.
        await open(page, '?gallery=routes&scenario=furnished');
        const routes = page.getByRole('button').filter({hasNotText: ofGallery});
        await routes.first().waitFor();
        const names = await routes.allInnerTexts();
        expect(names).toHaveLength(82);
        // Without the wait for a finger's way there: it would take most of the time.
        const click = (name: string) => page.getByRole('button', {name, exact: true}).dispatchEvent('click');
        // The start pages of other editions put a network of their own in the place of the stored one.
        const isStart = (name: string) => name.endsWith('LoginPlease');
        const inOrder = [...names.filter((each) => !isStart(each)), ...names.filter(isStart)];
        const cut: string[] = [];
        for (const name of inOrder.filter((_, place) => place % 2 === half)) {
          await click(name);
          // Some pages leave at once, and say why.
          const list = page.getByRole('button', {name, exact: true});
          await list.waitFor({state: 'hidden', timeout: 1000}).catch(() => undefined);
          await page.waitForTimeout(SETTLED);
          for (const locale of localeCodes) {
            const found = await cutTexts(page);
            if (locale === 'ru-RU' && font === 'narrow') found.push(...(await barriers(page)));
            if (found.length) await shoot(`cut-${name}-${locale}-${font}`);
            cut.push(...found.map((text) => `${name}, ${locale}: ${text}`));
            // Shows the page in the next language.
            await click(locale).catch(() => expect.fail(`"${name}" took the whole app down.`));
          }
          await click('All routes');
        }
        expect(cut).toEqual([]);
      },
    );
}
