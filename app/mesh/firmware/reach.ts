import {t} from '../../configs/t';
import {Reason} from '../../utils/reason';
import type {UpdateContext} from './updateContext';

const FORBIDDEN = 'PleaseAllowNearbyDevicesInAppPermissionOfPhoneSettings';

/** Devices that are awake show themselves at least once in this time. */
const SHOWN_MS = 2500;

export function createReach({options, link, state, change, tell}: UpdateContext) {
  let isHeld = !!options.held;
  /** The phone connects to it before its turn. */
  let early: Promise<string> | undefined;

  /** Gives the id of the device. */
  async function find(): Promise<string> {
    change({isMissing: false, status: {text: t('Scanning')}});
    try {
      return (await link.find()).id;
    } catch (failure) {
      if (link.isClosed) throw failure;
      const isForbidden = link.state.mode === 'forbidden';
      change({isMissing: !isForbidden});
      const text = isForbidden ? FORBIDDEN : 'CanNotScanTheDevicePleaseLetTheDevicePowerOffThenOn';
      throw new Reason(t(text));
    }
  }

  /** The same, and it is connected then. */
  async function connect(): Promise<string> {
    const isNear = isHeld || link.isAwake() || (await link.isConnected());
    isHeld = false;
    const {device} = state();
    const id = device && isNear ? device.id : await find();
    if (!(await link.isConnected())) tell(t('Connecting'));
    await link.whileOpen(link.connect(id));
    return id;
  }

  return {
    find,
    prepare(): void {
      early ??= connect();
      early.catch(() => undefined);
    },
    async reach(): Promise<string> {
      const prepared = early;
      early = undefined;
      await prepared?.catch(async (failure) => {
        // Some phones make no link beside another one.
        const {isMissing, device} = state();
        if (isMissing || !device || !(await link.isHeard(device.id, SHOWN_MS))) throw failure;
      });
      // It may have ended since.
      const id = await connect();
      options.reached?.();
      return id;
    },
  };
}
