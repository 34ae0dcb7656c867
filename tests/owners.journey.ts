import {expect} from 'vitest';
import {bigSite, site} from '../simulator/building/site';
import {type App, journey} from './app';
import {controlsOf, until} from './home';

const [installer, tower] = [site().account, bigSite().account];

async function logIn({page, press}: App, {email, password}: typeof installer) {
  await press('Set', 'tab');
  await press('Login again');
  await page.getByRole('textbox', {name: 'Email address'}).fill(email);
  await page.getByRole('textbox', {name: 'Password'}).fill(password);
  await press('Login');
  await press('Group', 'tab');
}

async function leaveAccount({press}: App) {
  await press('Set', 'tab');
  await press('Login again');
  await press('Serverless mode');
  await press('Confirm');
  await press('Group', 'tab');
}

/** Cards on the page of groups, in their order. */
const cards = ({page}: App) =>
  page.getByRole('switch').evaluateAll((all) => all.map((each) => each.getAttribute('aria-label')));

const membersIn = ({cloud}: App, group: string) => cloud.state.groups.find(({name}) => name === group)?.lightIds.length;

journey('groups stay with their account and their network', {scenario: 'furnished'}, async (app) => {
  const {shoot} = app;
  await logIn(app, installer);
  await controlsOf(app, 'Staircase').toggle.waitFor();
  await until(() => membersIn(app, 'Meeting room 2'), 2);
  expect(membersIn(app, 'Meeting room')).toBe(5);
  await shoot('owners-installer');

  await leaveAccount(app);
  await shoot('owners-private');
  await until(() => cards(app), ['Meeting room 2', 'Corridor']);

  await logIn(app, tower);
  await controlsOf(app, 'Floor 1').toggle.waitFor();
  await shoot('owners-tower');
  await leaveAccount(app);
  await until(() => cards(app), ['Meeting room 2', 'Corridor']);
});

/** Opens a network of the account, one whose gateway has gone. */
async function openWithoutGateway(app: App, name: string) {
  const {page, press, cloud} = app;
  const network = cloud.state.networks.find((each) => each.name === name);
  cloud.state.nodes = cloud.state.nodes.filter(({type, networkId}) => type !== 'gateway' || networkId !== network?.id);
  await page.getByRole('textbox', {name: 'Email address'}).fill(installer.email);
  await page.getByRole('textbox', {name: 'Password'}).fill(installer.password);
  await press('Login');
  await press('Device', 'tab');
  await page.getByRole('button', {name: /^Switch mesh, /}).click();
  await press(name, 'menuitem');
  await page.getByRole('button', {name: `Switch mesh, ${name}`, exact: true}).waitFor();
  await page.getByText('Workshop 1', {exact: true}).first().waitFor();
  await press('Dimming', 'tab');
  await press('Group', 'tab');
}

journey('a group with lamps in other networks is not taken for empty', {scenario: 'site'}, async (app) => {
  const {press, see, shoot} = app;
  await openWithoutGateway(app, 'Annex');
  await controlsOf(app, 'Office').toggle.waitFor();
  await shoot('owners-elsewhere');
  await press('Office');
  await shoot('owners-elsewhere-group');
  await press('Delete group');
  await see('Please remove devices from group first, in mesh: First floor');
  await shoot('owners-not-deleted');
  expect(membersIn(app, 'Office')).toBe(10);
});
