// Puts the simulated building behind the doors of the app. The page address names the scenario, the edition, and the
// stand-in server if it is not that of the build: `?scenario=strings&edition=orvik&cloud=http://localhost:8082`. The app
// speaks to the lamps itself; with `stack=chip` the phone has the mesh stack of the lamps' chip maker.

import './internet';
import {packageId} from '../app/configs/editions';
import {provide} from '../app/platform/backing';
import {keyValueStore} from '../app/platform/keyValueStore';
import {storing} from '../app/utils/underWay';
import {showStrings} from './beside';
import {keepAlarms} from './building/alarms';
import {type Building, type BuildingState, createBuilding} from './building/building';
import {createAdvertiser} from './building/doors/advertiser';
import {createBleCentral} from './building/doors/bleCentral';
import {createCamera} from './building/doors/camera';
import type {GattServer} from './building/doors/gatt';
import {createNfc} from './building/doors/nfc';
import {createPermissions} from './building/doors/permissions';
import {codeOf} from './building/identity';
import {looksOf} from './building/looks';
import {createMaintenance} from './building/maintenance';
import {createScenario, isScenarioName, type ScenarioName} from './building/scenarios';
import {createMeshStack} from './building/stack';
import {createTag} from './building/tag';
import {connectGateways} from './gatewayLink';
import {leadTo, phoneAddress} from './internet';
import type {HouseState} from './peers/house';
import {type OpenHouse, openHouse} from './peers/open';
import {createRadio} from './radio';
import {createSoftKeyboard} from './softKeyboard';
import {storedApp, storedHome} from './storedApp';

/** What journeys hold in the page: they read lamps here and order faults. */
export interface Simulator {
  building: Building;
  /** Ends the link into the mesh, as the radio may at any time. */
  dropLink(): void;
  /** Another app comes to the front, or this one is back. */
  putAside(isAside: boolean): void;
  /** Whether the app has changed what it has yet to store. */
  isStoring(): boolean;
  /** Links another phone to the device with this MAC, which takes one at a time. */
  occupy(mac: string): Promise<void>;
  /** a second phone in the same building */
  anotherPhone(): ReturnType<typeof createMeshStack>;
  nfc: ReturnType<typeof createNfc>;
  camera: ReturnType<typeof createCamera>;
  /** Holds the phone to the tag of the device with this MAC, or takes it away. */
  holdTo(mac?: string): Promise<void>;
  /** Shows the camera the code on the device with this MAC, or nothing. */
  showCode(mac?: string): void;
  /** the colour of each bulb of a light string now, as "rgb" numbers in a row */
  looks(address: number): string[];
  /** what devices offer over a direct connection, by MAC */
  gattServers: Map<string, GattServer>;
  /** gateways with buses, and the network of their account */
  house?: OpenHouse;
}

declare global {
  /** Entries by key that the app finds stored at its first start, as plain records. Set by a test before the page loads. */
  var storedEntries: Record<string, unknown> | undefined;
  var simulator: Simulator | undefined;
}

const ENTRY = 'simulatedBuilding';
const SAVE_MS = 300;

interface Saved {
  scenario: ScenarioName;
  edition: string;
  state: BuildingState;
  house?: HouseState;
}

/** What later versions have added, as it was before. An update of the app must not cost anybody the building. */
const before = {edition: 'vorenta'};

function readSaved(): Saved | undefined {
  const text = localStorage.getItem(ENTRY);
  if (!text) return undefined;
  const saved: Saved = {...before, ...JSON.parse(text)};
  // It counts by the clock of a page that is gone; what took seconds is over.
  for (const device of saved.state.devices) {
    delete device.awayUntil;
    delete device.membership?.stored;
  }
  return saved;
}

const write = (saved: Saved) => localStorage.setItem(ENTRY, JSON.stringify(saved));

/** Real lamps keep their state while the app is closed. To be called after each change. */
function keeperOf(saved: Saved): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const save = () => {
    clearTimeout(timer);
    timer = undefined;
    write(saved);
  };
  addEventListener('pagehide', save);
  return () => {
    timer ??= setTimeout(save, SAVE_MS);
  };
}

async function storeEntries(entries: Record<string, unknown>) {
  for (const [key, value] of Object.entries(entries)) await keyValueStore.setItem(key, JSON.stringify(value));
}

/**
 * Another scenario is another building, and another phone: what the app has stored goes with the old one. So it is with
 * another edition, which is an app of its own.
 */
async function openScenario(): Promise<Saved> {
  const asked = new URLSearchParams(location.search).get('scenario');
  const saved = readSaved();
  if (saved && saved.edition === packageId && (!isScenarioName(asked) || asked === saved.scenario)) return saved;

  const scenario = isScenarioName(asked) ? asked : 'fresh';
  const {building, network, house} = createScenario(scenario);
  // Without a building, what is stored is the rest of a start that was cut off.
  await keyValueStore.clear();
  const entries = network ? storedApp(network, building) : house?.mesh ? storedHome(house.mesh) : {};
  await storeEntries(globalThis.storedEntries ?? entries);
  const opened = {scenario, edition: packageId, state: building, house: house?.state};
  write(opened);
  return opened;
}

/** Stands in for what a browser lacks. The app is loaded when this is done. */
export async function install() {
  const saved = await openScenario();
  const {state} = saved;
  const building = createBuilding(state);
  const changed = keeperOf(saved);
  const gattServers: Simulator['gattServers'] = new Map(
    state.devices.map((device) => [device.mac, createMaintenance(building, device)]),
  );
  const nfc = createNfc(state.phone);
  const camera = createCamera();
  keepAlarms(building);
  building.listen(changed);
  showStrings(building);
  const query = new URLSearchParams(location.search);
  const radio = query.get('stack') === 'chip' ? undefined : createRadio(building);
  const meshStack = radio ? undefined : createMeshStack(building);
  const bleCentral = createBleCentral(
    building,
    ({mac}) => gattServers.get(mac),
    (device) => radio?.serverOf(device),
  );
  const server = query.get('cloud') ?? process.env.EXPO_PUBLIC_STAND_IN_SERVER;
  leadTo(server);
  const opened = saved.house && openHouse(saved.house, {server, isShared: query.get('peers') === 'shared', changed});
  connectGateways(building);
  const keyboard = Number(query.get('keyboard'));
  provide({
    ...(keyboard && {softKeyboard: createSoftKeyboard(keyboard)}),
    network: {wifi: async () => ({connected: true, ipAddress: phoneAddress})},
    meshStack,
    nfc,
    bleCentral,
    advertiser: createAdvertiser(building),
    permissions: createPermissions(building),
    codeSource: camera.source,
    ...opened?.standIns,
  });
  globalThis.simulator = {
    building,
    dropLink() {
      meshStack?.dropLink();
      if (radio) for (const {mac} of state.devices) void bleCentral.disconnect(mac);
    },
    putAside(isAside) {
      Object.defineProperty(document, 'visibilityState', {value: isAside ? 'hidden' : 'visible', configurable: true});
      document.dispatchEvent(new Event('visibilitychange'));
    },
    isStoring: storing.isAny,
    occupy: createBleCentral(building, (device) => radio?.serverOf(device)).connect,
    anotherPhone: () => createMeshStack(building),
    nfc,
    camera,
    holdTo: async (mac) => nfc.hold(mac ? await createTag(building, building.device(mac)) : undefined),
    showCode: (mac) => camera.show(mac && codeOf(building.device(mac))),
    looks: (address) => looksOf(building.device(address), Date.now()).map(String),
    gattServers,
    house: opened?.house,
  };
}
