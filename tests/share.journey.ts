/*
 * Passes a mesh from one simulated phone to a second by a QR code, then lets both dim the same
 * lamp by turns. The two share one cloud, where the shared mesh lies as an object whose name
 * becomes the link. Each page has a simulated building of its own, so what the lamps have heard is
 * copied across before the other phone takes its turn. The order of these turns and copies is what
 * makes two pages act as one building.
 */
import {type App, journey, openApp} from './app';
import {controlsOf, until} from './home';
import {openRoute} from './routes';

const LAMP = 'A4:C1:38:00:10:04';

const levelOf = ({page}: App) => page.evaluate((mac) => globalThis.simulator?.building.device(mac).levels[0], LAMP);

/** Chooses the lamp on the second home and dims it. */
async function dimThere(app: App, level: number) {
  const {page, press} = app;
  await openRoute(app, 'VorentaHome', 1);
  await press('Single');
  await page.getByRole('button', {name: new RegExp(LAMP)}).click();
  await press('Apply');
  // The hint has to be gone first, as it asks for a device before anything can be dimmed.
  await page.getByText('Select one device').waitFor({state: 'hidden'});
  await controlsOf(app, 'Channel 1').slide(level);
  await until(() => levelOf(app), level);
}

/** What the lamps have heard so far; both phones stand in one building. */
const heardIn = ({page}: App) =>
  page.evaluate(() => globalThis.simulator?.building.state.devices.map(({membership}) => membership?.heard ?? {}));
const hear = ({page}: App, heard: Awaited<ReturnType<typeof heardIn>>) =>
  page.evaluate((all) => {
    // Both buildings come from the same scenario, so devices are matched by their place. Entries
    // of the same key are overwritten and the rest stay; a device without a membership is passed
    // over.
    globalThis.simulator?.building.state.devices.forEach(({membership}, i) => {
      if (membership) Object.assign(membership.heard, all?.[i]);
    });
  }, heard);

/** The other phone reads no code of which a part lies outside the window. */
async function seeWholeLying({page, shoot}: App) {
  const before = page.viewportSize();
  // Turns the phone on its side, where only 412 px of height are left for the code. The former
  // size is put back at the end, as the journey goes on with this page.
  await page.setViewportSize({width: 915, height: 412});
  const isWhole = (code: Element) => {
    const {top, bottom} = code.getBoundingClientRect();
    return top >= 0 && bottom <= innerHeight;
  };
  await until(() => page.getByRole('img', {name: 'QR code'}).evaluate(isWhole), true);
  await shoot('share-lying');
  if (before) await page.setViewportSize(before);
}

journey(
  'a mesh goes from phone to phone by a code, and both work in it',
  {scenario: 'gatewayOffline'},
  async (first) => {
    await openRoute(first, 'QrCodeUser');
    await first.see('QR code expire in 3 days');
    await first.shoot('share');
    await seeWholeLying(first);
    const [entry] = Object.entries(first.cloud.state.objects).filter(([name]) => name.startsWith('share/'));
    // Takes the "share/" off the name and encodes the rest, so that a slash in it does not split
    // the path.
    const link = `https://share.oss.vorenta.example/${encodeURIComponent(entry[0].slice('share/'.length))}`;

    // Starts with nothing stored but with the cloud of the first phone, or the link would lead
    // nowhere.
    const second = await openApp({scenario: 'gatewayOffline', stored: {}, cloud: first.cloud});
    try {
      const show = (text?: string) => second.page.evaluate((shown) => globalThis.simulator?.camera.show(shown), text);
      await second.press('Serverless mode');
      await second.press('Confirm');
      await second.see('Device');
      await openRoute(second, 'VorentaHome');
      await second.shoot('home-empty');
      await second.press('More');
      await second.press('Scan', 'menuitem');
      // One letter too many names an object that the cloud does not have, so the error must show
      // before the right code is tried.
      await show(JSON.stringify({ipfsLink: `${link}x`}));
      await second.see('Network error, please check network config');
      await show(JSON.stringify({ipfsLink: link}));
      await second.see('Will replace all exist device info!');
      await second.shoot('share-taken');
      await second.press('Confirm');
      await second.page.getByRole('button', {name: 'Single', exact: true}).waitFor();
      await show();
      await dimThere(second, 35);
      await second.shoot('home-second');

      // Without this the lamps in the first page would know nothing of what the second phone has
      // sent them.
      await hear(first, await heardIn(second));
      await dimThere(first, 62);
      await hear(second, await heardIn(first));
      // Differs from the 35 this phone set before, so the check cannot be met by the old level.
      await dimThere(second, 20);
    } finally {
      // Runs after a failure too, so there is a last picture of the second phone and it does not
      // stay open.
      await second.shoot('share-second-phone');
      await second.close();
    }
  },
);
