/*
 * Opens pages of the app at several sizes and type scales and gathers what is cut off or out of
 * reach; such a journey passes when nothing was found. openGallery comes first and gives the names
 * of the routes and a way to open them, turn sets size and type, and look searches repeatedly
 * before it reports. One set of journeys goes through the routes, another presses on from there
 * into further pages and dialogs, in English and Russian. The others check lists that must stand
 * still, dialogs met on the way, and controls that must be in view without scrolling.
 */
import type {Locator, Page} from 'playwright-core';
import {expect} from 'vitest';
import {localeCodes} from '../app/i18n';
import {english} from '../app/i18n/texts/english';
import {russian} from '../app/i18n/texts/russian';
import {site} from '../simulator/building/site';
import {journey, type Start} from './app';
import {cutTexts} from './cutTexts';
import {until} from './home';
import {outOfReach} from './outOfReach';
import {untilStored} from './stored';
import {ofGallery, typeEverywhere} from './typing';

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
/**
 * ms between two searches; ten of them give a slow page about three seconds.
 */
const AGAIN = 300;

/**
 * The furnished building is split by first letter into three journeys. Without an edition, the
 * title says vorenta.
 */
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

/**
 * The button goes round the type scales, a press a step, so the type asked for must be one of
 * them: the loop ends on nothing else.
 */
async function turn(page: Page, {width, height, type}: (typeof looks)[number]) {
  await page.setViewportSize({width, height});
  for (;;) {
    const scale = page.getByRole('button', {name: /^× /, includeHidden: true});
    if ((await scale.textContent()) === `× ${type}`) break;
    await scale.dispatchEvent('click');
  }
  await page.waitForTimeout(TURNED);
}

/** Takes a look at what is open, and tells what is cut off or out of reach in it. */
async function look(page: Page, name: string, each: (typeof looks)[number]): Promise<string[]> {
  await turn(page, each);
  const search = async () => [...(await cutTexts(page)), ...(await outOfReach(page))];
  let found = await search();
  // What the last search finds is what counts: one empty search ends this, and a page with lasting
  // losses is searched eleven times.
  for (let again = 0; found.length && again < LOOKS_AGAIN; again++) {
    await page.waitForTimeout(AGAIN);
    found = await search();
  }
  const {width, height, type} = each;
  // Width and type tell the shots apart: 640 comes with type 1 and with 1.5.
  if (found.length) await page.screenshot({path: `.shots/look-${name}-${width}-${type}.png`});
  return found.map((text) => `${name}, ${width} × ${height} × ${type}: ${text}`);
}

/** Opens the list of all pages, in the same edition. */
async function openGallery(page: Page) {
  const url = new URL(page.url());
  url.searchParams.set('gallery', 'routes');
  await page.goto(url.href);
  const routes = page.getByRole('button').filter({hasNotText: ofGallery});
  await routes.first().waitFor();
  // They would lie on the pages.
  await page.addStyleTag({content: '[data-testid=gallery], [data-testid=gallery] * {visibility: hidden}'});
  // Exact, since one route name can be part of another, as Nodes is of VorentaNodes.
  const open = (name: string) =>
    page.getByRole('button', {name, exact: true, includeHidden: true}).dispatchEvent('click');
  // allInnerTexts does not wait, hence the wait for the first button above.
  return {names: await routes.allInnerTexts(), open};
}

for (const {pages, ...building} of buildings)
  journey(
    `whoever turns the phone or reads large type reaches all of ${building.edition ?? 'vorenta'} ${pages}`,
    {...building, size: 'small', locale: localeCodes[0], expectedErrors: /ERR_NAME_NOT_RESOLVED|403/},
    async ({page}) => {
      const {names, open} = await openGallery(page);
      const lost: string[] = [];
      for (const name of names.filter((each) => pages.test(each) && !each.endsWith('LoginPlease'))) {
        await open(name);
        await page.waitForTimeout(LOADED);
        // Look and language share an index: the second size goes with the second language.
        for (const [place, each] of looks.entries()) {
          lost.push(...(await look(page, `${name}, ${localeCodes[place]}`, each)));
          // The button bears the language in use and leads to the next, so it is pressed after the
          // look; the fifth press brings back the first language for the next page.
          await open(localeCodes[place]);
        }
        await open('All routes');
      }
      expect(lost).toEqual([]);
    },
  );

