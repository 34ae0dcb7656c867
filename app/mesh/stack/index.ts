// A Bluetooth mesh stack over the phone's own Bluetooth: provisioner, configuration client and node behind a GATT proxy,
// after the Mesh Profile and Mesh Model specifications 1.0.1.

import {equalBytes} from '@noble/ciphers/utils.js';
import type {BleCentral} from '../../platform/bleCentral/types';
import {device as phone} from '../../platform/device';
import type {MeshStack} from '../../platform/meshStack/types';
import type {Permission, Permissions} from '../../platform/permissions/types';
import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {randomFrom} from '../../utils/randomValues';
import type {NoteStore} from './claimNotes';
import {createLights, createTemperatures} from './lights';
import {createLostKeys} from './lostKeys';
import {createPresence} from './presence';
import {createProxy} from './proxy';
import {createReports} from './reports';
import {createScan} from './scan';
import {createSchedule} from './schedule';
import {createSearch, type Wake} from './search';
import {createSession} from './session';
import {createMembership} from './stackMembership';

const log = LOG.extend('MESH');
/**
 * As `answerOpcode` this makes `sendCommand` send without waiting for any reply.
 */
const NO_ANSWER = -1;
/**
 * As the position of the transaction number: the message carries none, and its parameters go out
 * as they are.
 */
const NO_TID = -1;
/**
 * Android API level from which scanning and connecting have permissions of their own; below it a
 * scan needs the location permission.
 */
const NEARBY_DEVICES_SINCE = 31;
/** Nodes take a message that is said again within this time for the same one. */
const SAME_MS = 6000;

export interface StackPorts {
  central: BleCentral;
  permissions: Permissions;
  /** whether the phone tells of devices around it, which old phones do only with their location on */
  location: {isOn(): Promise<boolean>; switchOn(): Promise<unknown>};
  notes: NoteStore;
  wake?: Wake;
  /** The app counts on hearing who is there. */
  tellsPresence?: boolean;
}

/** What the standard has no messages for ends at once, and never looks as if it went on. */
const notServed = (what: string) => Promise.reject(new Error(`Bluetooth mesh does not serve this: ${what}.`));

/**
 * The parts refer to each other: `proxy` asks `membership`, and `membership` tells `lostKeys`,
 * which are both made further down. This works as long as those callbacks run only after this
 * function has got past their declarations; called while the parts are being made, they would
 * throw.
 */
