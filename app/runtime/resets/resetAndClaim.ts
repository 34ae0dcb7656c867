import {typeIndicateOldGateway, typeIndicateOldLight} from '../../common/models';
import {t} from '../../configs/t';
import {DeviceLink} from '../../mesh/deviceLink/link';
import type {FoundDevice, LinkState} from '../../mesh/deviceLink/linkState';
import {takeRadioFor} from '../../mesh/deviceLink/meshEntry';
import {linkUses} from '../../mesh/deviceLink/uses';
import {reasonText} from '../../mesh/driverFailure';
import {LOG} from '../../utils/log';
import {underWay} from '../../utils/underWay';
import type {ClaimContext} from '../claims/context';
import {readBack} from '../claims/readBack';
import {type ClaimRefusal, checkPermission, claimRefusal, NoPermissionYet} from '../claims/refusals';
import {createResetSteps} from './resetSteps';

const log = LOG.extend('RESET');

const FLEX_MODULE = 48;
/** until the page closes, so that the user reads how it ended */
const GATEWAY_FAREWELL_MS = 3000;
const FAREWELL_MS = 1000;

export interface ResetAndClaimOptions extends ClaimContext {
  /** the device; absent: the user ticks some in the list of all that are awake */
  mac?: string;
  /** the same, when it shall be claimed after its reset */
  btMac?: string;
  /**
   * The user ticks what is found. It is reset in any case, and what is claimed is a gateway, at this address if there is one
   */
  byHand?: {meshAddress?: number};
  /** a gateway learns the server of the app */
  autoGatewaySetServerDomain?: boolean;
  noEnableGattOfDevice?: boolean;
  serverAddress(): string;
  changed?(state: LinkState): void;
  /** `progress` from 0 to 1; the text stays until the next one */
  told?(progress: number, text?: string): void;
  /** The device may not be claimed and is not listed. Without this nothing is refused. */
  refused?(reason: ClaimRefusal): void;
}

export type ResetOutcome = {result: 'done' | 'gatewayClaimed' | 'busy' | 'closed'} | {result: 'failed'; text: string};

function typeOf({name}: Pick<FoundDevice, 'name'>): number {
  const upper = name.toUpperCase();
  if (upper.startsWith('BLE-GATEWAY')) return typeIndicateOldGateway;
  return upper.startsWith('BLE-FLEXMOD') ? FLEX_MODULE : typeIndicateOldLight;
}

/** What a page for one device, or a list of them, does: it takes the radio, looks around, and runs when asked to. */
export function createResetAndClaim(options: ResetAndClaimOptions) {
  const {mac, btMac, byHand, view, refused, told, autoGatewaySetServerDomain} = options;
  let running: Promise<ResetOutcome> | undefined;
  const otherwise = btMac ? 'AddFailedPleaseTryAgainNearTheDevice' : 'ResetFailedPleaseTryAgainNearTheDevice';
  const why = (failure: unknown) => reasonText(failure, undefined, otherwise);

  const link = new DeviceLink({
    ...options,
    use: byHand ? linkUses.gatewayReset : linkUses.reset,
    admits({name}) {
      const t = typeOf({name});
      const reason = refused && (btMac || t === FLEX_MODULE) ? claimRefusal({t}, view()) : undefined;
      if (reason) refused?.(reason);
      else void warn();
      return !reason;
    },
  });
  const tell = (progress: number, text?: string) => {
    if (!link.isClosed) told?.(progress, text);
  };
  const steps = createResetSteps({...options, link, tell});

  /** Whoever is about to take a device out of another network reads that before. */
  async function warn(): Promise<void> {
    const isMember = btMac && !byHand && (await steps.isMember(btMac).catch(() => false));
    if (isMember && !running) tell(0, t('DeviceLeavesItsNetwork'));
  }

  const radio = takeRadioFor(mac, options, btMac);
  void radio.ready.then(() => link.start());

  const isGateway = (found: FoundDevice) => (!!byHand && !!btMac) || typeOf(found) === typeIndicateOldGateway;

  async function workOn(found: FoundDevice) {
    const {id} = found;
    tell(0.1, t('Resetting'));
    const isReset = !!byHand || !btMac || !(await steps.isFresh(btMac, isGateway(found)));
    if (isReset) {
      await link.connect(id);
      await steps.reset(id);
    }
    tell(0.2, t('Resetted'));
    if (mac && !btMac) await steps.forget(mac);
    const setsServer = isGateway(found) && !!autoGatewaySetServerDomain;
    if (setsServer) await steps.setServerDomain(id, options.serverAddress());
    const place = {isGateway: isGateway(found), meshAddress: byHand?.meshAddress};
    if (btMac) await steps.claim(btMac, {isReset, hasWaited: setsServer, ...place});
    link.toggleSelected(id);
  }

  async function finish(done: readonly FoundDevice[]): Promise<ResetOutcome> {
    const hasGateway = done.some(isGateway);
    if (mac && !btMac) await link.pause(hasGateway ? GATEWAY_FAREWELL_MS : FAREWELL_MS);
    if (!btMac || !hasGateway) return {result: 'done'};
    readBack(options);
    return {result: 'gatewayClaimed'};
  }

  async function runAll(): Promise<ResetOutcome> {
    const done: FoundDevice[] = [];
    let text = '';
    const {isCloudLogin, mesh} = view();
    link.stopScan();
    const selected = link.state.peripherals.filter(({isSelected}) => isSelected);
    try {
      if (mac && selected.length && (isCloudLogin || mesh?.createType !== 'offlineCreated')) {
        await link.whileOpen(checkPermission(mac)).catch((failure) => {
          // That it is a device of this account the phone knows itself, and the server learns later that it has left.
          if (btMac || !(failure instanceof NoPermissionYet) || !steps.isOnRecord(mac)) throw failure;
        });
      }
      for (const found of selected) {
        try {
          await workOn(found);
          done.push(found);
        } catch (failure) {
          if (link.isClosed) throw failure;
          log.warn('resetDevices', failure);
          // Whoever ticks devices himself may try again in their list.
          if (!byHand) text = why(failure);
        } finally {
          await link.release();
        }
      }
      if (done.length) return await finish(done);
    } catch (failure) {
      text = why(failure);
    }
    if (link.isClosed) return {result: 'closed'};
    return {result: 'failed', text: text || t(otherwise)};
  }

  return {
    link,
    /** Works on every device that is ticked. */
    run(): Promise<ResetOutcome> {
      if (running) return Promise.resolve({result: 'busy'});
      const run = underWay.until(runAll()).then((outcome) => {
        // A claimed gateway is left alone until the page closes.
        if (outcome.result !== 'gatewayClaimed') running = undefined;
        return outcome;
      });
      running = run;
      return run;
    },
    /** Ends the work, but for a claim that has begun: that keeps the radio to its end. */
    close(): void {
      link.close();
      void Promise.resolve(running).finally(radio.giveBack);
    },
  };
}
