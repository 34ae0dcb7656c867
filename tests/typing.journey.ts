/*
 * Walks through every route of the gallery with a simulated keyboard, and lets typeEverywhere
 * touch the fields of each page.
 */
import {expect} from 'vitest';
import {journey} from './app';
import {ofGallery, typeEverywhere} from './typing';

/** Until a page has loaded what it shows, ms. */
const SETTLED = 200;

journey(
  'on no page the keyboard covers what one types into, nor what saves it',
  {size: 'small', expectedErrors: /ERR_NAME_NOT_RESOLVED/},
  async (app) => {
    const {page} = app;
    await page.goto(new URL('?gallery=routes&scenario=furnished&keyboard=280', page.url()).href);
    const routes = page.getByRole('button').filter({hasNotText: ofGallery});
    await routes.first().waitFor();
    const names = await routes.allInnerTexts();
    // The event goes straight to the button, even if something lies over it.
    const click = (name: string) => page.getByRole('button', {name, exact: true}).dispatchEvent('click');
    let count = 0;
    for (const name of names) {
      await click(name);
      const list = page.getByRole('button', {name, exact: true});
      // A page may have a button of the same name, so after a second it goes on regardless.
      await list.waitFor({state: 'hidden', timeout: 1000}).catch(() => undefined);
      await page.waitForTimeout(SETTLED);
      count += await typeEverywhere(app, name);
      await click('All routes');
    }
    // Guards against passing because hardly any fields were found.
    expect(count).toBeGreaterThan(30);
  },
);
