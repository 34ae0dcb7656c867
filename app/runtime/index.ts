// The loop of local control: it turns what the mesh driver reports into the state of the store, and what changes there
// into work of the driver. It runs without any screen.

import type {Store} from 'redux';
import type {Actions} from '../cloud/actions';
import type {MeshModule} from '../common/meshModule';
import {config} from '../configs/config';
import {sendCommand} from '../effects/fanOut';
import {device as phone} from '../platform/device';
import {keepAwake} from '../platform/keepAwake';
import {currentMesh} from '../store/device/meshes';
import type {DeviceState} from '../store/device/state';
import type {RootState} from '../store/rootReducer';
import '../mesh/drivers';
import {linkRest} from '../mesh/linkRest';
import {endOrders, ordersOf} from '../mesh/orders';
import {createSceneCadence} from '../mesh/sound/sceneCadence';
import {selectionIn} from '../store/selection';
import {viewOf} from '../store/view';
import {createAway} from './away';
import {createBeacon} from './beacon';
import {createClocks} from './clocks';
import {createConnection} from './connection';
import {type Context, log} from './context';
import {createDebts} from './debts';
import {createDriverChoice} from './driverChoice';
import {guarded, listen} from './events';
import {createFirmwareUpdates} from './firmwareUpdates';
import {followGoneNetwork} from './goneNetwork';
import {createClaims} from './joined';
import {createLateMembers} from './lateMembers';
import {createLink} from './link';
import {createNoLink} from './noLink';
import {createPhoneAddress} from './phoneAddress';
import {createPlatformRecords} from './platformRecords';
import {createRemovals} from './removals';
import {createReports} from './reports';
import {createRequirements} from './requirements';
import {createSaveConfig} from './saveConfig';
import {createScanResults} from './scanResults';
import {createSequenceNumbers} from './sequenceNumbers';
import {createStates} from './states';
import {createTimers} from './timers';
import {createVendorReports} from './vendorReports';

/** light strings of any category */
const ANY_CATEGORY = 255;
/**
 * Apart from the tag of the firmware updates, as both may want the phone awake at the same time.
 */
const CADENCE_TAG = 'cadence';

/** Whoever configures devices has the radio for itself, and wakes them by an advertisement of its own. */
const hasRadio = ({meshConfiging, bluetoothEnabled}: DeviceState) => bluetoothEnabled && !meshConfiging;

/** Former members; one that is joining has no status yet. */
const asideIn = (device: DeviceState) => currentMesh(device)?.aside?.filter(({s}) => s).length ?? 0;

export type MeshRuntime = ReturnType<typeof startMeshRuntime>;

/**
 * Builds the parts, then ties them together in two directions: handlers take the events of the
 * driver, and follow() takes the changes of the device state. Work begins before this function
 * returns, as look() may already choose or initialise a driver. Whoever starts the runtime has to
 * call end(), which undoes the subscriptions made here.
 */
