import type {Page} from 'playwright-core';
import {expect} from 'vitest';
import {localeCodes} from '../app/i18n';
import {journey, LONGEST_MS, type Start} from './app';
import {cutTexts} from './cutTexts';
import {outOfReach} from './outOfReach';
import {ofGallery} from './typing';

/** How people hold the phone and read it, a language each; the type only grows from look to look. */
const looks = [
  {width: 640, height: 360, type: 1},
  {width: 915, height: 412, type: 1.3},
  {width: 640, height: 360, type: 1.5},
  {width: 360, height: 640, type: 2},
  {width: 412, height: 915, type: 2},
];

/** Until a page has loaded what it shows, and until it has taken another look, ms. */
const LOADED = 200;
const TURNED = 80;
/** What a busy machine has still to draw, or to fade in, is not lost: so often it is looked at again. */
const LOOKS_AGAIN = 10;
const AGAIN = 300;

const buildings: (Pick<Start, 'scenario' | 'edition'> & {pages: RegExp})[] = [
  {scenario: 'furnished', pages: /^[A-G]/},
  {scenario: 'furnished', pages: /^[H-U]/},
  {scenario: 'furnished', pages: /^V/},
  {scenario: 'buses', edition: 'halvane', pages: /^(Crenvia|Halvane(Home|Scene)|MeshSetting|Textile)/},
  {
    scenario: 'strings',
    edition: 'orvik',
    pages: /^(Device|Groups?$|Halvane(Home|Scene)|Home|Mesh(N.*s$|Setting)|Nodes)/,
  },
];

async function look(page: Page, {width, height, type}: (typeof looks)[number]) {
  await page.setViewportSize({width, height});
  for (;;) {
    const scale = page.getByRole('button', {name: /^× /, includeHidden: true});
    if ((await scale.textContent()) === `× ${type}`) break;
    await scale.dispatchEvent('click');
  }
  await page.waitForTimeout(TURNED);
}

for (const {pages, ...building} of buildings)
  journey(
    `whoever turns the phone or reads large type reaches all of ${building.edition ?? 'vorenta'} ${pages}`,
    {...building, size: 'small', locale: localeCodes[0], expectedErrors: /ERR_NAME_NOT_RESOLVED/},
    async ({page}) => {
      await page.goto(new URL(`?gallery=routes&scenario=${building.scenario}`, page.url()).href);
      const routes = page.getByRole('button').filter({hasNotText: ofGallery});
      await routes.first().waitFor();
      const names = (await routes.allInnerTexts()).filter((name) => pages.test(name) && !name.endsWith('LoginPlease'));
      // They would lie on the pages.
      await page.addStyleTag({content: '[data-testid=gallery], [data-testid=gallery] * {visibility: hidden}'});
      const click = (name: string) =>
        page.getByRole('button', {name, exact: true, includeHidden: true}).dispatchEvent('click');
      const lost: string[] = [];
      for (const name of names) {
        await click(name);
        await page.waitForTimeout(LOADED);
        for (const [place, each] of looks.entries()) {
          await look(page, each);
          const search = async () => [...(await cutTexts(page)), ...(await outOfReach(page))];
          let found = await search();
          for (let again = 0; found.length && again < LOOKS_AGAIN; again++) {
            await page.waitForTimeout(AGAIN);
            found = await search();
          }
          const {width, height, type} = each;
          if (found.length) await page.screenshot({path: `.shots/look-${name}-${width}-${type}.png`});
          lost.push(...found.map((text) => `${name}, ${localeCodes[place]}, ${width} × ${height} × ${type}: ${text}`));
          await click(localeCodes[place]);
        }
        await click('All routes');
      }
      expect(lost).toEqual([]);
    },
  );

journey('on a phone that lies, lamps can be ticked wherever they are chosen', {scenario: 'furnished'}, async (app) => {
  const {page, press} = app;
  await page.setViewportSize({width: 640, height: 360});
  /** So many can be pressed without scrolling; ticks one, and takes the tick away again. */
  const tickOne = async (least: number) => {
    const boxes = page.getByRole('checkbox', {name: /A4:C1/});
    const countSeen = () =>
      boxes.evaluateAll(
        (all) =>
          all.filter((box) => {
            const {left, top, right, bottom} = box.getBoundingClientRect();
            return box.contains(document.elementFromPoint((left + right) / 2, (top + bottom) / 2));
          }).length,
      );
    // What has just opened takes no touches for a moment.
    await expect.poll(countSeen, {timeout: LONGEST_MS}).toBeGreaterThanOrEqual(least);
    await boxes.first().click();
    await boxes.and(page.locator('[aria-checked=true]')).click();
  };
  await press('Meeting room');
  await press('Add light');
  await tickOne(3);
  await press('Cancel');
  await press('Back');
  await press('Device', 'tab');
  await press('Select');
  await tickOne(4);
  await press('Select');
  await press('Claim device');
  await tickOne(2);
});
