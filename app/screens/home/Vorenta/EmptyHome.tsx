import {useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {NoNetwork} from '../../../shell/lostNetworks';
import {Loading, Message} from '../../../shell/widgets';
import {cloudFlags} from '../../../store/cloudFlags';
import {currentMesh, validMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import type {useCloudData} from './useCloudData';

function nextStep(state: RootState): TextKey {
  const {device} = state;
  if (currentMesh(device)?.sn) return 'PleaseAddDevicesFirst';
  const others = validMeshes(device.ndata, {...device, ...cloudFlags(state)});
  return others.length ? 'PleaseSwitchMeshInDevicePage' : 'PleaseAddMeshInDevicePageFirst';
}

interface EmptyHomeProps {
  cloud: ReturnType<typeof useCloudData>;
  navigation: {navigate(route: 'TabNodes'): void};
}

/** In place of a home while no network is open, or nothing is in it: what is going on, or what to do. */
export const EmptyHome = ({cloud: {line, isRunning, hasFailed, refresh}, navigation}: EmptyHomeProps) => {
  const gotData = useSelector(({device}: RootState) => device.gotDataFromServer);
  const title = t(useSelector(nextStep));
  if (!gotData) return <Loading text={t('FetchingDataFromServer')} more={line && `⬆️☁️ ${line}`} />;
  if (hasFailed) {
    const button = {label: t('Refresh'), onPress: refresh, busy: isRunning};
    return <Message picture="no-answer" title={t('NetworkLinkError')} button={button} />;
  }
  return (
    <NoNetwork
      picture="man-add-mesh"
      title={title}
      button={{label: t('Device'), onPress: () => navigation.navigate('TabNodes')}}
    />
  );
};
