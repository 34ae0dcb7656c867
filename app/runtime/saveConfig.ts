// Peer-to-peer editions: changed meshes go into a thread that the phones and gateways of a mesh share.

import {isConnected} from '../cloud/peers/connected';
import {topicOfHouse} from '../cloud/peers/messages';
import {peerNode} from '../cloud/services/peerNode';
import {config} from '../configs/config';
import {t} from '../configs/t';
import {alerts} from '../platform/alerts';
import {random} from '../platform/random';
import {uptime} from '../platform/uptime';
import {markAfter} from '../store/device/configHistory';
import {isInUse} from '../store/device/mergeMeshes';
import {outcome} from '../store/outcome';
import {ServerFailure} from '../store/serverFailure';
import {say} from '../utils/say';
import {type Context, log} from './context';

const EVERY_MS = 3000;
const SYNC_SECONDS = 2;

/** Only one phone of a mesh should make the thread. */
export const alertCreateNewConfig = (): Promise<boolean> =>
  new Promise((resolve) => {
    alerts.alert(t('CreateNewConfig'), t('ConfigOnlyNeedCreatedOnceOtherwiseMayCauseStrangeThingsAreYouSure'), [
      {text: t('Cancel'), onPress: () => resolve(false)},
      {text: t('Confirm'), onPress: () => resolve(true)},
    ]);
  });

/** Devices that are gone for good are listed as well, so nobody waits for ever. */
const PATIENCE = {forPeers: 600_000, forFiles: 30_000};

export function createSaveConfig({view, actions, timers}: Context) {
  let isAsking = false;
  const since: Partial<Record<keyof typeof PATIENCE, number>> = {};
  const isPatient = (what: keyof typeof PATIENCE) => {
    since[what] ??= uptime();
    return uptime() - since[what] < PATIENCE[what];
  };

  /**
   * The house of this account may be elsewhere yet, or its files on their way: a device that was set up before it has met the
   * others becomes a part of it.
   */
  async function mayJoinOthers(): Promise<boolean> {
    const {device, textile} = view();
    if (device.configHistory.length || device.configDate) return false;
    const isOther = (peer: string) => !!peer && peer !== textile.ipfsPeer;
    if (textile.threads.length)
      return textile.threads.some(({initiator}) => isOther(initiator)) && isPatient('forFiles');
    const others = (await peerNode().accountPeers()).filter(isOther);
    return others.some((peer) => !isConnected(peer)) && isPatient('forPeers');
  }

  async function threadOfHouse(): Promise<string | undefined> {
    if (!topicOfHouse(view())) {
      // Another one may have made it a moment ago.
      await peerNode()
        .syncAccount(SYNC_SECONDS)
        .catch(() => undefined);
      await outcome(actions.textileThreadslist, {});
    }
    const topic = topicOfHouse(view());
    if (topic) return topic;
    if (!(await alertCreateNewConfig())) {
      actions.setNeedSaveStatus(false);
      return undefined;
    }
    return (await peerNode().addThread('crenvia', String(Date.now())))?.id;
  }

  function saved(): void {
    if (!config.ipfsBackend) {
      actions.updateDevices({});
      return;
    }
    if (!config.isIotDevice) say('StartSyncCfgLan10s');
    actions.textileFilesList({limit: 1});
  }

  async function saveOnce(): Promise<void> {
    const {device, deviceUI, mesh, textile} = view();
    if (!mesh || !device.allowSaveCfg || !device.needSave || deviceUI.configDevPending) return;
    // A phone that is new in its account waits for the meshes of the others, and must not put its empty one in their place.
    if (config.ipfsBackend && !device.configDate && !isInUse(mesh)) return;
    if (config.ipfsBackend && (await mayJoinOthers())) return;
    const threadId = await threadOfHouse();
    if (!threadId) return;
    const {b_virtual_screens, b_screen_groups, gateways, ipfsRelaysManual, c_client_config} = mesh;
    const cfg = {
      meshLogo: c_client_config.location_image,
      b_virtual_screens,
      b_screen_groups,
      gateways,
      ipfsRelaysManual,
      meshSettings: device.ndata,
      threadId,
      ipfsPeer: textile.ipfsPeer,
      since: device.configDate,
      mark: markAfter(device.configHistory, random.uuid().slice(0, 8)),
      follows: device.configHistory,
    };
    actions.configDev(mesh.id, cfg, '', saved, (failure) => {
      if (!(failure instanceof ServerFailure)) log.warn('configDev', failure);
    });
  }

  /** Comes back every few seconds, and is called when the app is left. */
  async function saveCfg(): Promise<void> {
    if (!config.isCrenviaEnabled || isAsking) return;
    isAsking = true;
    try {
      await saveOnce();
    } catch (error) {
      log.warn('The configuration was not saved:', error);
    } finally {
      isAsking = false;
      timers.set('saveConfig', EVERY_MS, saveCfg);
    }
  }

  return {saveCfg, start: () => config.isCrenviaEnabled && timers.set('saveConfig', EVERY_MS, saveCfg)};
}