export function startMeshRuntime(store: Pick<Store<RootState>, 'getState' | 'subscribe'>, actions: Actions) {
  const timers = createTimers();
  // Reads the store anew at each call. After an await or a dispatch, a part has to call it again
  // instead of keeping the old result.
  const view = () => viewOf(store.getState());
  const context: Context = {
    view,
    actions,
    timers,
    // The arrows put off the access to "away", which is declared only further down and itself
    // needs this context. A part that called isAway() or isResting() while it is being created,
    // before that line, would throw.
    isAway: () => away.isAway(),
    isResting: () => away.isResting(),
  };

  const states = createStates(context);
  const beacon = createBeacon(context);
  const connection = createConnection(context, beacon);
  const away = createAway(context, {beacon, connection, states});
  const updates = createFirmwareUpdates(context);
  // The order of these lines counts: the link gets the firmware updates, the platform records get
  // the login handler of the link, and the vendor reports get the platform records.
  const link = createLink(context, {beacon, updates, states, ...createClocks(context)});
  const reports = createReports(context, states);
  const platformRecords = createPlatformRecords(context, states, link.onDeviceStatusLogin);
  const vendorReports = createVendorReports(context, states, platformRecords);
  const scans = createScanResults(context);
  const claims = createClaims(context);
  const requirements = createRequirements(context);
  const phoneAddress = createPhoneAddress(context);
  const sequenceNumbers = createSequenceNumbers(context, phoneAddress);
  const removals = createRemovals(context);
  const debts = createDebts(context);
  const lateMembers = createLateMembers(context);
  const chooseDriver = createDriverChoice(context);
  const {saveCfg, start: startSaving} = createSaveConfig(context);
  const cadence = createSceneCadence({
    view: () => {
      const state = view();
      return {...state.device, ...selectionIn(state)};
    },
    // The request is spread last, so its own fields win: one that names a productCategory replaces
    // the 255 given here.
    tellSelected: (request) =>
      sendCommand({
        ...selectionIn(view()),
        nodesOta: view().device.meshOta,
        productCategory: ANY_CATEGORY,
        isSwGroup: config.swGroup,
        ...request,
      }),
    // Only the store is changed. follow() then sees sceneCadenceOn fall to false, stops the
    // cadence and lets the phone sleep again.
    switchOff: () => actions.saveScene({sceneCadenceOn: false}),
  });

  // Built once and used for every driver, because listen() gets the same object for adding and for
  // removing the listeners.
  const handlers = guarded({
    bluetoothEnabled: requirements.onBluetoothEnabled,
    bluetoothDisabled: requirements.onBluetoothDisabled,
    systemLocationEnabled() {
      requirements.onSystemLocationEnabled();
      // It comes with a permission too.
      if (!view().device.connected) connection.connectSoon();
    },
    systemLocationDisabled: requirements.onSystemLocationDisabled,
    serviceConnected: requirements.onServiceConnected,
    serviceDisconnected: requirements.onServiceDisconnected,
    notificationOnlineStatus: reports.onOnlineStatusNotify,
    notificationGetDeviceState: () => undefined,
    notificationVendorResponse: vendorReports.vendorResponse,
    switchedByOthers: states.switchedByOthers,
    lampsToldByOthers: states.toldByOthers,
    lampOverheard: states.overheard,
    lampAsked: states.askedBeside,
    notificationDataGetOnOff: reports.onDataGetOnOffNotify,
    notificationDataGetLevel: reports.onDataGetMiscNotify,
    notificationDataGetLightness: reports.onDataGetMiscNotify,
    notificationDataGetCtl: reports.onDataGetMiscNotify,
    notificationDataGetTemp: reports.onDataGetMiscNotify,
    notificationDataGetVersion: vendorReports.onDataGetVersionNotify,
    notificationDataGetMeshOtaProgress: updates.onDataGetMeshOtaProgressNotify,
    notificationDataGetMeshOtaApplyStatus: updates.onDataGetMeshOtaApplyStatusNotify,
    notificationDataGetMeshOtaFirmwareDistributionStatus: updates.onDataGetMeshOtaFirmwareDistributionStatusNotify,
    notificationDataGetOtaState: updates.onDataGetOtaStateNotify,
    notificationDataSetOtaModeRes: updates.onDataSetOtaModeResNotify,
    deviceStatusLogin: link.onDeviceStatusLogin,
    deviceStatusLogout: link.onDeviceStatusLogout,
    deviceStatusErrorAndroidN: createNoLink(context, phoneAddress),
    deviceStatusUpdateMeshCompleted: claims.onDeviceStatusUpdateMeshCompleted,
    deviceStatusUpdatingMesh: claims.onDeviceStatusUpdatingMesh,
    deviceStatusOtaMasterProgress: updates.onDeviceStatusOtaMasterProgress,
    deviceStatusOtaMasterComplete: updates.onDeviceStatusOtaMasterComplete,
    deviceStatusOtaMasterFail: updates.onDeviceStatusOtaMasterFail,
    scanLocationDevice: scans.onLeScan,
    leScan: scans.onLeScan,
    // A scan that completed and one that ran into its timeout both end the refresh, so that nobody
    // waits for it any longer.
    leScanCompleted: () => actions.setRefreshCompleted(true),
    leScanTimeout: () => actions.setRefreshCompleted(true),
    meshOffline: () => log.warn('onMeshOffline'),
    saveOrUpdateJS(news) {
      sequenceNumbers.saveOrUpdateJS(news);
      // Without a link it comes when the mesh was handed over anew, which ends every search.
      if (!view().device.connected) connection.connectSoon();
    },
  });

  // The listeners go first, so that whatever the driver reports while it is being destroyed
  // reaches no handler. The first driver has no predecessor, hence the undefined.
  function retire(driver: MeshModule | undefined): void {
    if (!driver) return;
    listen(driver, 'removeListener', handlers);
    driver.doDestroy();
    endOrders(driver);
  }

  // The old driver is retired before the new one is heard, so the handlers never serve two.
  // Listeners, states and the permission flag are in place before doInit(), which may already
  // report something.
  function switchMeshModule(before: MeshModule | undefined, driver: MeshModule): void {
    retire(before);
    listen(driver, 'addListener', handlers);
    states.serve(driver, connection);
    // The user is told first what the permission is for.
    if ('manuallyRequestLocationPermissions' in driver) driver.manuallyRequestLocationPermissions = true;
    driver.doInit();
  }

  // Compares two snapshots and mostly acts on the step from one to the other, not on a value that
  // merely lasts. Its own dispatches do not change "now": what they bring about is seen by a
  // nested call of look().
  function follow(before: DeviceState, now: DeviceState): void {
    // Only a changed number of networks counts. From 0 to 2 a driver is chosen, a renamed network
    // changes nothing, and an empty list leaves the driver as it is.
    if (now.ndata.length && now.ndata.length !== before.ndata.length) chooseDriver();
    if (now.meshModule && now.meshModule !== before.meshModule) switchMeshModule(before.meshModule, now.meshModule);
    // The flag is a request for one reconnection, and is taken back at once so that the next
    // request is a step from false to true again. With a link, idleMode() drops it, and the search
    // starts when "connected" falls. Without one, no such step would come, so the search starts
    // here.
    if (now.reconnect && !before.reconnect) {
      actions.setReconnect(false);
      if (now.connected) now.meshModule?.idleMode({disconnect: true, leavesScan: true});
      else connection.connectSoon();
    }
    if (before.connected && !now.connected) connection.connectSoon();
    if (now.gotDataFromServer && !before.gotDataFromServer) void debts.pay();
    if (hasRadio(before) && !hasRadio(now)) void beacon.stop();
    // The radio is free again, as when claiming ends or Bluetooth is switched on. With a link
    // still standing there is nothing to search for.
    if (hasRadio(now) && !hasRadio(before) && !now.connected) connection.connectSoon();
    if (before.bluetoothEnabled && !now.bluetoothEnabled && now.meshModule) ordersOf(now.meshModule).end();
    // Both are called at each change of the device state, whatever it was, so they have to return
    // quickly when there is nothing to do.
    removals.follow();
    lateMembers.follow();
    // A lamp was called unclaimed, and only its answer can tell.
    if (now.connected && !now.meshConfiging && asideIn(now) > asideIn(before)) states.askAll();
    // Claims need the radio for themselves.
    if (now.meshModule) ordersOf(now.meshModule).setLinked(now.connected && !now.meshConfiging, now.connectMeshAddress);
    // Code below this line runs only when the switch of the cadence has changed; a step for other
    // changes belongs above it.
    if (before.sceneCadenceOn === now.sceneCadenceOn) return;
    if (now.sceneCadenceOn) {
      void cadence.startCadence();
      keepAwake.activate(CADENCE_TAG);
    } else {
      void cadence.stopCadence();
      keepAwake.deactivate(CADENCE_TAG);
    }
  }

  // What stands in the store already counts as news.
  let known: DeviceState = {
    ...store.getState().device,
    ndata: [],
    meshModule: undefined,
    reconnect: false,
    sceneCadenceOn: false,
  };
  // "known" moves on before follow() runs. Say the state goes from A to B, and follow(A, B)
  // dispatches something that makes it C: the nested call compares B with C and finishes, then the
  // outer one goes on with B. Were "known" set afterwards, the nested call would see the step from
  // A to B again.
  function look(): void {
    const before = known;
    known = store.getState().device;
    // An action dispatched in between has its own turn, and leaves nothing for this one to see twice.
    if (known !== before) follow(before, known);
  }

  // Subscribed before the first look() below, so that what this look dispatches is followed as
  // well.
  const stopLooking = store.subscribe(look);
  const endGone = followGoneNetwork({getState: store.getState, actions});
  // While the link rests nobody searches for it; the search is taken up when the rest ends, unless
  // there is a link by then.
  const endLinkRest = linkRest.onEnd(() => view().device.connected || connection.connectSoon());
  const endAppState = phone.onAppState((state) => {
    away.follow(state);
    removals.follow();
    // The system may end an app that is away.
    if (state !== 'active') void saveCfg();
  });
  look();
  startSaving();
  // gotDataFromServer was copied into "known" as it stood, so a value that was true from the
  // beginning makes no step in follow(). Debts from an earlier run are therefore paid here.
  void debts.pay();

  return {
    saveCfg,
    // The subscription ends first: otherwise the last dispatch below, which sets "connected" to
    // false, would make follow() start a new search. The driver is retired after the parts that
    // may still use it.
    end(): void {
      stopLooking();
      endAppState();
      endLinkRest();
      removals.end();
      endGone();
      timers.end();
      away.end();
      void beacon.end();
      retire(view().device.meshModule);
      // Nobody hears the end of the link any more.
      if (view().device.connected) actions.setMeshConnectStatus({connected: false});
    },
  };
}