/** What one comes to only from other pages: a page of the list, and what is pressed from there on. */
const ways: (Pick<Start, 'scenario' | 'edition'> & {to: [route: string, ...presses: (string | RegExp)[]][]})[] = [
  {
    scenario: 'furnished',
    to: [
      ['Vorenta', 'Meeting room'],
      ['Vorenta', 'Single'],
      ['Vorenta', 'Add group'],
      ['Vorenta', 'Single', /^A4.*10:02$/],
      ['Vorenta', 'Single', /^A4.*10:02$/, 'Properties'],
      ['VorentaNodes', 'Select'],
      ['VorentaNodes', /^QM.*10:02$/],
      ['VorentaNodes', /^QM.*10:02$/, 'Edit, Name'],
    ],
  },
  {
    scenario: 'site',
    to: [
      ['VorentaNodes', /^GW_/, 'More', 'Gateway setting', /^Server domain/],
      ['VorentaNodes', /^GW_/, 'More', 'Gateway setting', /^Config WIFI/, /^Vorenta Office/],
    ],
  },
  {
    scenario: 'strings',
    edition: 'orvik',
    to: [
      ['MeshSetting', 'Group', 'Trees'],
      ['MeshSetting', 'Group', 'Trees', /^My device, /],
      ['MeshSetting', 'Scene', 'Add scene'],
      ['Groups', 'Trees'],
      ['VorentaNodes', /^A4.*50:02$/],
    ],
  },
  {
    scenario: 'lora',
    edition: 'dravel',
    to: [
      ['CrenviaGroups', 'Table'],
      ['CrenviaGateways', /^Lobby/, 'lora(0)'],
      ['TextileThreads'],
      ['TextileThreads', 'Greenhouse, Light nodes state', 'Add light node'],
    ],
  },
];

/** the language of these */
const pressed = 'en-US';
/** the one with the longest words: another language closes what lies over a page, so that it is opened in this one too */
const longest = 'ru-RU';

/**
 * Partial, because a key of the English texts may have no Russian one; russianFor then keeps the
 * English words.
 */
const inRussian: Partial<Record<string, string>> = russian;

/** The Russian words for a text; several keys may have it. */
const russianFor = (words: string) => {
  // Searched by text, not by key, as the labels are written in English here. Words that no key has
  // stay as they are, which lets names of rooms and devices through.
  const keys = (Object.keys(english) as (keyof typeof english)[]).filter((key) => english[key] === words);
  return keys.length
    ? `(${keys.map((key) => (inRussian[key] ?? words).replace(/[.*+?^${}()|[\]\\]/g, '\\$&')).join('|')})`
    : words;
};

/** What stands on a control in that language. */
const labelIn = (locale: string, label: string | RegExp) => {
  if (locale === pressed) return label;
  // A string must fit the whole label, so it becomes a pattern from start to end, with its
  // brackets escaped: lora(0) turns into ^lora\(0\)$.
  const source = typeof label === 'string' ? `^${label.replace(/[()]/g, '\\$&')}$` : label.source;
  // Translates runs of letters that begin with a capital and are at least two long. In Edit, Name
  // the comma parts two runs, each looked up alone; the A of ^A4 is too short and stays.
  return new RegExp(source.replace(/[A-Z][A-Za-z ]*[A-Za-z]/g, russianFor));
};

