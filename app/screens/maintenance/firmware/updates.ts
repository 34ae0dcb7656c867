// What the pages do that replace the firmware of devices: they take the radio, find the devices by their MACs, and work
// on one after the other.

import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {getNetKeyInMeshs, getNodeInMeshs} from '../../../common/meshQueries';
import {heldElsewhere, noteHeld} from '../../../mesh/deviceLink/heldDevice';
import {takeRadioFor} from '../../../mesh/deviceLink/meshEntry';
import {linkUses} from '../../../mesh/deviceLink/uses';
import {whileAllAreCalled} from '../../../mesh/deviceLink/wake';
import {createDeviceUpdate, type DeviceUpdate} from '../../../mesh/firmware/deviceUpdate';
import type {DeviceUpdateState} from '../../../mesh/firmware/updateContext';
import {holdRadio} from '../../../mesh/holdRadio';
import {createTurns} from '../../../mesh/stack/turns';
import {checkPermission} from '../../../runtime/claims/refusals';
import {usersMeshes} from '../../../store/device/meshes';
import type {UnfinishedUpdate} from '../../../store/localPersistence';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';
import {createImages} from './images';

const ROUTE = 'DeviceScannedOta';
const SERVER_MS = 9000;

export interface ListedUpdate extends DeviceUpdateState {
  /** ticked for the next run */
  isSelected: boolean;
  /** It was in the run that has just ended, and its status tells how that went. */
  isInRun: boolean;
}

interface UpdatesOptions {
  getState(): RootState;
  actions: Actions;
  /** the one device that the page is about; absent: those whose codes the user scans */
  mac?: string;
  changed(devices: readonly ListedUpdate[]): void;
}

export type Updates = ReturnType<typeof createUpdates>;

const pickedOf = ({images}: DeviceUpdateState) =>
  Object.fromEntries(images.flatMap(({ImageType, ver2Ota}) => (ver2Ota ? [[ImageType, ver2Ota]] : [])));

interface Entry {
  update: DeviceUpdate;
  isSelected: boolean;
  isInRun: boolean;
}

