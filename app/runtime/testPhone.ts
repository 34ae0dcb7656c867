// For tests: the app without its screens, in the simulated building, with a clock that the test moves.

import {afterEach} from 'vitest';
import {type Building, type BuildingState, createBuilding} from '../../simulator/building/building';
import {createAdvertiser} from '../../simulator/building/doors/advertiser';
import {createPermissions} from '../../simulator/building/doors/permissions';
import {createScenario, type ScenarioName} from '../../simulator/building/scenarios';
import {createMeshStack} from '../../simulator/building/stack';
import {storedApp} from '../../simulator/storedApp';
import {bindActions} from '../cloud/actions';
import '../cloud/vorenta';
import type {MeshConfig} from '../common/records';
import {pass} from '../mesh/sigMesh/testPhone';
import {provide} from '../platform/backing';
import type {AppState} from '../platform/device/types';
import type {MeshStack} from '../platform/meshStack/types';
import {toasts} from '../platform/toasts';
import type {OverlayToast} from '../platform/toasts/types';
import {configureStore} from '../store/configureStore';
import {fakePhone} from '../store/storage/fakePhone';
import {loadSlices} from '../store/storage/loadSlices';
import {viewOf} from '../store/view';
import {startMeshRuntime} from '.';

export {pass};

/**
 * Each startApp adds its end here, so a test that fails halfway still has its app taken down.
 */
const ends: (() => void)[] = [];
afterEach(() => {
  // Emptying the list first keeps an end from running in a later test. The newest goes first: with
  // apps A and B started in that order, B gives back what it provided before A does.
  for (const end of ends.splice(0).reverse()) end();
});

type Storage = ReturnType<typeof fakePhone>;

export type SimulatedStack = ReturnType<typeof createMeshStack>;

export interface Start<S> {
  /** an app that ran before has left them */
  state?: BuildingState;
  /** Another phone is there already. */
  building?: Building;
  /**
   * Handing over the storage of an app that has ended starts a new one with what the first left
   * there.
   */
  storage?: Storage;
  /** changes the stored entries of a first start */
  prepare?(mesh: MeshConfig, entries: Record<string, unknown>): void;
  /** another stack than that of the chip maker */
  stackIn?(building: Building): S;
  /** takes the place of the runtime alone */
  run?(...app: Parameters<typeof startMeshRuntime>): {end(): void} | Promise<{end(): void}>;
}

/**
 * Puts the phone, the stack and the toast host in place, then loads the store, and only then
 * starts the runtime, which so finds its backing and the stored mesh. A type S other than the
 * default needs a stackIn that makes it, since nothing checks the cast below.
 */
export async function startApp<S extends MeshStack = SimulatedStack>(
  name: ScenarioName = 'furnished',
  {state, building: shared, storage = fakePhone(), prepare, stackIn, run = startMeshRuntime}: Start<S> = {},
) {
  const scenario = createScenario(name);
  // A shared building wins over a given state, and both win over that of the scenario.
  const building = shared ?? createBuilding(state ?? scenario.building);
  // Storage that already has texts counts as that of a later start: it is left as it is, and
  // prepare is not called.
  if (!storage.texts.size && scenario.network) {
    const entries = storedApp(scenario.network, scenario.building);
    // The mesh is the very object inside the entries, so prepare changes either in place, before
    // they become text below.
    prepare?.(entries.deviceNdata1 as MeshConfig, entries);
    for (const [key, value] of Object.entries(entries)) storage.texts.set(key, JSON.stringify(value));
  }

  const appStates = new Set<(state: AppState) => void>();
  const alerts: {message?: string; press(button: string): void}[] = [];
  const shown: OverlayToast[] = [];
  const takeBackPhone = provide({
    advertiser: createAdvertiser(building),
    permissions: createPermissions(building),
    device: {
      onAppState(handler) {
        appStates.add(handler);
        return () => appStates.delete(handler);
      },
    },
    alerts: {
      alert: (_title, message, buttons) =>
        void alerts.push({message, press: (text) => buttons?.find((button) => button.text === text)?.onPress?.()}),
    },
  });
  const stack = (stackIn ?? createMeshStack)(building) as S;
  const takeBackStack = provide({meshStack: stack});
  // A call without a toast is left out, so the list holds just what was shown, in order.
  const endHost = toasts.host({overlay: (toast) => toast && shown.push(toast)});

  const process = storage.start();
  const store = configureStore(process.storage);
  // Loading is begun here but awaited only after the clock has been moved, so that work waiting
  // for a timer of zero milliseconds can finish.
  const loading = loadSlices(process.storage);
  await pass(0);
  // Must come before the run below: the runtime is handed a store that already has the stored
  // slices.
  store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: await loading});
  const actions = bindActions(store.dispatch);
  const runtime = await run(store, actions);

  let isRunning = true;
  const end = () => {
    // A test may end the app itself, and afterEach then calls this again; the second call must not
    // give the backing back twice.
    if (!isRunning) return;
    isRunning = false;
    // The runtime ends while its stack and phone are still provided. The rest is undone in the
    // reverse order of the start.
    runtime.end();
    endHost();
    takeBackStack();
    takeBackPhone();
  };
  ends.push(end);

  const device = () => store.getState().device;
  // Read from the store at each call, so a test sees the mesh as it is now and not as it was at
  // the start.
  const mesh = () => device().ndata[device().current];
  function driver() {
    const {meshModule} = device();
    if (!meshModule) throw new Error('There is no driver.');
    return meshModule;
  }
  function node(address: number) {
    const found = mesh().b_virtual_screens.find(({a}) => a === address);
    if (!found) throw new Error(`The mesh has no node ${address}.`);
    return found;
  }
  /** what every command wants to know of the app */
  const home = () => ({
    actions,
    connected: device().connected,
    meshModule: driver(),
    meshs: [mesh()],
    meshFetched: viewOf(store.getState()).nodesFetched,
    meshOnline: device().meshOnline,
  });
  return {
    building,
    stack,
    store,
    storage,
    actions,
    alerts,
    shown,
    end,
    device,
    mesh,
    driver,
    home,
    node,
    /** what the app shows of a lamp */
    online: (address: number) => device().meshOnline.find(({macAddress}) => macAddress === node(address).m),
    // Plays the phone going to the background or coming back, for whoever is subscribed at that
    // moment.
    go: (appState: AppState) => {
      for (const handler of appStates) handler(appState);
    },
  };
}

export type RunningApp = Awaited<ReturnType<typeof startApp<SimulatedStack>>>;
