// Brings the node up, and learns from it what the pages need: files, threads, who this node is and who else there is.

import {config} from '../../configs/config';
import {shell} from '../../platform/shell';
import {outcome} from '../../store/outcome';
import {sleepMs} from '../../utils/timing';
import {peerNode} from '../services/peerNode';
import type {createConfigFiles} from './configFiles';
import {accountPeers, log, type PeersContext, REST_MS, readAccount} from './context';
import type {createReceiver} from './received';
import {createRepository} from './repository';

/** until the first files are read */
const HURRY_MS = 500;
const SETTLE_MS = 100;
const SLOW_DOWN_MS = 10_000;
/** A phone alone in its account looks for others again and again. */
const COMPANY = 2;

export const setGovernor = (name: 'powersave' | 'interactive'): void => {
  if (!config.isIotDevice || !config.underclocking) return;
  shell
    .run(`su -c echo ${name} > /sys/devices/system/cpu/cpu0/cpufreq/scaling_governor`)
    .catch((failure) => log.warn('The processor keeps its pace:', failure));
};

interface Parts {
  files: ReturnType<typeof createConfigFiles>;
  processMessage: ReturnType<typeof createReceiver>;
}

export function createStartUp({view, actions, setAutoSyncTimes}: PeersContext, {files, processMessage}: Parts) {
  const repository = createRepository();
  let isLaunched = false;
  let isOnline = false;
  /** by topic, how to end them */
  const subscriptions = new Map<string, () => void>();

  async function launch(): Promise<void> {
    const hasAccount = await peerNode().isInitialized(repository.folder);
    // Without an account the home asks for one.
    if (view().textile.initialized !== hasAccount) actions.setTextileInitStatus(hasAccount);
    if (!hasAccount) return;
    await peerNode().launch(repository.folder);
    await sleepMs(SETTLE_MS);
    isLaunched = true;
    if (config.isIotDevice) setTimeout(setGovernor, SLOW_DOWN_MS, 'powersave');
  }

  /** Whoever has just met the others may still speak in a thread of its own. */
  async function listen(): Promise<void> {
    for (const {id} of view().textile.threads) {
      if (subscriptions.has(id)) continue;
      subscriptions.set(id, await peerNode().subscribe(id, (text) => void processMessage(text)));
    }
  }

  /** Every node stands among the gateways of the meshes, however they have come here: commands of others are dropped. */
  async function join(): Promise<void> {
    if (view().own && accountPeers().length >= COMPANY) return;
    const ids = await readAccount();
    const {gateways, device} = view();
    const isListed = (id: string) => gateways.some(({peer}) => peer === id);
    if (!ids.every(isListed)) actions.textileAccountGet({needSave: device.configDate > 0});
  }

  return {
    isOnline: () => isOnline,

    async pass(): Promise<number> {
      await repository.restore();
      // The configurations of another account have nothing to do with these.
      if (await repository.takeSeed()) {
        actions.saveMisc({configDate: 0, configHeads: [], configHistory: [], filesRead: []});
      }
      await repository.mend();
      if (!isLaunched) await launch();
      if (!isLaunched) return REST_MS;
      if (!view().textile.ipfsPeer) await outcome(actions.textileIpfsPeer, {});
      if (!files.hasFiles()) {
        await files.readFirst();
        setAutoSyncTimes();
      }
      isOnline = true;
      if (!view().textile.threads.length) await outcome(actions.textileThreadslist, {});
      await listen();
      await join();
      return REST_MS;
    },
    /** A node that has just been launched may need some moments. */
    retryMs: () => (isLaunched && !isOnline ? HURRY_MS : REST_MS),
    end() {
      for (const end of subscriptions.values()) end();
    },
  };
}