export function createMeshStack({central, permissions, location, notes, wake, tellsPresence}: StackPorts): MeshStack {
  const session = createSession(central);
  const {events, queue, after} = session;
  const search = createSearch(session, wake);
  const proxy = createProxy(session, search, () => !membership.isChanging());
  const scan = createScan(session);
  const temperatures = createTemperatures(session);
  createReports(session, temperatures);
  if (tellsPresence) createPresence(session);

  // Anywhere, or nodes would take the first command after a start for the last one before it.
  let tid = randomFrom(0, 0xff);
  let lastCommand = {text: '', at: 0, tid: 0};
  // Counts in one byte, so 255 is followed by 0. The lights draw from the same counter as the
  // commands here.
  const nextTid = () => {
    tid = (tid + 1) & 0xff;
    return tid;
  };

  let isServing = false;
  let isPermitted = false;
  let isLocationOn = true;
  // Undefined until the phone has told a definite state, which counts neither as on nor as off.
  let isBluetoothOn: boolean | undefined;
  // While this is set, `doInit` does not tell the app about the location; the next flag likewise
  // keeps it from starting the service.
  let manuallyCheckSystemLocation = false;
  let manuallyRequestLocationPermissions = false;
  let ends: (() => void)[] = [];

  const needed = (): Permission[] =>
    phone.facts.apiLevel >= NEARBY_DEVICES_SINCE ? ['bluetoothScan', 'bluetoothConnect'] : ['fineLocation'];

  /** The door is asked at once, the phone answers later: the last answer is kept. */
  async function lookAround(): Promise<void> {
    // One refusal is enough to count as not permitted. The getters below answer from these two
    // variables without waiting, so they are only as fresh as the last look.
    const answers = await Promise.all(needed().map((permission) => permissions.check(permission)));
    isPermitted = answers.every(Boolean);
    isLocationOn = await location.isOn();
  }
  const tellLocation = () => events.emit(isLocationOn ? 'systemLocationEnabled' : 'systemLocationDisabled');
  // Without usable keys the answers are still kept, but the app hears nothing of them.
  const checkLocation = () =>
    void lookAround()
      .then(() => session.mesh() && tellLocation())
      .catch((error) => log.warn('The phone does not tell what it permits:', error));

  const tellBluetooth = () => events.emit(isBluetoothOn ? 'bluetoothEnabled' : 'bluetoothDisabled');
  function watchBluetooth(): void {
    ends.push(
      central.onState((state) => {
        const isOn = state === 'on';
        // An unknown state changes nothing, and a repeated one is not told twice. The first
        // definite state always differs from undefined, so it gets through.
        if (state === 'unknown' || isOn === isBluetoothOn) return;
        isBluetoothOn = isOn;
        if (isServing) tellBluetooth();
        if (isOn) return;
        // With Bluetooth off, attempts at a link are given up before the link itself is dropped.
        proxy.giveUp();
        void proxy.drop();
      }),
    );
  }

  function serve(): void {
    // May be called again at any time: it does nothing while already serving, or until both
    // permission and keys are there.
    if (isServing || !isPermitted || !session.mesh()) return;
    isServing = true;
    watchBluetooth();
    // Put off until the caller has finished, so that `doInit` or a listener is not interrupted by
    // these events.
    after(0, () => {
      events.emit('serviceConnected');
      if (isBluetoothOn !== undefined) tellBluetooth();
      session.numbers.report();
    });
  }

  /** Keys that are none are told of, and never shown. */
  function setMesh(mesh: Parameters<typeof session.setMesh>[0]): void {
    // Remembered before the change, to tell another network from new settings of the same one.
    const before = session.mesh()?.network.netKey;
    try {
      session.setMesh(mesh);
    } catch (error) {
      // Only the text of the error is logged, and the method ends here: no link is left and no
      // earlier claims are looked through.
      log.error('The mesh stack has no usable keys:', error instanceof Error ? error.message : '');
      return;
    }
    const now = session.mesh()?.network.netKey;
    // The link belongs to the old network. With the first keys, or with the same key given again,
    // there is nothing to leave.
    if (before && now && !equalBytes(before, now)) proxy.leave();
    membership.lookForLost().catch((error) => log.warn('Earlier claims were not looked through:', error));
  }

  const membership = createMembership(session, {
    proxy,
    search,
    scan,
    store: notes,
    wake,
    joined: (device) => lostKeys.given(device),
  });
  const lostKeys = createLostKeys(session, membership.isChanging);
  events.add('deviceStatusLogin', membership.linked);

  /** The same command again soon keeps its transaction number, else a lamp would fade twice. */
  function withTid(opcode: number, address: number, params: number[], position: number): number[] {
    // Each value is cut to a byte: -1 becomes 255, and 256 becomes 0.
    const values = params.map((value) => value & 0xff);
    if (position === NO_TID) return values;
    // Fills the gap up to the transaction number: one parameter and position 3 give two zeros,
    // then the number as the fourth byte.
    while (values.length < position) values.push(0);
    // Put together before the number goes in, otherwise no two commands would ever look the same.
    const text = `${opcode} ${address} ${values.join()}`;
    const isAgain = text === lastCommand.text && uptime() - lastCommand.at < SAME_MS;
    // The time is renewed with each repetition, so the same command at 0, 5 and 10 seconds keeps
    // one number throughout. Only the last command is remembered: another one in between makes the
    // first count as new.
    lastCommand = {text, at: uptime(), tid: isAgain ? lastCommand.tid : nextTid()};
    values[position] = lastCommand.tid;
    return values;
  }

  // The transaction number is chosen once, before the session takes over, so all retries of one
  // call carry the same.
  const sendCommandRsp: MeshStack['sendCommandRsp'] = (
    opcode,
    to,
    params,
    answerOpcode,
    relayTimes,
    retries,
    tidPosition,
    isImmediate,
  ) =>
    session.ask({
      to,
      opcode,
      params: withTid(opcode, to, params, tidPosition),
      answerOpcode,
      answers: relayTimes,
      retries,
      isQueued: true,
      isImmediate,
    });

  return {
    available: true,
    addListener: events.add,
    removeListener: events.remove,

    doInit(...[netKey, appKey, address, devices, sno, ivIndex]) {
      setMesh([netKey, appKey, address, devices, sno, ivIndex]);
      void lookAround()
        .then(() => {
          // The keys may have been refused just before; then there is nothing to serve.
          if (!session.mesh()) return;
          if (!manuallyCheckSystemLocation) tellLocation();
          if (!manuallyRequestLocationPermissions) serve();
        })
        .catch((error) => log.warn('The phone does not tell what it permits:', error));
    },
    replaceMeshSetting6(...mesh) {
      setMesh(mesh);
      // When not serving yet, `serve` reports the numbers itself once it starts.
      if (isServing) session.numbers.report();
    },
    doInitAfterCheckPermissions: serve,
    doDestroy() {
      isServing = false;
      for (const end of ends) end();
      ends = [];
      // Forgotten so that the next start tells the app the state again, even if it is the same as
      // before.
      isBluetoothOn = undefined;
      proxy.end();
      scan.stop();
      session.stop();
    },

    getCommandsQueueIntervalMs: queue.interval,
    setCommandsQueueIntervalMs: queue.setInterval,
    getCommandQueueLength: queue.length,
    clearCommandQueue: session.dropWaiting,
    inTurn: queue.inTurn,
    messageMs: session.messageMs,
    lineMs: session.lineMs,
    sendCommandRsp,
    sendCommand(opcode, address, params, answerOpcode, tidPosition, isImmediate, manner) {
      if (answerOpcode === NO_ANSWER)
        return session.send(address, opcode, withTid(opcode, address, params, tidPosition), {...manner, isImmediate});
      const answer = sendCommandRsp(opcode, address, params, answerOpcode, 0, 2, tidPosition, isImmediate);
      // A missing answer or any other failure becomes false, so callers that only look at the
      // result need no catch.
      return answer.then(
        () => true,
        () => false,
      );
    },

    getManuallyCheckSystemLocation: () => manuallyCheckSystemLocation,
    setManuallyCheckSystemLocation(on) {
      manuallyCheckSystemLocation = on;
    },
    getManuallyRequestLocationPermissions: () => manuallyRequestLocationPermissions,
    setManuallyRequestLocationPermissions(on) {
      manuallyRequestLocationPermissions = on;
    },
    isLocationPermissionsGranted: () => isPermitted,
    isSystemLocationEnabled: () => isLocationOn,
    checkSystemLocation: checkLocation,
    enableSystemLocation: () => void location.switchOn().then(checkLocation, () => undefined),
    // Advertising is asked for along with the rest, but its refusal does not count in
    // `lookAround`. A grant alone does not start the service: that takes
    // `doInitAfterCheckPermissions` or another `doInit`.
    requestLocationPermissions: () =>
      void permissions.requestMultiple([...needed(), 'bluetoothAdvertise']).then(checkLocation, () => undefined),
    enableBluetooth: () => void central.enable().catch(() => undefined),
    resetExtendBearerMode: () => undefined,

    async notModeAutoConnectMesh() {
      proxy.giveUp();
    },
    reach: proxy.reach,
    /** Comes again every few seconds, and disturbs no claim. */
    autoConnect(searchMs) {
      // An unknown Bluetooth state does not hold the attempt back; only a known "off" does.
      if (!membership.isChanging() && isBluetoothOn !== false) proxy.connect(searchMs);
    },
    idleMode(disconnect, leavesScan, newcomer) {
      if (!leavesScan) scan.stop();
      // Whoever wants another link gets the one that is on its way.
      if (!leavesScan || !proxy.isReplacing()) proxy.giveUp();
      // The membership is asked about a newcomer even if no disconnect is wanted. When it keeps
      // the link, the drop is left out and nothing is returned to wait for.
      const isKept = newcomer !== undefined && membership.keepLink(newcomer);
      return disconnect && !isKept ? proxy.drop(leavesScan) : undefined;
    },
    startScan: scan.start,

    ...createLights(session, temperatures, nextTid),
    ...createSchedule(session),
    configNode: membership.configNode,
    stopClaim: membership.stopClaim,
    keepKey: membership.keepKey,
    setNodeGroupAddr: membership.setNodeGroupAddr,

    startOta: () => {
      // The failure is told twice over, as an event for listeners and as a rejection for whoever
      // awaits the call.
      events.emit('deviceStatusOtaMasterFail');
      return notServed('firmware of light strings');
    },
    startMeshOTA: () => {
      after(0, () => events.emit('notificationDataGetMeshOtaFirmwareDistributionStatus', {status: 'fail'}));
    },
    // Nothing to stop, as `startMeshOTA` only reports failure.
    stopMeshOTA: () => undefined,
  };
}
