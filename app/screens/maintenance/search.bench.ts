// What takes longest where the phone looks for devices again and again: on the radio of the building, in its time. The marks to
// keep to stand behind the figures.

import {test} from 'vitest';
import {takeRadio} from '../../mesh/holdRadio';
import {openSite, timeUntil} from '../../runtime/claims/testSite';
import {createResetAndClaim, type ResetOutcome} from '../../runtime/resets/resetAndClaim';
import {pass} from '../../runtime/testPhone';
import {createUpdates, type ListedUpdate} from './firmware/updates';
import {createDeviceLog, type DeviceLogState} from './GattLog/deviceLog';

type Speed = [string, [number, number] | undefined];
const speeds: Speed[] = [
  ['quick connections', undefined],
  ['real connections', [1000, 2300]],
];

const seconds = (times: readonly number[]) => times.map((ms) => (ms / 1000).toFixed(1)).join(', ');

/** from the code to the lamp being a member; the user presses as soon as he can */
async function timesOfCodes(connectMs: Speed[1]) {
  const site = await openSite(10);
  site.building.setPhone({connectMs});
  const {context, macs} = site;
  const page = takeRadio({actions: context.actions, driver: site.driver(), newcomer: ''});
  const times: number[] = [];
  for (const mac of macs) {
    const dialog = createResetAndClaim({...context, mac, btMac: mac, serverAddress: () => ''});
    let outcome: ResetOutcome | undefined;
    const found = await timeUntil(() => dialog.link.state.peripherals.length, 60_000);
    dialog.run().then((result) => {
      outcome = result;
    });
    times.push(found + (await timeUntil(() => outcome)));
    if (outcome?.result !== 'done') console.log(mac, outcome);
    dialog.close();
    await pass(500);
  }
  page.giveBack();
  site.end();
  return times;
}

async function openUpdates(lamps: number, connectMs: Speed[1]) {
  const site = await openSite(lamps, true);
  site.building.setPhone({connectMs});
  let devices: readonly ListedUpdate[] = [];
  const page = createUpdates({
    getState: site.store.getState,
    actions: site.actions,
    changed(next) {
      devices = next;
    },
  });
  const found: number[] = [];
  for (const mac of site.macs) {
    void page.look(mac);
    found.push(await timeUntil(() => devices.some((each) => each.mac === mac && !each.isBusy), 60_000));
  }
  const versions = async () => {
    void page.readVersions();
    return timeUntil(() => devices.every(({images, status}) => images.length || status?.end));
  };
  return {site, page, found, versions, devices: () => devices};
}

async function timeOfVersions(connectMs: Speed[1]) {
  const {versions, page, site, devices, found} = await openUpdates(40, connectMs);
  const time = await versions();
  const read = devices().filter(({images}) => images.length).length;
  page.close();
  site.end();
  return {time, read, found};
}

async function timeOfUpdate(connectMs: Speed[1]) {
  const {versions, page, site, devices} = await openUpdates(7, connectMs);
  await versions();
  for (const {mac, images} of devices()) page.pick(mac, 'LIGHT_PROXY', images[0]?.latestVersion ?? '');
  await pass(5000);
  void page.start(true);
  await pass(100);
  const time = await timeUntil(() => devices().every(({status, isBusy}) => status?.end && !isBusy));
  const done = devices().filter(({status}) => status?.end === 'done').length;
  page.close();
  site.end();
  return {time, done};
}

async function timesOfLog(connectMs: Speed[1]) {
  const site = await openSite(6);
  site.building.setPhone({connectMs});
  const times: number[] = [];
  // The first is the lamp that the phone is linked to.
  const entry = site.mesh().b_virtual_screens.find(({a}) => a === site.device().connectMeshAddress)?.m ?? '';
  for (const mac of [entry, ...site.macs]) {
    let state: DeviceLogState | undefined;
    const log = createDeviceLog({
      mac,
      view: site.context.view,
      actions: site.actions,
      userPhone: '',
      keys: () => ({ossAccesskeyId: '', ossAccesskeySecret: ''}),
      changed(next) {
        state = next;
      },
    });
    times.push(await timeUntil(() => state?.connectedId, 60_000));
    void log.close();
    await pass(500);
  }
  site.end();
  return times;
}

async function print() {
  for (const [speed, connectMs] of speeds) {
    const tell = (what: string, times: readonly number[]) => console.log(`${speed}, ${what}: ${seconds(times)} s`);
    tell('ten lamps by their codes (4 each)', await timesOfCodes(connectMs));
    const {time, read, found} = await timeOfVersions(connectMs);
    tell('a lamp is found by its code', found);
    // Real phones need 66 s for 40 connections alone.
    tell(`versions of ${read} of 40 lamps (60, real 68)`, [time]);
    const update = await timeOfUpdate(connectMs);
    tell(`an update of ${update.done} of 7 lamps (40)`, [update.time]);
    tell('a log opens (2, real 3)', await timesOfLog(connectMs));
  }
}

test('the search', print, 600_000);
