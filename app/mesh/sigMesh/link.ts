/*
 * Hands calls on to the stack, adding defaults where the caller gives none, and updates the driver
 * fields that belong to them. Only postConnected has a sequence of its own: it sends a reminder to
 * everybody, waits for one command interval, and then asks questions that depend on the type it is
 * given.
 */
import type {MeshModule} from '../../common/meshModule';
import type {StackEvent, StackHandler} from '../../platform/meshStack/types';
import {sleepMs} from '../../utils/timing';
import {lightStringOpcodes, meshOpcodes} from '../opcodes';
import type {Core} from './core';
import {isLightString} from './lightStringNodes';

const SCAN_SECONDS = 15;

/** Bluetooth, location, scans and the connection into the mesh: the stack does it all and reports by events. */
export function link({driver, stack}: Core) {
  /** Once: an old lamp on the way takes half a second for each message, and whoever has just come wants to press. */
  const tellAll = (opcode: number, immediate = false) =>
    driver.sendCommand({opcode, meshAddress: driver.defaultAllGroupAddress, valueArray: [], immediate, isOnce: true});
  // Unlike tellAll this names the reply it expects and returns a promise, which postConnected
  // awaits.
  const askAll = (opcode: number, rspOpcode: number, immediate: boolean) =>
    driver.sendCommandRsp({
      opcode,
      meshAddress: driver.defaultAllGroupAddress,
      valueArray: [],
      rspOpcode,
      immediate,
    });

  return {
    addListener: <E extends StackEvent>(event: E, handler: StackHandler<E>) => stack.addListener(event, handler),
    removeListener: <E extends StackEvent>(event: E, handler: StackHandler<E>) => stack.removeListener(event, handler),

    doInitAfterCheckPermissions: () => stack.doInitAfterCheckPermissions(),
    isLocationPermissionsGranted: () => stack.isLocationPermissionsGranted(),
    isSystemLocationEnabled: () => stack.isSystemLocationEnabled(),
    enableBluetooth: () => stack.enableBluetooth(),
    checkSystemLocation: () => stack.checkSystemLocation(),
    enableSystemLocation: () => stack.enableSystemLocation(),
    requestLocationPermissions: () => stack.requestLocationPermissions(),
    // The mode is kept in the driver as well, since doInit passes it on at the next start; without
    // an argument the kept mode is applied again.
    resetExtendBearerMode(mode = driver.extendBearerMode): void {
      driver.extendBearerMode = mode;
      stack.resetExtendBearerMode(mode);
    },

    notModeAutoConnectMesh: () => stack.notModeAutoConnectMesh(),
    /** The stack has the keys already. */
    autoConnect: ({searchMs}: Parameters<MeshModule['autoConnect']>[0] = {}) => stack.autoConnect(searchMs),
    /** The stack reports by itself. */
    autoRefreshNotify: () => undefined,
    idleMode: ({disconnect, leavesScan, newcomer}: Parameters<MeshModule['idleMode']>[0]) =>
      stack.idleMode(disconnect, leavesScan, newcomer),
    startScan({timeoutSeconds = SCAN_SECONDS, isSingleNode = false}: Parameters<MeshModule['startScan']>[0]) {
      driver.isClaiming = false;
      return stack.startScan(timeoutSeconds, isSingleNode);
    },

    /** Lets every node show itself, then learns its state. */
    async postConnected({
      type,
      immediate = false,
    }: Parameters<NonNullable<MeshModule['postConnected']>>[0]): Promise<void> {
      driver.lastSceneSyncMeshAddress = undefined;
      // Not awaited, as no reply is expected. The pause after it, which doInit takes from the
      // stack's interval between commands, keeps the questions from following at once.
      tellAll(lightStringOpcodes.VD_LIGHT_REMIND);
      await sleepMs(driver.DELAY_MS_COMMAND);
      // Strings tell their state in answer to a single question, so those for lamps are left out.
      if (isLightString(driver, type)) {
        await askAll(lightStringOpcodes.VD_LIGHT_POST_CONNECT, lightStringOpcodes.VD_LIGHT_ONOFF_STATUS, immediate);
        return;
      }
      if (driver.hasOnlineStatusNotifyRaw) return;
      // One after the other: the second question goes out once the first has been answered; a
      // failure of the first skips it and reaches the caller.
      await askAll(meshOpcodes.G_ONOFF_GET, meshOpcodes.G_ONOFF_STATUS, immediate);
      await askAll(meshOpcodes.LIGHT_CTL_GET, meshOpcodes.LIGHT_CTL_STATUS, immediate);
    },
  };
}
