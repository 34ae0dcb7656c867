import {expect} from 'vitest';
import type {Simulator} from '../simulator/install';
import {type App, journey} from './app';

const start = {edition: 'orvik', scenario: 'strings'};

/** Runs in the page. */
const isHeardBy = (address: number) =>
  Object.keys(globalThis.simulator?.building.device(address).membership?.heard ?? {}).length > 0;

journey('the phone joins a network of light strings by itself', start, ({page}) => page.waitForFunction(isHeardBy, 1));

/** Runs in the page. */
const areOn = (expected: string) =>
  String([1, 2, 3].filter((address) => globalThis.simulator?.building.device(address).isOn)) === expected;

journey('the first page switches the string or the group that is chosen', start, async ({page, press, see}) => {
  await see('Garden');
  await press('Single');
  await page.getByRole('button', {name: 'A4:C1:38:00:50:02', exact: true}).last().click();
  await press('Apply');
  await press('ON');
  await page.waitForFunction(areOn, '2');
  await press('Balcony');
  await press('ON');
  await page.waitForFunction(areOn, '1,2');
  // As it stands among the settings.
  await press('Scene 0');
  await page.waitForFunction(isShown, [RED, RED]);
});

/** The page that has a button for each effect, with all three strings in reach. */
async function openStrings({page}: App) {
  await page.goto(new URL('?gallery=strings&scenario=strings&edition=orvik', page.url()).href);
  await page.waitForFunction(() => globalThis.simulator);
  await page.evaluate(() => globalThis.simulator?.building.change(3, {isInReach: true}));
  // Without "Offline" behind its name.
  await page.getByRole('button', {name: 'String 3', exact: true}).waitFor();
}

/** Runs in the page: each string shows what is expected of it, a colour or "many". */
const isShown = (expected: string[]) =>
  expected.every((color, i) => {
    const colors = new Set(globalThis.simulator?.looks(i + 1));
    return color === 'many' ? colors.size > 1 : colors.size === 1 && colors.has(color);
  });

/** Green is dimmed, since it would drown the others. */
const [RED, GREEN] = ['255,0,0', '0,216,0'];

journey('an effect changes the strings that are meant, and no other', start, async (app) => {
  await openStrings(app);
  const {page, press} = app;
  const steps: [target: string, effect: string, ...expected: string[]][] = [
    ['All', 'Red', RED, RED, RED],
    ['String 2', 'Green', RED, GREEN, RED],
    ['Balcony', 'Many colours', 'many', 'many', RED],
    ['Trees', 'Green', GREEN, GREEN, GREEN],
  ];
  for (const [target, effect, ...expected] of steps) {
    await press(target);
    await press(effect);
    await page.waitForFunction(isShown, expected);
  }
});

journey('a picture is burnt though every fifth part gets lost', start, async (app) => {
  await openStrings(app);
  const {page, press, see, shoot} = app;
  await page.evaluate(() => globalThis.simulator?.building.order({kind: 'lost', of: 0x0211e6, chance: 0.2}));
  await press('String 2');
  await press('Burn');
  await see('100%');
  await see('Burned');
  await shoot('strings-burned');
  const [shown, kept] = await page.evaluate(async () => {
    const picture = await fetch(document.querySelector('img')?.src ?? '');
    return [
      [...new Uint8Array(await picture.arrayBuffer())],
      globalThis.simulator?.building.device(2).string?.files[0]?.content,
    ];
  });
  expect(shown?.length).toBeGreaterThan(1000);
  expect(kept).toEqual(shown);
});

/** Runs in the page until each string has the text, its last of so many files, and has shown it at several places. */
async function watchMove(files: number) {
  const {building, looks} = globalThis.simulator as Simulator;
  const seen = [1, 2, 3].map((address) => ({address, places: new Set<string>()}));
  while (seen.some(({places}) => places.size < 5)) {
    for (const {address, places} of seen) {
      const {string} = building.device(address);
      const name = string?.files[files - 1]?.name;
      if (name && String.fromCharCode(...string.effect).includes(name)) places.add(looks(address).join(' '));
    }
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}

journey('a text in each language moves over three strings that hang together', start, async (app) => {
  await openStrings(app);
  const {page, press, see, shoot} = app;
  await press('Trees');
  await press('Cascade');
  await see('Complete');
  // The last of them may hear of it a moment later.
  await page.waitForFunction(() => {
    const placeOf = (address: number) => globalThis.simulator?.building.device(address).string?.cascade?.cascadeSeq;
    return [1, 2, 3].map(placeOf).sort().join() === '1,2,3';
  });

  for (const [i, text] of ['Hello', 'Bonjour', 'Привет', 'สวัสดี', '你好'].entries()) {
    await press(text);
    await press('Burn');
    await page.getByRole('img', {name: `${text}.gif`}).waitFor();
    await page.evaluate(watchMove, i + 1);
    await shoot(`strings-${text}`);
  }
});
