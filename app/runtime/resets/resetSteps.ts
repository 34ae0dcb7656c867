// What is done to one device: it is reset over the direct link, and on demand claimed into the current mesh.

import {VorentaController} from '../../cloud/vorenta';
import {forgetNode} from '../../cloud/vorenta/removal';
import {getModelIdStringType} from '../../common/nodeKinds';
import {gatewaysOf, isValid, nodesOf} from '../../common/nodeStatus';
import type {UnclaimedNode} from '../../common/records';
import {settings} from '../../configs/settings';
import {t} from '../../configs/t';
import type {DeviceLink} from '../../mesh/deviceLink/link';
import {isRefusal} from '../../mesh/deviceLink/messages';
import {isSilence} from '../../mesh/driverFailure';
import {hearOne, memberService, meshServices, newcomerService} from '../../mesh/nearby';
import {bleCentral} from '../../platform/bleCentral';
import {uptime} from '../../platform/uptime';
import {isUnanswered} from '../../store/serverFailure';
import {LOG} from '../../utils/log';
import {Reason} from '../../utils/reason';
import {say} from '../../utils/say';
import {addr2Domain} from '../../utils/texts';
import {chooseAddress, claimDevice} from '../claims/claimDevice';
import type {ClaimContext} from '../claims/context';
import {elementsOf} from '../claims/elements';
import {readBack} from '../claims/readBack';

const log = LOG.extend('RESET');

/** Progress, second by second: a gateway starts again after its reset, then it stores the address of its server. */
const restarting = [0.32, 0.34, 0.36, 0.38, 0.4, 0.42, 0.44, 0.46];
const storing = [0.52, 0.55, 0.58];
/** until a device that was reset shows up among the unclaimed ones */
const appearing = [0.61, 0.62, 0.63, 0.64, 0.65];
const MORE_MS = 2000;
const SCAN_SECONDS = 10;
/** Devices show themselves once a second. */
const SHOWN_MS = 2500;
const LOOK_MS = 500;
const TOLD_MS = 5000;
const RESTART_MS = 12_000;
const AGAIN_MS = 250;
/** for a device that was reset to show itself anew */
const BACK_MS = 5000;

const isNewcomer = (heard: Awaited<ReturnType<typeof hearOne>>) => newcomerService in (heard?.serviceData ?? {});

interface StepContext extends ClaimContext {
  link: DeviceLink;
  /** `progress` from 0 to 1; the text stays until the next one */
  tell(progress: number, text?: string): void;
}

interface ClaimStep extends Record<'isReset' | 'hasWaited' | 'isGateway', boolean> {
  /** given away to this device already */
  meshAddress?: number;
}

