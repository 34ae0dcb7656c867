import type {MeshModuleDevice} from '../../common/meshModule';
import {device as phone} from '../../platform/device';
import type {AppState} from '../../platform/device/types';
import type {StackDevice} from '../../platform/meshStack/types';
import {hexString2ByteArray} from '../../utils/hex';
import {LOG} from '../../utils/log';
import {type Core, NO_KEY} from './core';

export function toStackDevice({dhmKey, nodeInfo, ...device}: MeshModuleDevice): StackDevice {
  let info: number[] | undefined;
  return {
    ...device,
    dhmKey: hexString2ByteArray(dhmKey ?? ''),
    // Long, and needed of few.
    get nodeInfo() {
      info ??= hexString2ByteArray(nodeInfo ?? '');
      return info;
    },
  };
}

/**
 * The stack reports its sequence number now and then, and the app may end before a report is stored. Nodes take a
 * message with a number used before for a replay, while a gap is nothing to them: so the stack starts this far ahead.
 */
const UNREPORTED_SNOS = 1024;
/** 24 bits on the air; numbers begin anew with the next IV index, never before */
const LAST_SNO = 0xffffff;

const aheadOf = (sno: number) => Math.min(sno + UNREPORTED_SNOS, LAST_SNO);

/** Starts and stops the stack, and tells it of the mesh. */
export function lifecycle({driver, stack, queue, questions}: Core) {
  let endAppState: (() => void) | undefined;
  /** asked to start while there was no mesh yet */
  let isStartDue = false;
  /** The mesh that the stack works in, and the phone's address there. It is handed over anew also when only its devices have changed. */
  let open: {netKey?: string; address?: number} = {};

  const isOpen = () => driver.netKey === open.netKey && driver.meshAddressOfApp === open.address;
  const noteOpen = () => {
    open = {netKey: driver.netKey, address: driver.meshAddressOfApp};
  };
  const hasKeys = () => driver.netKey !== NO_KEY && driver.appKey !== NO_KEY;
  const mesh = () =>
    [
      driver.netKey,
      driver.appKey,
      driver.meshAddressOfApp,
      driver.devices.map(toStackDevice),
      isOpen() ? driver.provisionerSno : aheadOf(driver.provisionerSno),
      driver.provisionerIvIndex,
    ] as const;

  function end() {
    endAppState?.();
    endAppState = undefined;
    queue.close();
    questions.end(new Error('The mesh driver has stopped.'));
  }

  /** The switch may have been pressed while the app was away. */
  const _handleAppStateChange = (state: AppState) => {
    if (state === 'active') driver.checkSystemLocation();
  };

  return {
    _handleAppStateChange,

    doInit(): void {
      isStartDue = !hasKeys();
      if (isStartDue) {
        LOG.extend('MESH').error('The mesh stack is not started: the mesh has no keys yet.');
        return;
      }
      end();
      endAppState = phone.onAppState(_handleAppStateChange);
      open = {};
      stack.doInit(...mesh(), driver.extendBearerMode);
      noteOpen();
      driver.DELAY_MS_COMMAND = stack.getCommandsQueueIntervalMs();
      queue.open();
    },

    doDestroy(): void {
      isStartDue = false;
      end();
      stack.doDestroy();
    },

    replaceMeshSetting(): void {
      if (isStartDue) driver.doInit();
      if (isStartDue || !hasKeys()) return;
      if (driver.netKey !== open.netKey) {
        // What waits was meant for the lamps of the mesh before.
        queue.clear('is canceled: another mesh is open');
        stack.clearCommandQueue();
      }
      stack.replaceMeshSetting6(...mesh());
      noteOpen();
    },

    removeDeviceByMesh(meshAddress: number): boolean {
      const at = driver.devices.findIndex((device) => device.meshAddress === meshAddress);
      if (at >= 0) driver.devices.splice(at, 1);
      return at >= 0;
    },
  };
}
