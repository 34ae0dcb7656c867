import {useFocusEffect} from '@react-navigation/native';
import {useCallback, useEffect} from 'react';
import {useSelector} from 'react-redux';
import {takeRadio} from '../../../mesh/holdRadio';
import type {ScreenProps} from '../../../shell/routeTable';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {useClaimContext} from './useClaimContext';

/** A page that claims devices has the radio for as long as it is open, and closes where no mesh can take them in. */
export function useClaimPage({goBack}: Pick<ScreenProps['navigation'], 'goBack'>) {
  const context = useClaimContext();
  const hasMesh = useSelector(({device}: RootState) => !!currentMesh(device)?.sn);
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);

  useEffect(() => {
    const {actions, view} = context;
    return takeRadio({actions, driver: view().device.meshModule, newcomer: ''}).giveBack;
  }, [context]);
  useFocusEffect(
    useCallback(() => {
      if (hasMesh) return;
      say('PleaseAddMeshFirst');
      goBack();
    }, [hasMesh, goBack]),
  );
  return {context, isReady: hasMesh && isBluetoothOn, isBluetoothOn};
}