for (const {to, ...building} of ways)
  for (const language of [pressed, longest] as const)
    journey(
      `so does whoever goes further into ${building.edition ?? 'vorenta'} ${building.scenario} in ${language}, and types there`,
      {...building, size: 'small', locale: language},
      async (app) => {
        const {page} = app;
        if (building.scenario === 'site') {
          await page.getByRole('textbox', {name: labelIn(language, 'Email address')}).fill(site().account.email);
          await page.getByRole('textbox', {name: labelIn(language, 'Password')}).fill(site().account.password);
          await page.keyboard.press('Enter');
          await page.getByRole('switch').first().waitFor();
          // There for screen readers alone, also when the keyboard of the phone has opened the page.
          const name = await page.getByRole('heading', {name: labelIn(language, 'Dimming')}).boundingBox();
          expect(name?.width).toBeLessThan(2);
          // openGallery loads the app anew, so this has to come first.
          await untilStored(page);
        }
        const {open} = await openGallery(page);
        const lost: string[] = [];
        for (const [route, ...presses] of to) {
          await open(route);
          for (const label of presses) {
            const found = page
              .locator('[role=button], [role=tab], [role=menuitem]')
              .and(page.getByLabel(labelIn(language, label), {exact: true}));
            // A page below may hold the same label; the last visible one in the document is taken.
            await found.filter({visible: true}).last().click();
          }
          await page.waitForTimeout(LOADED);
          // A pattern such as /^QM.*10:02$/ becomes QM 10 02, since the name also goes into the
          // path of a screenshot, where slashes would make folders.
          const name = [route, ...presses.map((label) => `${label}`.replace(/\W+/g, ' '))].join(' ');
          const dialog = page.locator('[aria-modal=true]');
          // Another language closes what lies over a page.
          const isPage = !(await dialog.count());
          // Pages are looked at in all languages anyway.
          if (isPage && language === longest) {
            await open('All routes');
            continue;
          }
          for (const [place, each] of looks.entries()) {
            // Begins with the language in use and goes round. With five codes and the language at
            // index 3, the looks take 3, 4, 0, 1, 2.
            const locale = localeCodes[(localeCodes.indexOf(language) + place) % localeCodes.length];
            // In a dialog the language stays, so all five looks share it and the name tells none.
            lost.push(...(await look(page, isPage ? `${name}, ${locale}` : name, each)));
            if (isPage) await open(locale);
          }
          // The last look leaves type 2 behind; typing is done at the first size, with type 1.
          await turn(page, looks[0]);
          if (await dialog.locator('input').count()) await typeEverywhere(app, name);
          await open('All routes');
        }
        expect(lost).toEqual([]);
      },
    );

/**
 * The building, the type to read the list in, the route to open, and what to press from there.
 */
const listed: [Pick<Start, 'scenario' | 'edition'>, type: number, route: string, ...presses: string[]][] = [
  [{scenario: 'furnished'}, 1.5, 'Vorenta', 'Meeting room', 'Add light'],
  [{scenario: 'strings', edition: 'orvik'}, 2, 'MeshSetting'],
];

for (const [building, type, route, ...presses] of listed)
  journey(
    `in large type the list of ${route} stands still while the link goes from lamp to lamp`,
    {...building, size: 'small', locale: longest},
    async ({page, press}) => {
      const {open} = await openGallery(page);
      await open(route);
      // As a pattern with both ends fixed, a label such as Add light is translated whole and fits
      // nothing longer.
      for (const label of presses) await press(new RegExp(labelIn(longest, new RegExp(`^${label}$`))));
      await turn(page, {width: 360, height: 640, type});
      await page.getByRole('checkbox').first().waitFor();
      // The lamps take turns, and some of them may not be in the list.
      const seen = await page.evaluate(async (linkMs) => {
        // Holds one entry for each arrangement seen: the tops of the rows in whole pixels, joined.
        const found = new Set<string>();
        // Six links of 2.5 seconds, looked at in each frame, so a row that jumps for a moment is
        // noticed too.
        for (let links = 0; links < 6; links++) {
          globalThis.simulator?.dropLink();
          for (const end = performance.now() + linkMs; performance.now() < end; ) {
            const rows = [...document.querySelectorAll('[role=checkbox]')];
            found.add(rows.map((row) => Math.round(row.getBoundingClientRect().top)).join());
            await new Promise(requestAnimationFrame);
          }
        }
        return [...found];
      }, 2500);
      // A second entry would mean that a row had moved, come or gone.
      expect(seen).toHaveLength(1);
    },
  );

journey(
  'whoever reads large type chooses the firmware of a device',
  {scenario: 'furnished', size: 'small', locale: longest},
  async ({page, press}) => {
    const {open} = await openGallery(page);
    await open('DeviceScannedOta');
    await press(russian.ScanQRCode);
    await page.evaluate(() => globalThis.simulator?.showCode('A4:C1:38:00:10:02'));
    await page.getByRole('checkbox').waitFor();
    await press(russian.GetVersion);
    await page.getByRole('button', {name: russian.SelectVersion}).first().waitFor();
    const lost: string[] = [];
    for (const each of looks) lost.push(...(await look(page, 'versions', each)));
    expect(lost).toEqual([]);
  },
);

