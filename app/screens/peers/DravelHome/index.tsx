// The same home for radio buses. It wants the phone in the mesh, and leads to the scenes of whatever is chosen.

import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {peerGatewaysOf} from '../../../common/busNodes';
import type {MeshNode, ProgramList} from '../../../common/records';
import {t} from '../../../configs/t';
import {drawerAround, drawerButton, type InNavigator} from '../../../shell/drawer/drawerButton';
import {Menu} from '../../../shell/widgets';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {BusHome, type BusHomeProps} from '../home/BusHome';
import {radioCommands} from '../home/busCommands';
import {useBuses} from '../home/useBuses';

const numberOf = ({b_program_parts: [part]}: ProgramList) => part?.m;

interface HomeProps {
  navigation: InNavigator & {
    navigate(route: 'CrenviaGateways' | 'MeshSetting' | 'QrCodeUser' | 'TextileThreads'): void;
    navigate(route: 'QRCodes', params: {isShareSetting: true}): void;
    navigate(route: 'HalvaneScene', params: {nodeSelected?: MeshNode}): void;
  };
}

export const LayoutComponent = ({navigation}: HomeProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const mesh = useSelector(({device}: RootState) => currentMesh(device));
  const isConnected = useSelector(({device}: RootState) => device.connected);
  const send = useBuses({gateways: peerGatewaysOf(mesh), commands: radioCommands});

  const toScene: BusHomeProps['onLamps'] = ({hasNode, hasGroup, hasMembers}) => {
    if (hasNode || hasMembers) navigation.navigate('HalvaneScene', {nodeSelected: getState().device.nodeSelected});
    else if (hasGroup) actions.toast(t('PleaseAddDevicesFirst'));
  };

  return (
    <BusHome
      title={t(isConnected ? 'Connected' : 'Disconnected')}
      left={
        drawerAround(navigation)
          ? drawerButton(navigation)
          : {image: 'cog-outline', label: t('Setting'), onPress: () => navigation.navigate('MeshSetting')}
      }
      right={
        <Menu
          label={t('More')}
          items={[
            {
              text: t('Scan'),
              icon: 'qrcode-scan',
              onPress: () => navigation.navigate('QRCodes', {isShareSetting: true}),
            },
            {text: t('Share'), icon: 'share-variant-outline', onPress: () => navigation.navigate('QrCodeUser')},
            {text: t('Threads'), icon: 'send', onPress: () => navigation.navigate('TextileThreads')},
          ]}
        />
      }
      send={send}
      toGateways={() => navigation.navigate('CrenviaGateways')}
      numberOf={numberOf}
      hasSlider
      onLamps={toScene}
    />
  );
};
