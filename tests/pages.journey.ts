/*
 * Plays journeys about the behaviour of pages as such: going back, pressing rows, pulling lists,
 * toasts, pickers and double taps. Several of them work with measured places in the window instead
 * of named elements, because the question is what lies at a point or beside something. Most begin
 * by opening the home with the account of the site, whose simulated cloud can be changed or told
 * to refuse.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {onPage} from './hearing';
import {controlsOf, openHome, until} from './home';

const {account} = site();

/**
 * Playwright gives null for an element that is not visible. Throwing here spares the callers a
 * check and stops the journey at the element that is missing.
 */
const boxOf = async (found: ReturnType<App['page']['getByRole']>) => {
  const box = await found.boundingBox();
  if (!box) throw new Error('It cannot be seen.');
  return box;
};

// Each step back must undo exactly one thing: the dialog, the page of the dimmer, the Device tab.
// On the first page it leaves nothing, but warns and stays on Dimming.
journey('the back button of the browser does what that of a phone does', {scenario: 'furnished'}, async (app) => {
  const {page, press, see} = app;
  const tab = (name: string) => page.getByRole('tab', {name, exact: true, selected: true}).waitFor();
  await press('Device', 'tab');
  await press('QM_T7_D1LX, A4:C1:38:00:10:02');
  await press('More');
  await press('Reboot', 'menuitem');
  const dialog = page.getByRole('dialog');
  await dialog.waitFor();
  await page.goBack();
  await dialog.waitFor({state: 'hidden'});
  await see('Dimmer info');
  await page.goBack();
  await see('Current mesh');
  await page.goBack();
  await tab('Dimming');
  await page.goBack();
  await see('One more exit program');
  await tab('Dimming');
});

journey('a row is one button, from its picture to its arrow', {size: 'small'}, async ({page, press, see}) => {
  await press('Serverless mode');
  await press('Confirm');
  await press('Set', 'tab');
  const row = page.getByRole('button', {name: 'Inquiry device'});
  const {width} = await boxOf(row);
  // Presses 20 pixels from the right end, where the arrow is. A click without a position would hit
  // the middle and prove nothing about the edge.
  await row.click({position: {x: width - 20, y: 20}});
  await see(/Let your phone tap the device to inquiry$/);
});

journey('lights are read again by pulling the list down', {scenario: 'site', size: 'small'}, async (app) => {
  const {page, cloud, see, shoot} = app;
  await openHome(app, 'Single', account);
  await controlsOf(app, 'Entrance 1').isReady();
  const [light] = cloud.state.nodes.filter(({name}) => name === 'Entrance 1');
  // Changes the object inside the cloud's state, so the server has a new name while the page still
  // shows the old one. Only reading again can bring it to the page.
  light.name = 'Front door';
  const {x, y} = await boxOf(page.getByText('Entrance 1', {exact: true}));
  await page.mouse.move(x, y);
  await page.mouse.down();
  // The pointer moves in steps, as a finger does, and stays down for the picture. Letting go ends
  // the pull.
  for (const way of [10, 40, 80]) await page.mouse.move(x, y + way);
  await shoot('pages-pulled');
  await page.mouse.up();
  await see('Front door');
});

journey(
  'a toast leaves the titles of the home to be seen and pressed',
  {scenario: 'site', expectedErrors: /status of 500/},
  async (app) => {
    const {page, cloud, press, shoot} = app;
    await openHome(app, 'Area', account);
    const card = controlsOf(app, 'Ground floor');
    await card.isReady();
    cloud.order({endpoint: 'areaCtrlPOST', answer: 'refuse', error: 'The area is being serviced.', times: 1});
    await card.tap();
    const toast = await boxOf(page.getByRole('alert').filter({hasText: 'being serviced'}));
    const title = await boxOf(page.getByRole('tab', {name: 'Single'}));
    await shoot('pages-toast');
    // The toast has to begin below the lower edge of the titles: with a title at 10 and 40 high,
    // it must lie lower than 50. The press on Single afterwards shows that nothing covers the tab.
    expect(toast.y).toBeGreaterThan(title.y + title.height);
    await press('Single', 'tab');
    await controlsOf(app, 'Entrance 1').isReady();
  },
);

journey('devices are ticked by a press on their row', {scenario: 'furnished', size: 'small'}, async (app) => {
  const {page, press, see, shoot} = app;
  await press('Device', 'tab');
  await press('Switch mesh, Office');
  await shoot('pages-networks');
  const [field, list] = [
    await boxOf(page.getByLabel('Switch mesh, Office')),
    await boxOf(page.getByRole('radiogroup')),
  ];
  // The list has to open right beneath its field, with less than 10 pixels of gap or overlap: a
  // field at 100 that is 48 high wants the list between 138 and 158.
  expect(Math.abs(list.y - field.y - field.height)).toBeLessThan(10);
  // In a browser a window hears the key when it has faded in, and the page below until then.
  await page.getByRole('dialog').waitFor();
  await page.keyboard.press('Escape');
  await press('Select');
  const row = page.getByRole('checkbox', {name: /A4:C1:38:00:10:02/});
  // The press goes to the address written in the row, not to the checkbox, and must tick it all
  // the same. Current mesh still being there shows that no device page has opened.
  await page.getByText(onPage('A4:C1:38:00:10:02')).click();
  await until(() => row.isChecked(), true);
  await shoot('pages-select');
  await see('Current mesh');
});

journey('a gateway that is online tells its addresses, and leads to its settings', {scenario: 'site'}, async (app) => {
  const {page, press, see, shoot} = app;
  await openHome(app, 'Single', account);
  await controlsOf(app, 'Entrance 1').isReady();
  await press('Device', 'tab');
  await page.getByRole('button', {name: /^Gateway, /}).click();
  await see('192.168.7.31');
  await shoot('pages-gateway');
  await press('More');
  await press('Gateway setting', 'menuitem');
  await see('Config ETH');
  await press('Back');
  await see('192.168.7.31');
});

// The place of the pencil is measured on a first visit. On the second, that very point is examined
// at the moment the pencil enters the document, when a second tap could land on it.
journey(
  'the second half of a double tap presses nothing on the page that has opened',
  {scenario: 'site'},
  async (app) => {
    const {page, press} = app;
    await openHome(app, 'Single', account);
    await press('Device', 'tab');
    const row = page.getByRole('button', {name: /^Gateway, /});
    await row.click();
    const pencil = page.getByRole('button', {name: 'Edit, Name'});
    const {x, y, width, height} = await boxOf(pencil);
    await press('Back');
    // Not awaited yet: the observer has to be waiting before the click opens the page, or it would
    // miss the moment. The promise is awaited after the click.
    const hit = page.evaluate(
      (at) =>
        new Promise((resolve) => {
          new MutationObserver((_, observer) => {
            const button = document.querySelector('[aria-label="Edit, Name"]');
            if (!button) return;
            observer.disconnect();
            resolve(button.contains(document.elementFromPoint(at.x, at.y)));
          }).observe(document, {childList: true, subtree: true});
        }),
      {x: x + width / 2, y: y + height / 2},
    );
    await row.click();
    expect(await hit).toBe(false);
    // The protection must pass. A later press on the pencil has to open its dialog as usual.
    await pencil.click();
    await page.getByRole('dialog').waitFor();
  },
);