journey(
  'whoever reads large type can stop a claim',
  {scenario: 'furnished', size: 'small', locale: longest},
  async ({page, press}) => {
    const {open} = await openGallery(page);
    // Connecting is made slow, so that the claim is still under way while the looks are taken.
    await page.evaluate(() => globalThis.simulator?.building.setPhone({connectMs: [8000, 8000]}));
    await open('VorentaNodes');
    await press(russian.ClaimDevice);
    const boxes = page.getByRole('checkbox', {name: /A4:C1/});
    // Both lamps must be listed before all are selected.
    await until(() => boxes.count(), 2);
    await press(russian.SelectAll, 'checkbox');
    await press(russian.Confirm);
    const stop = page.getByRole('button', {name: russian.Cancel, exact: true});
    await stop.waitFor();
    const lost: string[] = [];
    // One look more than elsewhere: the lowest screen with the largest type.
    for (const each of [...looks, {width: 640, height: 360, type: 2}]) lost.push(...(await look(page, 'claim', each)));
    expect(lost).toEqual([]);
    // Were the claim over, the looks would have been at something else.
    expect(await stop.count()).toBe(1);
  },
);

journey(
  'a long question can be answered in large type',
  {scenario: 'furnished', size: 'small', expectedErrors: /ERR_NAME_NOT_RESOLVED/},
  async (app) => {
    const {page, press} = app;
    const {open} = await openGallery(page);
    await open('VorentaLogin');
    await press('Please enter server address');
    // A name under .example is reserved and resolves nowhere, hence the error expected above.
    await page.getByRole('textbox', {name: 'Please enter server address'}).fill('http://lights.harbour.example');
    await press('Save');
    await page.getByRole('textbox', {name: 'Email address'}).fill('me@home.fr');
    await page.getByRole('textbox', {name: 'Password'}).fill('lights');
    await press('Login');
    await page.getByRole('alertdialog').waitFor();
    const lost: string[] = [];
    for (const each of looks) lost.push(...(await look(page, 'question', each)));
    expect(lost).toEqual([]);
  },
);

/** So many can be pressed without scrolling. */
const seeAtOnce = (controls: Locator, least: number) => {
  const countSeen = () =>
    controls.evaluateAll(
      (all) =>
        all.filter((control) => {
          const {left, top, right, bottom} = control.getBoundingClientRect();
          // The topmost element at the middle of a control must lie in it. What is covered fails,
          // and so does what is out of view, where elementFromPoint gives null.
          return control.contains(document.elementFromPoint((left + right) / 2, (top + bottom) / 2));
        }).length,
    );
  // What has just opened takes no touches for a moment.
  return until(async () => (await countSeen()) >= least, true);
};

journey('on a phone that lies, lamps can be ticked wherever they are chosen', {scenario: 'furnished'}, async (app) => {
  const {page, press} = app;
  await page.setViewportSize({width: 640, height: 360});
  await seeAtOnce(page.getByRole('slider'), 2);
  /** So many can be pressed without scrolling; ticks one, and takes the tick away again. */
  const tickOne = async (least: number) => {
    const boxes = page.getByRole('checkbox', {name: /A4:C1/});
    await seeAtOnce(boxes, least);
    await boxes.first().click();
    // Finds the box by its tick, and the click fails if two are ticked, so this also proves that
    // just one was.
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
  // A second press ends the choosing that the first began.
  await press('Select');
  await press('Claim device');
  await tickOne(2);
});

journey(
  'on a phone that lies, whoever has nothing yet sees the next step',
  {scenario: 'fresh'},
  async ({page, press}) => {
    await page.setViewportSize({width: 640, height: 360});
    await press('Serverless mode');
    await press('Confirm');
    await press('Device', 'tab');
    // Before there is a mesh, one button is enough; once it is added, two must be in view.
    await seeAtOnce(page.getByRole('button', {name: 'Add mesh'}), 1);
    await press('Add mesh');
    await press('SAVE');
    // in the list, and beside it
    await seeAtOnce(page.getByRole('button', {name: 'Claim device'}), 2);
  },
);
