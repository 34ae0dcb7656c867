// What takes longest where the phone looks for devices again and again: on the radio of the building, in its time. The marks to
// keep to stand behind the figures.

import {test} from 'vitest';
import {takeRadio} from '../../mesh/holdRadio';
import {openSite, timeUntil} from '../../runtime/claims/testSite';
import {createResetAndClaim, type ResetOutcome} from '../../runtime/resets/resetAndClaim';
import {pass} from '../../runtime/testPhone';
import {createUpdates, type ListedUpdate} from './firmware/updates';
import {createDeviceLog, type DeviceLogState} from './GattLog/deviceLog';

const seconds = (times: readonly number[]) => times.map((ms) => (ms / 1000).toFixed(1)).join(', ');

/** from the code to the lamp being a member; the user presses as soon as he can */
async function timesOfCodes() {
  const site = await openSite(10);
  const {context, macs} = site;
  const page = takeRadio({actions: context.actions, driver: site.driver()});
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

async function openUpdates(lamps: number) {
  const site = await openSite(lamps, true);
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

async function timeOfVersions() {
  const {versions, page, site, devices, found} = await openUpdates(40);
  const time = await versions();
  const read = devices().filter(({images}) => images.length).length;
  page.close();
  site.end();
  return {time, read, found};
}

async function timeOfUpdate() {
  const {versions, page, site, devices} = await openUpdates(7);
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

async function timesOfLog() {
  const site = await openSite(6);
  const times: number[] = [];
  for (const mac of site.macs) {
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
  console.log(`ten lamps by their codes (4 each): ${seconds(await timesOfCodes())} s`);
  const {time, read, found} = await timeOfVersions();
  console.log(`a lamp is found by its code: ${seconds(found)} s`);
  console.log(`versions of ${read} of 40 lamps (60): ${seconds([time])} s`);
  const update = await timeOfUpdate();
  console.log(`an update of ${update.done} of 7 lamps (40): ${seconds([update.time])} s`);
  console.log(`a log opens (2): ${seconds(await timesOfLog())} s`);
}

test('the search', print, 600_000);
