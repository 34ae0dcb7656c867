// Reads the firmware of one device over a direct link, and replaces it. A device is up to date when it says so itself,
// after it has started again.

import {t} from '../../configs/t';
import type {TextKey} from '../../i18n';
import {LOG} from '../../utils/log';
import {Reason} from '../../utils/reason';
import {isVersionCorrect} from '../../utils/validators';
import {DeviceLink} from '../deviceLink/link';
import {LinkClosed} from '../deviceLink/linkState';
import {type ChosenImage, chooseImages, obstacleOf} from './images';
import {createReach} from './reach';
import {createSending} from './sendAll';
import type {DeviceUpdateOptions, DeviceUpdateState, UpdateContext} from './updateContext';
import {createVersions} from './versions';

const log = LOG.extend('OTA');

const RESTART_MS = 7000;

/** Of several devices, each leaves the phone to the next one where it does not need it. */
interface Round {
  /** It has its images. */
  sent(): void;
  /** It may be asked for its new version. */
  turn: Promise<void>;
}

export type DeviceUpdate = ReturnType<typeof createDeviceUpdate>;

export function createDeviceUpdate(options: DeviceUpdateOptions) {
  const {mac, isByHand} = options;
  let state: DeviceUpdateState = {mac, device: options.held, isMissing: false, isBusy: false, images: []};

  function change(changes: Partial<DeviceUpdateState>): void {
    state = {...state, ...changes};
    if (!link.isClosed) options.changed(state);
  }
  const tell: UpdateContext['tell'] = (text, more) => change({status: {text, ...more}});

  const link = new DeviceLink({
    use: options.use,
    mac,
    inTurn: options.inTurn,
    changed({peripherals}) {
      const device = peripherals[0];
      // It stays in its place while it is looked for again.
      if (device) change({device});
      else if (state.device?.connected) change({device: {...state.device, connected: false}});
    },
    heard(message) {
      sending.hear(message);
      if (message.MsgType !== 'VersionAck' || state.isBusy) return;
      versions.take(message);
      void listImages();
    },
  });
  const context: UpdateContext = {options, link, state: () => state, change, tell};
  const {find, reach, prepare} = createReach(context);
  const versions = createVersions(context, reach);
  const sending = createSending(context, {reach, isEnciphered: versions.isEnciphered});

  /** It has got images since it was last heard: it may run them by now. */
  let isUnsure = false;

  async function updateAll(mayDelta: boolean, round?: Round): Promise<void> {
    if (isUnsure) await versions.read();
    isUnsure = false;
    const chosen = chooseImages(state.images, isByHand());
    await link.whileOpen(options.checkPermission());
    const {sent, failure} = await sending.sendAll(chosen, mayDelta, round?.sent);
    if (sent) {
      isUnsure = true;
      tell(t('OtaEndDeviceIsRebootingPleaseWaitASecondToGetVersionAgain'));
      await Promise.all([link.pause(RESTART_MS), link.whileOpen(round?.turn ?? Promise.resolve())]);
      await find();
      // What counts is its new version, so it is asked once more.
      await versions.read().catch(versions.read);
      isUnsure = false;
      if (state.images.some(({versions: known}) => !known)) await versions.list();
    }
    const isNew = ({image, target}: ChosenImage) =>
      !isVersionCorrect(target) ||
      state.images.some(({ImageType, Version}) => ImageType === image.ImageType && Version === target);
    if (failure) throw new Reason(failure);
    if (!chosen.every(isNew)) throw new Error('The device shows another version.');
  }

  interface Work {
    steps(): Promise<unknown>;
    /** said when it has gone well */
    done?: TextKey;
    /** said when it has not, and the device has not told why */
    failed: TextKey;
    /** The connection stays for what comes next. */
    isKept?: boolean;
  }

  /** Gives whether the work was done; what went wrong stands in the status then. */
  async function work({steps, done, failed, isKept}: Work): Promise<boolean> {
    if (state.isBusy) return false;
    change({isBusy: true, status: undefined});
    try {
      await steps();
      change({status: done && {text: t(done), end: 'done'}});
      return true;
    } catch (failure) {
      if (failure instanceof LinkClosed) return false;
      log.warn(`${mac}:`, failure);
      tell(failure instanceof Reason ? failure.message : t(failed), {end: 'failed'});
      return false;
    } finally {
      if (!isKept) await link.letGo();
      change({isBusy: false});
    }
  }

  const listImages = () => work({steps: versions.list, failed: 'Fail', isKept: true});

  return {
    mac,
    state: () => state,
    /** Gives whether the device is there. */
    find: () => work({steps: find, failed: 'Fail'}),
    /** `isKept`: an update is likely to follow */
    readVersions: (isKept: boolean) => work({steps: versions.read, failed: 'TimeoutPleaseTryAgain', isKept}),
    /** Asks the store what there is for it. */
    listImages,
    pick(ImageType: string, ver2Ota: string): void {
      // That a version was missing does not hold any more.
      const wasRefused = obstacleOf(state.images, isByHand()) === 'PleaseSelectAVersionFirst';
      const images = state.images.map((image) => (image.ImageType === ImageType ? {...image, ver2Ota} : image));
      change({images, ...(wasRefused && {status: undefined})});
    },
    /** `mayDelta`: images may go out that hold only what changed */
    update: (mayDelta: boolean, round?: Round) =>
      work({
        steps: () => updateAll(mayDelta, round),
        done: 'OtaSuccessful',
        failed: 'OtaFailedPleaseTryAgainNearTheDevice',
      }),
    obstacle: () => obstacleOf(state.images, isByHand()),
    /** An earlier run has brought all that it was to bring, though the app did not hear of that. Gives whether it has. */
    isDone(): boolean {
      const {wanted = {}} = options;
      const isDone =
        state.images.some(({ImageType}) => ImageType in wanted) && !state.images.some(({ver2Ota}) => ver2Ota);
      if (isDone) tell(t('OtaSuccessful'), {end: 'done'});
      return isDone;
    },
    /** Its turn comes later. */
    wait: () => tell(t('Waiting')),
    /** Its update was not begun. */
    refuse: (why: TextKey) => tell(t(why), {end: 'failed'}),
    /** Its turn is next: the phone connects to it already. */
    prepare,
    release: () => link.letGo(),
    close: () => link.close(),
  };
}