export function createUpdates({getState, actions, mac: onlyMac, changed}: UpdatesOptions) {
  const entries: Entry[] = [];
  let isBusy = false;
  let isClosed = false;
  /** in the dialog of one device: the user picks versions by hand */
  let canDowngrade = false;
  let mayDeltaLast = false;
  let judging: Promise<void> | undefined;
  let unfinished: readonly UnfinishedUpdate[] = [];
  /** The server is asked about all devices of a run at once: a silent one is waited for once. */
  const permissions = new Map<string, Promise<void>>();
  /** what may begin when the phone is connected to the present device */
  let meanwhile: (() => void) | undefined;
  const connectingInTurn = createTurns();
  const images = createImages(getState);

  const view = () => viewOf(getState());
  const meshs = () => usersMeshes(view().device);
  function tell(): void {
    const devices = entries.map(({update, isSelected, isInRun}) => ({...update.state(), isSelected, isInRun}));
    if (!onlyMac) noteHeld(ROUTE, devices.find(({device}) => device?.connected)?.device);
    if (!isClosed) changed(devices);
  }

  async function netKeyOf(macAddress: string): Promise<string | undefined> {
    const key = getNetKeyInMeshs({meshs: meshs(), macAddress});
    if (key !== undefined) return key;
    // Of a network that was not opened yet the phone has the key, but does not know the devices.
    const request = {sn: macAddress.replaceAll(':', ''), msTimeout: SERVER_MS};
    const {network} = await VorentaController.fetchInfoOfDevice(request).catch(() => ({network: undefined}));
    return network && meshs().find(({cloudId}) => cloudId === network.id)?.c_client_config.user_mesh_pwd;
  }

  function add(mac: string, wanted?: Record<string, string>) {
    const update = createDeviceUpdate({
      mac,
      use: onlyMac ? linkUses.firmware : linkUses.scannedFirmware,
      isByHand: () => !onlyMac || canDowngrade,
      isPlain: !onlyMac,
      wanted,
      held: onlyMac ? undefined : heldElsewhere(ROUTE, mac),
      store: images.store,
      netKey: () => netKeyOf(mac),
      checkPermission: () => permissions.get(mac) ?? checkPermission(mac),
      changed: tell,
      inTurn: connectingInTurn,
      reached() {
        const begin = meanwhile;
        meanwhile = undefined;
        begin?.();
      },
    });
    const entry = {update, isSelected: true, isInRun: false};
    entries.push(entry);
    tell();
    return entry;
  }

  /** One work at a time; other devices are let go first. */
  async function alone(work: () => Promise<unknown>): Promise<void> {
    if (isBusy) return say('Busying');
    isBusy = true;
    for (const entry of entries) entry.isInRun = false;
    await work().finally(() => {
      isBusy = false;
    });
  }

  async function forSelected(work: (selected: readonly Entry[]) => Promise<unknown>) {
    const selected = entries.filter(({isSelected}) => isSelected);
    if (!selected.length) return say('selectADevice');
    await alone(() => work(selected));
  }

  /** To connect takes longest, so the phone connects to the next device while it speaks to the one before. */
  async function inTurn(selected: readonly Entry[], work: (entry: Entry) => Promise<unknown>) {
    for (const [place, entry] of selected.entries()) {
      if (isClosed) return;
      for (const {update} of entries) if (update !== entry.update && !update.state().isBusy) await update.release();
      meanwhile = selected[place + 1]?.update.prepare;
      await work(entry);
    }
  }

  const listImages = (asked: readonly Entry[]) => Promise.all(asked.map(({update}) => update.listImages()));

  /** The devices need not wait for the store, which may be slow. */
  const readVersions = () =>
    forSelected(async (selected) => {
      const read: Entry[] = [];
      await inTurn(selected, async (entry) => {
        if (await entry.update.readVersions(selected.length === 1)) read.push(entry);
      });
      await listImages(read);
    });

  /** Those that can be updated. The user learns why the others cannot. */
  function ready(selected: readonly Entry[]): readonly Entry[] {
    const why = selected.map(({update}) => update.obstacle()).find((obstacle) => obstacle);
    if (!why) return selected;
    const alike = selected.filter(({update}) => update.obstacle() === why);
    say(why, {about: alike.map(({update}) => update.state().device?.name ?? update.mac).join(', ')});
    return selected.filter(({update}) => {
      const obstacle = update.obstacle();
      // The dialog of one device has no place for it, and why a device was not read says more.
      const isTold = obstacle === 'NotGetVersionFromDeviceYet' && update.state().status?.end === 'failed';
      if (obstacle && !onlyMac && !isTold) update.refuse(obstacle);
      return !obstacle;
    });
  }

  async function updateOne(entry: Entry, ...how: Parameters<DeviceUpdate['update']>): Promise<void> {
    const {update} = entry;
    const isDone = await update.update(...how);
    if (isDone) noteUnfinished(unfinished.filter(({mac}) => mac !== update.mac));
    if (!onlyMac) entry.isSelected = !isDone;
    tell();
    const node = isDone && getNodeInMeshs({meshs: meshs(), macAddress: update.mac});
    if (node) actions.getNodeStaticInfo({node});
  }

  /** All get their images first, and start again meanwhile. Then they tell their new versions in turn. */
  async function updateMany(chosen: readonly Entry[], mayDelta: boolean): Promise<void> {
    const restarting: {goOn(): void; end: Promise<void>}[] = [];
    const send = (entry: Entry) =>
      new Promise<void>((sent) => {
        let goOn = () => {};
        const turn = new Promise<void>((resolve) => {
          goOn = resolve;
        });
        restarting.push({goOn, end: updateOne(entry, mayDelta, {sent, turn}).finally(sent)});
      });
    await inTurn(chosen, send);
    await whileAllAreCalled(async () => {
      for (const [place, {goOn, end}] of restarting.entries()) {
        if (isClosed) return;
        meanwhile = restarting[place + 1]?.goOn;
        goOn();
        await end;
      }
    });
  }

  /** Should the app end or the page close during a run, the page begins with those that may not have been updated. */
  function noteUnfinished(next: readonly UnfinishedUpdate[]): void {
    if (onlyMac) return;
    unfinished = next;
    actions.saveUnfinishedUpdates([...next]);
  }

  /** Some have their new firmware, though the app did not hear of that. They are asked before anything is said. */
  async function judge(left: readonly Entry[]): Promise<void> {
    await radio.ready;
    await alone(async () => {
      await inTurn(left, ({update}) => update.readVersions(false));
      for (const entry of left) entry.isSelected = !entry.update.isDone();
      await listImages(left.filter(({isSelected}) => isSelected));
    });
    if (isClosed) return;
    for (const entry of left) {
      if (entry.isSelected) entry.update.refuse('UpdateBrokenOff');
      entry.isInRun = true;
    }
    tell();
    noteUnfinished([]);
  }

  /** `mayDelta`: images may go out that hold only what changed. What was updated is no longer ticked. */
  async function start(mayDelta: boolean): Promise<void> {
    if (!view().isCloudLogin) return say('Please log in first');
    mayDeltaLast = mayDelta;
    await forSelected(async (selected) => {
      let chosen: readonly Entry[] = [];
      await holdRadio({actions, keepAwakeTag: 'otaDevices'}, async () => {
        chosen = ready(selected);
        for (const {update} of chosen) {
          update.wait();
          const permission = checkPermission(update.mac);
          permission.catch(() => undefined);
          permissions.set(update.mac, permission);
        }
        noteUnfinished(chosen.map(({update}) => ({mac: update.mac, versions: pickedOf(update.state())})));
        if (chosen.length > 1) await updateMany(chosen, mayDelta);
        else await inTurn(chosen, (entry) => updateOne(entry, mayDelta));
      });
      if (isClosed) return;
      noteUnfinished([]);
      // Where the user has yet to choose a version, no update was begun that could have failed.
      for (const entry of selected) entry.isInRun = chosen.includes(entry) || !entry.update.state().images.length;
      tell();
    });
  }

  const radio = takeRadioFor(onlyMac, {view, actions});

  return {
    /** To be called when Bluetooth is on: begins with those that a run before has left. */
    takeUnfinished(): void {
      const {unfinishedUpdates: left} = getState().localPersistence;
      if (onlyMac || judging || !left.length) return;
      const found = left.map(({mac, versions}) => add(mac, versions));
      for (const {update} of found) update.wait();
      judging = judge(found);
    },
    /** Looks for a device; the one of the page is asked for its versions at once. */
    async look(mac: string): Promise<void> {
      await Promise.all([radio.ready, judging]);
      if (isClosed) return;
      if (isBusy) return say('Busying');
      const entry = entries.find(({update}) => update.mac === mac) ?? add(mac);
      entry.isSelected = true;
      if (onlyMac) return readVersions();
      await alone(async () => {
        entry.isSelected = await entry.update.find();
      });
      tell();
    },
    toggleSelected(mac: string): void {
      for (const entry of entries) if (entry.update.mac === mac) entry.isSelected = !entry.isSelected;
      tell();
    },
    pick(mac: string, ImageType: string, version: string): void {
      entries.find(({update}) => update.mac === mac)?.update.pick(ImageType, version);
    },
    allowDowngrade(): void {
      canDowngrade = true;
    },
    readVersions,
    /** Asks the store once more, for those for which it had no answer. */
    listAgain: () =>
      alone(() => listImages(entries.filter(({update}) => update.state().images.some(({hasNoAnswer}) => hasNoAnswer)))),
    start,
    /** The latest run once more, for those that it has not updated. */
    async tryAgain(): Promise<void> {
      if (isBusy) return say('Busying');
      for (const entry of entries) entry.isSelected = entry.isInRun && entry.update.state().status?.end === 'failed';
      const chosen = entries.filter(({isSelected}) => isSelected);
      if (chosen.some(({update}) => !update.state().images.length)) await readVersions();
      for (const entry of chosen) entry.isSelected = !entry.update.isDone();
      if (chosen.some(({isSelected}) => isSelected)) await start(mayDeltaLast);
      for (const entry of chosen) entry.isInRun = true;
      tell();
    },
    close(): void {
      isClosed = true;
      images.close();
      for (const {update} of entries) update.close();
      noteHeld(ROUTE);
      radio.giveBack();
    },
  };
}
