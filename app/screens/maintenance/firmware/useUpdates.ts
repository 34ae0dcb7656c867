import {useEffect, useRef, useState} from 'react';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {RootState} from '../../../store/rootReducer';
import {createUpdates, type ListedUpdate, type Updates} from './updates';

/** For as long as the page or dialog is open. `mac`: the one device that it is about, looked for whenever Bluetooth is on */
export function useUpdates(mac?: string) {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const [devices, setDevices] = useState<readonly ListedUpdate[]>([]);
  const updates = useRef<Updates>(undefined);
  useEffect(() => {
    const made = createUpdates({getState, actions, mac, changed: setDevices});
    updates.current = made;
    return made.close;
  }, [getState, actions, mac]);
  useEffect(() => {
    if (!isBluetoothOn) return;
    if (mac) void updates.current?.look(mac);
    else updates.current?.takeUnfinished();
  }, [mac, isBluetoothOn]);
  return {devices, updates, isBluetoothOn};
}
