/*
 * Ties a device log to the life of a React component. An effect makes the log, which reports each
 * change through `setState`, and the caller gets that state along with a ref for its commands.
 * When the target changes or the component goes, the log is closed, and for a new target another
 * one is made.
 */
import {useEffect, useRef, useState} from 'react';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {createDeviceLog, type DeviceLogOptions, type DeviceLogState} from './deviceLog';

/**
 * Drawn until the log first reports. It counts as refreshing, so a page doesn't begin as if a
 * search had ended with nothing.
 */
const unseen: DeviceLogState = {
  mode: 'scan',
  isScanning: false,
  refreshing: true,
  peripherals: [],
  connectedId: '',
  gattLogs: [],
  hasFailed: false,
  sharing: false,
};

/** For as long as the page or dialog is open. */
export function useDeviceLog(target: Pick<DeviceLogOptions, 'mac' | 'noEnableGattOfDevice' | 'isByHand'>) {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const [state, setState] = useState(unseen);
  // Empty until the effect has run, hence the `?.` at the callers.
  const deviceLog = useRef<ReturnType<typeof createDeviceLog>>(undefined);
  const {mac, noEnableGattOfDevice, isByHand} = target;
  useEffect(() => {
    const made = createDeviceLog({
      mac,
      noEnableGattOfDevice,
      isByHand,
      // `view` and `keys` are functions, so the store is read when they are called, while
      // `userPhone` is fixed when the log is made.
      view: () => viewOf(getState()),
      actions,
      userPhone: getState().localPersistence.userPhone,
      keys: () => getState().utils.appBaseCfg,
      changed: setState,
    });
    deviceLog.current = made;
    // Cleanup can't wait for the farewell to the device. `close` first marks the log as over, so
    // no state is set while the rest of it runs.
    return () => void made.close();
  }, [mac, noEnableGattOfDevice, isByHand, actions, getState]);
  return {state, deviceLog};
}
