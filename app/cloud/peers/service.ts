// The service of the peer-to-peer editions. It starts the node and keeps it running, carries out what other nodes ask for,
// and keeps the configuration of the meshes the same on all of them.

import type {Store} from 'redux';
import {config} from '../../configs/config';
import {device} from '../../platform/device';
import {outcome} from '../../store/outcome';
import type {RootState} from '../../store/rootReducer';
import type {Actions} from '../actions';
import {peerNode} from '../services/peerNode';
import {createConfigFiles} from './configFiles';
import {expectLinks} from './connected';
import {log, type PeersContext, peersView, REST_MS} from './context';
import {createGatewayLinks} from './gatewayLinks';
import {HalvaneController} from './HalvaneController';
import {startLoop} from './loop';
import {createReceiver} from './received';
import {createRelays} from './relays';
import {createStartUp, setGovernor} from './startUp';

/**
 * Passes of `syncAccount` that do work after `setAutoSyncTimes`. Setting it again starts from
 * three anew and does not add to what is left.
 */
const SYNCS = 3;
const NOT_ONLINE_MS = 500;
/** MB; above it the panel computer would end the app */
const MOST_MEMORY = 850;
const MEMORY_MS = 1000;
/** A stopped node comes back with the app. */
const MOST_STOPS = 10;
const RELAUNCH_MS = 500;

/**
 * Each look plans the next one only while memory is within the limit. A platform that gives no
 * figure ends the watch at the first look, and after a relaunch no further look is planned.
 */
function watchMemory(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  function look(): void {
    const used = device.usedMemory();
    if (used === undefined) return;
    if (used > MOST_MEMORY) device.relaunchApp();
    else timer = setTimeout(look, MEMORY_MS);
  }
  look();
  return () => clearTimeout(timer);
}

/** Returns how to end it. The node runs on. */
export function startPeersService({getState}: Pick<Store<RootState>, 'getState'>, actions: Actions): () => void {
  let autoSyncTimes = 0;
  let stops = 0;

  const context: PeersContext = {
    view: () => peersView(getState()),
    actions,
    setAutoSyncTimes() {
      autoSyncTimes = SYNCS;
    },
    // Other errors are passed over. The count is not set back while the service runs, so stops
    // hours apart add up: ten are let go, and the eleventh speeds up the processor and relaunches
    // half a second later.
    processNodeIsStopped(error) {
      if ((error as Error)?.message !== 'node is stopped') return;
      if (++stops <= MOST_STOPS) return;
      setGovernor('interactive');
      setTimeout(device.relaunchApp, RELAUNCH_MS);
    },
  };
  // The order matters: the receiver needs `files.lastOwn`, and the start-up needs both.
  const files = createConfigFiles(context);
  const processMessage = createReceiver(context, files.lastOwn);
  const startUp = createStartUp(context, {files, processMessage});
  const relays = createRelays(context);
  const connectGateways = createGatewayLinks(context, relays);

  // The count goes down before the calls, so a sync that fails has used up its turn as well.
  async function syncAccount(): Promise<number> {
    if (autoSyncTimes > 0) {
      autoSyncTimes--;
      await HalvaneController.textileAccountSync();
      await outcome(actions.textileThreadslist, {});
    }
    return REST_MS;
  }

  // Shared by the loops and the handler of added files, so a stopped node counts whichever of them
  // meets it first.
  const failed = (error: unknown) => {
    log.debug('A pass failed:', error);
    context.processNodeIsStopped(error);
  };
  // Asks anew at each pass, since the loops start together with the start-up, long before the node
  // may be online. Until then a pass does nothing but name the shorter wait.
  const whenOnline = (pass: () => Promise<number>) => async () => (startUp.isOnline() ? pass() : NOT_ONLINE_MS);
  const loop = (pass: () => Promise<number>, retryMs = REST_MS) => startLoop(pass, {failed, retryMs: () => retryMs});

  expectLinks();
  const ends = [
    device.onAppState((state) => state === 'active' && expectLinks()),
    startLoop(startUp.pass, {failed, retryMs: startUp.retryMs}),
    loop(syncAccount),
    loop(whenOnline(relays.watchPeers), 1000),
    loop(whenOnline(relays.connectRelays)),
    loop(whenOnline(connectGateways)),
    peerNode().onFileAdded((file) => void files.takeNewer(file).catch(failed)),
    startUp.end,
  ];
  if (config.isIotDevice) ends.push(watchMemory());
  return () => {
    for (const end of ends) end();
  };
}
