// A phone with store, driver and link in the simulated building, as the screens find it.

import {afterEach, beforeEach} from 'vitest';
import {createScenario, type ScenarioName} from '../../../simulator/building/scenarios';
import {storedApp} from '../../../simulator/storedApp';
import {isValid} from '../../common/nodeStatus';
import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {putInUse} from '../../configs/inUse';
import {startPhone} from '../../mesh/sigMesh/testPhone';
import {toasts} from '../../platform/toasts';
import {createReports} from '../../runtime/reports';
import {createStates} from '../../runtime/states';
import {createTimers} from '../../runtime/timers';
import {configureStore} from '../../store/configureStore';
import {currentMesh} from '../../store/device/meshes';
import {viewOf} from '../../store/view';
import {bindActions} from '../actions';
import {parseVendorResponse} from './replies';

export {pass} from '../../mesh/sigMesh/testPhone';

/** What the user has read, in English. */
export const shown: string[] = [];
/**
 * Does nothing until `beforeEach` has put the real ending in its place.
 */
let endToasts = () => {};
/**
 * Taken when the module loads, before `beforeEach` overwrites the configuration, so that
 * `afterEach` can restore it.
 */
const {apiVersion, locale, domain, token} = config;
beforeEach(() => {
  // Emptied in place, since tests hold this same exported array.
  shown.length = 0;
  endToasts = toasts.host({
    overlay: (toast) => {
      if (toast) shown.push([toast.text1, toast.text2].filter(Boolean).join(': '));
    },
  });
  putInUse({locale: 'en-US', domain: 'https://cloud.example', apiVersion: '2.1.0'});
  putInUse({token: 'T'});
});
afterEach(() => {
  endToasts();
  putInUse({apiVersion, locale, domain});
  putInUse({token});
});

/**
 * Starts the phone first, then fills a store from the same scenario, and last connects the
 * driver's notifications to that store. `isConnected` sets the link at the start; `props` hands on
 * this same value later, whatever has become of the link.
 */
export async function startSite(name: ScenarioName = 'furnished', {isConnected = true} = {}) {
  const phone = await startPhone(name, {isConnected});
  const {building, driver} = phone;
  // As in the editions with these devices.
  driver.hasOnlineStatusNotify = false;
  driver.addListener('notificationVendorResponse', (messages) => {
    // The driver may hand over one message or a list; both are read alike.
    for (const message of [messages].flat()) parseVendorResponse(message);
  });
  const {network} = createScenario(name);
  if (!network) throw new Error(`The scenario ${name} has no network.`);
  const entries = storedApp(network, building.state);
  const {device, ...rest} = entries as {device: {ndata: unknown[]}};
  const store = configureStore({setItem: async () => undefined} as never);
  // The stored app keeps further meshes under keys of their own. They are appended to `ndata`,
  // where the store looks for meshes; `user` is left out because it is none.
  const stored = {
    ...device,
    ndata: [...device.ndata, ...Object.entries(rest).flatMap(([key, mesh]) => (key === 'user' ? [] : [mesh]))],
  };
  store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {device: stored}});
  const actions = bindActions(store.dispatch);
  actions.setMeshModule(driver);
  const context = {
    // A function rather than a snapshot, so that each report is judged by the state of its own
    // moment.
    view: () => viewOf(store.getState()),
    actions,
    timers: createTimers(),
    isAway: () => false,
    isResting: () => false,
  };
  const reports = createReports(context, createStates(context));
  driver.addListener('notificationDataGetOnOff', reports.onDataGetOnOffNotify);
  driver.addListener('notificationDataGetLevel', reports.onDataGetMiscNotify);
  // Drops what was sent during the start, so that `told` shows only what the test has caused.
  phone.sent.length = 0;

  // Read from the store at each call, so a test sees the records as they are after its latest
  // action.
  const mesh = () => {
    const current = currentMesh(store.getState().device);
    if (!current) throw new Error('No mesh is open.');
    return current;
  };
  // Throws instead of giving undefined, so a wrong name or address fails at the lookup and not in
  // a later step.
  const findIn = <T extends object>(list: readonly T[], isIt: (one: T) => boolean): T => {
    const found = list.find(isIt);
    if (!found) throw new Error('The mesh does not hold it.');
    return found;
  };
  return {
    ...phone,
    store,
    mesh,
    group: (groupName: string) => findIn(mesh().b_screen_groups, (group) => group.name === groupName),
    node: (address: number): MeshNode =>
      findIn([...mesh().b_virtual_screens, ...mesh().gateways], ({a}) => a === address),
    /** What a screen hands to the controller. */
    props: () => ({
      actions,
      meshModule: driver,
      connected: isConnected,
      meshs: [mesh()],
      meshFetched: mesh().b_virtual_screens.filter(isValid),
    }),
    /** what lamps were told, questions apart */
    told: () => phone.sent.filter(({params}) => params.length > 0),
    /** Levels by address as the lamps shine, percent. */
    shines: (...addresses: number[]) =>
      addresses.map((address) => {
        const {isOn, levels} = building.device(address);
        // A lamp that is off may still hold levels; these are hidden, so one lamp at 40 on two
        // channels and one switched off give [[40, 40], 'off'].
        return isOn ? levels : 'off';
      }),
  };
}