export function createResetSteps(context: StepContext) {
  const {link, tell, view, actions} = context;

  const find = (mac: string): UnclaimedNode | undefined => view().device.meshUnclaimed.find(({m}) => m === mac);

  const hear = (mac: string, where: Parameters<typeof hearOne>[2]) =>
    link.whileOpen(hearOne(bleCentral, ({id}) => id.toUpperCase() === mac, where));

  function onRecord(mac: string) {
    const {mesh} = view();
    return [...gatewaysOf(mesh), ...nodesOf(mesh)].find((node) => node.m === mac && isValid(node));
  }

  /** Empties the list of unclaimed devices first. */
  function scan() {
    const {meshModule: module} = view().device;
    if (!module) return;
    actions.refreshMeshNodesUnclaimed({
      module,
      meshName: settings.factoryMeshName,
      outOfMeshName: 'kick',
      timeoutSeconds: SCAN_SECONDS,
      isSingleNode: false,
    });
  }

  async function wait(seconds: readonly number[]) {
    for (const progress of seconds) {
      await link.pause(1000);
      tell(progress);
    }
  }

  async function findNearby(mac: string): Promise<UnclaimedNode> {
    let found = find(mac);
    if (found) return found;
    const text = t('FindingNearbyDeviceByBluetooth');
    tell(0.7, text);
    scan();
    for (let ms = SCAN_SECONDS * 1000; ms > 0 && !found; ms -= AGAIN_MS) {
      await link.pause(AGAIN_MS);
      tell(0.7, `${text} ${Math.ceil(ms / 1000)}s`);
      found = find(mac);
    }
    if (!found) throw new Reason(t('CanNotFoundNearbyDeviceByBluetoothThisTimePleaseTryAgain'));
    return found;
  }

  /** Devices start again right after their answer, which may be lost with the link. A member that offers itself has left. */
  async function hasLeft(id: string): Promise<boolean> {
    const mac = id.toUpperCase();
    if (!onRecord(mac)) return false;
    await link.release(id);
    return isNewcomer(await hear(mac, {services: meshServices, forMs: BACK_MS}));
  }

  return {
    /** Heard as a device without a mesh: in the list, or a moment ago. A gateway may still know another server. */
    async isFresh(mac: string, isGateway: boolean): Promise<boolean> {
      if (isGateway || find(mac)) return !!find(mac);
      const heard = await hear(mac, {services: meshServices, since: uptime() - SHOWN_MS, forMs: LOOK_MS});
      return isNewcomer(heard);
    },

    /** It has told of its network by then, as long as it is awake. */
    async isMember(mac: string): Promise<boolean> {
      const heard = await hear(mac, {services: [memberService], since: uptime() - SHOWN_MS, forMs: TOLD_MS});
      return memberService in (heard?.serviceData ?? {});
    },

    async reset(id: string): Promise<void> {
      const asked = link.whileOpen(link.conversation.ask(id, 'FactoryReset', {}));
      const answer = await asked.catch(async (failure) => {
        if (await hasLeft(id)) return undefined;
        if (!isSilence(failure)) throw failure;
        throw new Reason(t('ResetDeviceTimeoutPleaseCloseCurrentDialogThenTryAgain'));
      });
      if (answer && isRefusal(answer)) throw new Error('The device refuses its reset.');
    },

    isOnRecord: (mac: string) => !!onRecord(mac),

    /** The device has left its mesh. What the server does not delete now it is told of later. */
    async forget(mac: string): Promise<void> {
      const {mesh, isCloudLogin} = view();
      const node = onRecord(mac);
      if (!node) return;
      let isDeleted = isCloudLogin;
      if (isCloudLogin && mesh?.cloudId && node.id) {
        const request = {networkId: mesh.cloudId, nodeType: getModelIdStringType({node}), nodes: [node]};
        await VorentaController.fetchDelNodes(request).catch((failure) => {
          log.warn('fetchDelNodes', failure);
          if (!isUnanswered(failure)) say('DeleteDeviceOnServerFailed', {isError: true});
          isDeleted = false;
        });
      }
      // It says so, and its key is needed should that not be true.
      const {meshModule} = view().device;
      await forgetNode({actions, meshModule}, node, {isToLeave: true, isCloudLogin: isDeleted});
    },

    async setServerDomain(id: string, serverAddress: string): Promise<void> {
      tell(0.3, t('SettingServerDomain'));
      await link.release(id);
      await wait(restarting);
      await link.pause(MORE_MS);
      await link.connect(id);
      await link.conversation.send(id, 'SetServerDomain', {URL: addr2Domain(serverAddress)});
      tell(0.5, t('ServerDomainSetted'));
      await wait(storing);
    },

    /** A device that was reset just now is still starting again, unless there was other work in the meantime. */
    async claim(mac: string, {isReset, hasWaited, isGateway, meshAddress: reserved}: ClaimStep) {
      tell(0.6, t('FindingNearbyDeviceByBluetooth'));
      // Connected, it offers itself to no network.
      await link.release();
      if (isReset) await wait(appearing);
      if (isReset && !hasWaited) await link.pause(MORE_MS);
      const found = await findNearby(mac);
      // It may have been in the list before it started again.
      if (isReset || hasWaited) await hear(mac, {forMs: RESTART_MS});
      tell(0.8, t('Claiming'));
      const meshAddress = reserved ?? (await link.whileOpen(chooseAddress(context, mac, elementsOf(found))));
      // From here on it goes on without the page: a device that has joined must end up known, or released.
      try {
        const node = await claimDevice(context, found, {name: isGateway ? 'Gateway' : found.n, meshAddress});
        const {mesh, isCloudLogin, isCloudCtrl} = view();
        if (isCloudLogin && node.id === undefined) readBack(context);
        else if (isCloudCtrl) actions.getLightTotalCnt({meshCloudId: mesh?.cloudId});
      } catch (failure) {
        // It may have joined all the same; only a new scan tells.
        scan();
        throw failure;
      }
      tell(1, t('ClaimSuccess'));
    },
  };
}
