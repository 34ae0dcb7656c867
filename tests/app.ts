import {type Browser, chromium, type Page} from 'playwright-core';
import {afterAll, inject, test} from 'vitest';
import {startCloud} from '../simulator/cloud/main';
import {barriers} from './barriers';
import {type Font, styleOf} from './fonts';
import {hearToasts, matches, onPage} from './hearing';
import {loggedErrors} from './logged';
import {untilStored, watchStorage} from './stored';

/** how many times slower the processor of the page is */
const SLOWNESS = Number(process.env.SLOW) || 1;
/** for anything to happen */
export const LONGEST_MS = 30_000 * Math.sqrt(SLOWNESS);
const sizes = {large: {width: 412, height: 915}, small: {width: 360, height: 640}};

export interface Start {
  /** state of the simulated building */
  scenario?: string;
  /** package id of the edition, "vorenta" when not given */
  edition?: string;
  /** "chip": the mesh stack of the lamps' chip maker, for what the standard lacks; else the app speaks to them itself */
  stack?: 'chip';
  size?: keyof typeof sizes;
  /** language of the phone, "en-GB" when not given */
  locale?: string;
  /** what its texts are set in, "narrow" when not given */
  font?: Font;
  /** entries by key that the app finds stored, as plain records; without them it starts fresh */
  stored?: Record<string, unknown>;
  /** errors in the console that belong to the journey */
  expectedErrors?: RegExp;
  /** gateways and phones of other pages are nodes of one network with this one, which the server holds */
  isAmongPeers?: boolean;
  /** that of another phone, to which this one comes */
  cloud?: Awaited<ReturnType<typeof startCloud>>;
}

export type App = Awaited<ReturnType<typeof openApp>>;

let browser: Promise<Browser> | undefined;
afterAll(async () => (await browser)?.close());

export async function openApp(start: Start = {}) {
  const {
    scenario,
    edition,
    stack,
    size = 'large',
    locale = 'en-GB',
    font = 'narrow',
    stored,
    expectedErrors,
    isAmongPeers,
    cloud: sharedCloud,
  } = start;
  browser ??= chromium.launch({executablePath: inject('chromium'), args: ['--disable-gpu', '--disable-quic']});
  const context = await (await browser).newContext({
    viewport: sizes[size],
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    locale,
    // a browser without windows refuses it otherwise
    permissions: ['clipboard-write'],
  });
  await context.addInitScript((style) => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(style);
    document.adoptedStyleSheets.push(sheet);
  }, styleOf(font));
  if (stored) await context.addInitScript((entries) => Object.assign(globalThis, {storedEntries: entries}), stored);
  const page = await context.newPage();
  page.setDefaultTimeout(LONGEST_MS);
  const tools = await context.newCDPSession(page);
  await tools.send('Emulation.setCPUThrottlingRate', {rate: SLOWNESS});
  const said = await hearToasts(page);
  await watchStorage(page);

  const errors: string[] = [];
  const note = (text: string) => {
    if (!expectedErrors?.test(text)) errors.push(text);
  };
  page.on('pageerror', (error) => note(String(error)));
  page.on('console', (message) => {
    if (message.type() === 'error') note(message.text());
  });
  const cloud = sharedCloud ?? (await startCloud(0));
  const search = new URLSearchParams({
    cloud: cloud.address,
    // Whoever types has that much less of the page.
    keyboard: '280',
    ...(scenario && {scenario}),
    ...(edition && {edition}),
    ...(isAmongPeers && {peers: 'shared'}),
    ...(stack && {stack}),
  });
  await page.goto(`${inject('address')}/?${search}`);

  return {
    page,
    /** The server behind every address that the app knows by itself. No other journey changes it. */
    cloud,
    /** Errors that the app has written to the console so far. */
    errors,
    note,
    async press(label: string | RegExp, role: Parameters<Page['getByRole']>[0] = 'button') {
      const named = {name: label, exact: true};
      // What was said before does not answer this.
      said.length = 0;
      const buttons = page.getByRole(role, named);
      // What a picker offers is chosen, what a menu offers is done; a finger sees no difference.
      const found = role === 'menuitem' ? buttons.or(page.getByRole('radio', named)) : buttons;
      // A dialog that fades away still has its buttons, out of reach.
      await found.nth(1).waitFor({state: 'detached'});
      await found.click();
    },
    /** Waits until the text can be seen. */
    async see(text: string | RegExp, mostMs = LONGEST_MS) {
      const found = page.getByText(onPage(text)).filter({visible: true}).first();
      for (const end = Date.now() + mostMs; Date.now() < end; await page.waitForTimeout(50)) {
        if (said.some(matches(text)) || (await found.isVisible())) return;
      }
      await found.waitFor({timeout: 1});
    },
    /** Ends the app and starts it again; what it has stored and the simulated building stay. */
    async restart() {
      // Nobody ends an app in the moment of a press, in which it still stores what that has changed.
      await untilStored(page);
      await page.reload();
    },
    /** Takes a picture into the folder .shots, and looks whether everybody can use what it shows. */
    async shoot(name: string) {
      await page.screenshot({path: `.shots/${name}.png`});
      errors.push(...(await barriers(page, false)).map((text) => `${name}: ${text}`));
    },
    async close() {
      await context.close();
      if (!sharedCloud) await cloud.close();
    },
  };
}

/** A test in which a user walks through the app. It fails on any error in the console too. */
export function journey(name: string, start: Start, walk: (app: App) => Promise<unknown>) {
  test.concurrent(name, async () => {
    const app = await openApp(start);
    try {
      await walk(app);
      for (const line of await loggedErrors(app.page)) app.note(line);
      if (app.errors.length) throw new Error(`The app reported errors:\n${app.errors.join('\n')}`);
    } catch (error) {
      const picture = `failed ${name}`;
      await app.page.screenshot({path: `.shots/${picture}.png`});
      if (error instanceof Error) error.message += `\n(see .shots/${picture}.png)`;
      throw error;
    } finally {
      await app.close();
    }
  });
}
