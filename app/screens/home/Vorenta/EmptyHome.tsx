/*
 * Chooses between three pages while there is no home to show: no answer from the server, loading,
 * or a hint at what to do next. The choice rests on the progress line and failure reported by the
 * cloud data, and on what the store knows of the open network.
 */
import {useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {NoNetwork} from '../../../shell/lostNetworks';
import {useNoAnswer} from '../../../shell/noAnswer';
import {Loading, Message} from '../../../shell/widgets';
import {cloudFlags} from '../../../store/cloudFlags';
import {validMeshes} from '../../../store/device/meshes';
import {openNetwork} from '../../../store/openNetwork';
import type {RootState} from '../../../store/rootReducer';
import type {useCloudData} from './useCloudData';

function nextStep(state: RootState): TextKey {
  const {device} = state;
  // An open network comes first: it lacks devices, so neither switching nor adding a network would
  // help.
  if (openNetwork(state).mesh) return 'PleaseAddDevicesFirst';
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
  // The selector gives a text key, a plain string, so the page is drawn again only when the advice
  // itself changes.
  const title = t(useSelector(nextStep));
  const noAnswer = useNoAnswer(refresh, isRunning);
  const knowledge = useSelector((state: RootState) => openNetwork(state).knowledge);
  // While it is asked again, the page stays.
  if (!line && (hasFailed || (gotData && knowledge === 'unread'))) {
    return <Message picture="no-answer" {...noAnswer} />;
  }
  if (line || !gotData || knowledge === 'coming')
    return <Loading text={t('FetchingDataFromServer')} more={line && `⬆️☁️ ${line}`} />;
  return (
    <NoNetwork
      picture="man-add-mesh"
      title={title}
      button={{label: t('Device'), onPress: () => navigation.navigate('TabNodes')}}
    />
  );
};
