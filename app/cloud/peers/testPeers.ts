// For tests: several devices of an account, each with an app of its own, in one peer-to-peer network.

import {vi} from 'vitest';
import {newNode, type PeerNetwork} from '../../../simulator/peers/network';
import type {AppState} from '../../platform/device/types';
import type {PackageFacts} from '../../platform/packageReader/types';
import {fakePhone} from '../../store/storage/fakePhone';

/**
 * The default for every device, so that devices started without a seed of their own share one
 * account.
 */
export const SEED = 'seed'.repeat(12);

interface Device {
  /** the app runs on the panel computer, whose buses take frames */
  isPanel?: boolean;
  /**
   * Null starts a device without a seed. Leaving it out gives `SEED`, because a default takes the
   * place of undefined only.
   */
  seed?: string | null;
  /** what an upload has left there */
  uploaded?: PackageFacts;
  /** what an earlier run of the app has stored */
  phone?: ReturnType<typeof fakePhone>;
}

export const ownPackage: PackageFacts = {packageId: 'org.sample', certificate: 'aa'};

/** The modules of an app hold its state, so each device gets them anew. */
export async function startDevice(network: PeerNetwork, name: string, given: Device = {}) {
  // Pass the `phone` of an earlier device to start its app again with what it had stored.
  const {isPanel = false, seed = SEED, uploaded, phone = fakePhone()} = given;
  // A node already in the network is kept as it is, so a device started again under the same name
  // and seed finds its node there.
  const node = newNode(name, {seed: seed ?? undefined});
  if (!network.find(node.id)) network.add(node);

  // Both this and the edition must come before the imports below, which load the modules afresh
  // and may read the edition while loading.
  vi.resetModules();
  vi.stubEnv('EXPO_PUBLIC_EDITION', 'halvane');
  const [
    {config, PANEL_COMPUTER},
    {putInUse},
    {provide},
    {configureStore},
    {bindActions},
    {toasts},
    {device},
    {startMeshRuntime},
    {startPeersService},
  ] = await Promise.all([
    import('../../configs/config'),
    import('../../configs/inUse'),
    import('../../platform/backing'),
    import('../../store/configureStore'),
    import('../actions'),
    import('../../platform/toasts'),
    import('../../platform/device'),
    import('../../runtime'),
    import('./service'),
  ]);
  // These must come from the same set of modules as those above, or the controller given to the
  // test would not be the one the service uses. So wait for one device to start before starting
  // the next, which resets the modules.
  const [
    {genHomeSetting},
    {busNodeAddress},
    {wiredBuses},
    {peersView},
    {HalvaneController},
    {loadSlices},
    {enterSeed},
    {connectedPeers},
    {buildWith},
  ] = await Promise.all([
    import('../../common/homeSetting'),
    import('../../common/busNodes'),
    import('./busSender'),
    import('./context'),
    import('./HalvaneController'),
    import('../../store/storage/loadSlices'),
    import('./repository'),
    import('./connected'),
    import('../../configs/testBuild'),
  ]);
  putInUse({locale: 'en-US', domain: ''});

  const frames: [port: number, frame: number[]][] = [];
  const lines: string[] = [];
  const shown: string[] = [];
  const relaunched = vi.fn();
  const stateHandlers = new Set<(state: AppState) => void>();
  const ends = [
    provide({
      peerNode: network.nodeOf(node.id),
      daliBus: {
        available: isPanel,
        busCount: 4,
        // The frame is copied, so the record stays as sent even if the sender uses its array
        // again.
        send: async (port, frame) => void frames.push([port, [...frame]]),
        listen: () => () => undefined,
      },
      files: {
        exists: async () => false,
        append: async () => undefined,
        copy: async () => undefined,
        remove: async () => {},
      },
      packageReader: {available: true, own: async () => ownPackage, read: async () => uploaded},
      shell: {
        available: true,
        // Each line is kept for the test and none is run. Only an install is answered with
        // success.
        async run(line) {
          lines.push(line);
          return line.includes('pm install') ? 'Success' : '';
        },
      },
      device: {
        facts: {...device.facts, name: isPanel ? PANEL_COMPUTER : 'Phone'},
        relaunchApp: relaunched,
        onAppState(handler) {
          stateHandlers.add(handler);
          return () => void stateHandlers.delete(handler);
        },
        // Without a figure the watch over memory ends at its first look, so it cannot relaunch the
        // app in a test.
        usedMemory: () => undefined,
      },
      alerts: {alert: (_title, _message, buttons) => buttons?.at(-1)?.onPress?.()},
    }),
    toasts.host({banner: (toast) => void (toast && shown.push(toast.text))}),
  ];
  // Whatever it is about to store when it ends is lost.
  let isOver = false;
  // Once the device has ended, `before` gives a promise that does not settle, which holds back the
  // write that waits for it. Until then it gives false at once.
  const {storage} = phone.start({before: () => isOver && new Promise(() => {})});
  ends.push(() => {
    isOver = true;
  });
  // What the phone has stored is loaded before the check for a mesh. A phone used before keeps its
  // own, and only one without any gets a new home.
  const store = configureStore(storage);
  const actions = bindActions(store.dispatch);
  store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: await loadSlices(storage)});
  if (!store.getState().device.ndata.length) {
    actions.register(genHomeSetting({writeAddress: (address) => busNodeAddress('0', 0, address)}));
  }
  // Needs the fake timers of vitest, which the test must have turned on. It lets waiting promises
  // and timers that are due run before the runtime starts.
  await vi.advanceTimersByTimeAsync(0);
  const runtime = startMeshRuntime(store, actions);
  ends.push(runtime.end, startPeersService(store, actions), () => network.stop(node.id));

  const view = () => peersView(store.getState());
  return {
    phone,
    id: node.id,
    short: node.id.slice(45, 52),
    store,
    actions,
    config,
    buildWith,
    view,
    frames,
    lines,
    shown,
    relaunched,
    controller: HalvaneController,
    enterSeed,
    connectedPeers,
    mesh: () => store.getState().device.ndata[store.getState().device.current],
    /** to another app */
    leave: () => stateHandlers.forEach((handler) => void handler('background')),
    question: () => ({textileIpfsPeer: node.id, threadId: view().topic}),
    /** as the pages send */
    buses: () => {
      // The gateways and the driver are those of the moment of the call. The peer and the topic
      // are read anew at each use, so they follow the store.
      const {gateways, driver} = view();
      if (!driver) throw new Error('There is no driver.');
      return wiredBuses({
        gateways,
        get ownPeer() {
          return view().textile.ipfsPeer;
        },
        get topic() {
          return view().topic;
        },
        driver,
      });
    },
    // Ends in reverse order: first the node, then the service and the runtime, after that the
    // storage, and last what was provided, which the others still use while ending. The list is
    // emptied, so a second call does nothing.
    end: () => {
      for (const end of ends.splice(0).reverse()) end();
    },
  };
}

export type TestDevice = Awaited<ReturnType<typeof startDevice>>;
