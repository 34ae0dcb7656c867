/*
 * Tries long lists of lights, one held by the phone and one fetched from a server, and checks that
 * no text is cut off on a small Russian screen. The list is scrolled by setting its position
 * directly, which brings up rows far away at once. Searching and filtering are judged by which
 * switches appear and which vanish.
 */
import {expect} from 'vitest';
import {bigSite} from '../simulator/building/site';
import {type App, journey} from './app';
import {cutTexts} from './cutTexts';
import {controlsOf, openHome, until} from './home';

/**
 * Jumps to a part of the list, from 0 for the top to 1 for the end. At 1 the position lies past
 * the last possible one, and the browser stops at the end.
 */
const fling = ({page}: App, part: number) =>
  page.evaluate((to) => {
    const lists = [...document.querySelectorAll('div')].filter(
      (element) => element.scrollHeight > element.clientHeight + 1000 && getComputedStyle(element).overflowY === 'auto',
    );
    // In document order an inner element follows the one around it, so the last match is the
    // innermost or latest list.
    const list = lists.at(-1);
    if (list) list.scrollTop = to * list.scrollHeight;
  }, part);

const chooseGroup = async ({press, page}: App, group: string) => {
  await press('Filter');
  await press('Group name, All groups');
  await page.getByRole('radio', {name: group, exact: true}).click();
  await press('Confirm');
};

journey('a thousand lights are flung through, searched and filtered', {scenario: 'thousand'}, async (app) => {
  const {page, press, see, shoot} = app;
  await openHome(app, 'Single');
  // The highest address stands on top: 43:E7 is 999 above 40:00, which makes the thousand. Half
  // way down lie addresses that begin with 41.
  await see('A4:C1:38:00:43:E7');
  await fling(app, 1);
  await see('A4:C1:38:00:40:00');
  await fling(app, 0.5);
  await page
    .getByRole('switch', {name: /^A4:C1:38:00:41/})
    .first()
    .waitFor();
  await shoot('search-flung');

  await page.getByRole('textbox').pressSequentially('00:41:0', {delay: 20});
  // The search fits the 16 lights from 41:00 to 41:0F, so the others under 41 have to go.
  await page
    .getByRole('switch', {name: /00:41:[1-9A-F]/})
    .first()
    .waitFor({state: 'detached'});
  await see('A4:C1:38:00:41:0F');
  // The group narrows the search that is still typed in, and none of the 16 lights is in it.
  await chooseGroup(app, 'Floor 10');
  await see('Light: 0');
  await shoot('search-nothing');
  await press('Clear');
  await see('A4:C1:38:00:43:E7');
});

journey('the lights of the server come page by page', {scenario: 'bigSite'}, async (app) => {
  const {page, see} = app;
  await openHome(app, 'Single', bigSite().account);
  await see('Floor 1 1');
  // Three pages on.
  const later = page.getByText('Floor 2 8', {exact: true});
  // How many flings it takes depends on how fast the pages arrive, so this goes on until the light
  // shows.
  while (!(await later.isVisible())) {
    await fling(app, 1);
    await page.waitForTimeout(200);
  }
  await page.getByRole('textbox').fill('Floor 17 4');
  await controlsOf(app, 'Floor 17 41').toggle.waitFor();
  // The blank after the 1 keeps "Floor 17" from being counted.
  await until(() => page.getByRole('switch', {name: /^Floor 1 /}).count(), 0);
});

journey(
  'the pages of the home fit on a small phone in Russian',
  {scenario: 'furnished', size: 'small', locale: 'ru-RU', font: 'wide'},
  async (app) => {
    const {page, press, shoot} = app;
    const check = async (name: string) => {
      // The picture is taken first, so that there is one to look at when a text turns out to be
      // cut.
      await shoot(`home-ru-${name}`);
      expect(await cutTexts(page)).toEqual([]);
    };
    await press('Группы', 'tab');
    await page.getByRole('slider').first().waitFor();
    await check('groups');
    await press('Отдельно', 'tab');
    await controlsOf(app, 'A4:C1:38:00:10:05').isReady();
    await check('lights');
    await press('A4:C1:38:00:10:05');
    await page.getByRole('slider', {name: /^Канал 1/}).waitFor();
    await check('channels');
  },
);
