import type {DeviceLink} from '../deviceLink/link';
import type {FoundDevice, LinkOptions} from '../deviceLink/linkState';
import type {LinkUse} from '../deviceLink/uses';
import type {DeviceImage} from './images';
import type {FirmwareStore} from './store';

export interface UpdateStatus {
  text: string;
  /** of the image that is under way */
  percent?: number;
  /** how it ended; absent while it goes on */
  end?: 'done' | 'failed';
}

export interface DeviceUpdateState {
  /** with colons */
  mac: string;
  /** absent until it was found */
  device?: FoundDevice;
  /** It was looked for in vain. */
  isMissing: boolean;
  /** It is looked for, read or updated. */
  isBusy: boolean;
  images: readonly DeviceImage[];
  status?: UpdateStatus;
}

export interface DeviceUpdateOptions {
  mac: string;
  use: LinkUse;
  /** The user picks every image to be replaced; else all are that are not up to date. */
  isByHand(): boolean;
  /** as all devices understand it, without pauses; else each in the way that suits its version */
  isPlain?: boolean;
  /** versions by the type of the image, which an earlier run was to bring */
  wanted?: Record<string, string>;
  /** Somebody else holds it connected. */
  held?: FoundDevice;
  store(): FirmwareStore;
  /** key of the mesh that the device is in */
  netKey(): Promise<string | undefined>;
  /** Rejects with the reason when the user may not work on the device. */
  checkPermission(): Promise<void>;
  changed(state: DeviceUpdateState): void;
  /** For several devices: the phone is connected to this one, and may go on to the next. */
  reached?(): void;
  inTurn?: LinkOptions['inTurn'];
}

/** What finding, reading and sending share. */
export interface UpdateContext {
  options: DeviceUpdateOptions;
  link: DeviceLink;
  state(): DeviceUpdateState;
  change(changes: Partial<DeviceUpdateState>): void;
  tell(text: string, more?: Omit<UpdateStatus, 'text'>): void;
}
