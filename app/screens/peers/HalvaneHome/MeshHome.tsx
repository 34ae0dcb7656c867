// The same home where there is an account, and lamps that the phone reaches itself.

import {useEffect, useState} from 'react';
import {useSelector, useStore} from 'react-redux';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import type {ProgramList} from '../../../common/records';
import {t} from '../../../configs/t';
import {keepAwake} from '../../../platform/keepAwake';
import type {InNavigator} from '../../../shell/drawer/drawerButton';
import {Screen} from '../../../shell/widgets';
import {StateLine} from '../../../shell/widgets/StateLine';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {EmptyHome, useCloudData} from '../../home';
import {createControl} from '../../scenes';
import {BusHome} from '../home/BusHome';
import type {LampCommand} from '../home/busCommands';

export interface HomeProps {
  navigation: InNavigator & {navigate(route: 'MeshSetting' | 'TabNodes'): void};
}

const WHITE = {h: 0, s: 0, v: 1};
const numberOf = ({b_program_parts: [part]}: ProgramList) => part?.m;

function commandsOf(getState: () => RootState) {
  const control = createControl(getState);
  return (command: LampCommand): void => {
    if (command.name === 'changePower') control.changePower(command.value === 1);
    else if (command.name === 'changeBrightness') control.changeBrightness(command.value);
    else control.changeScene(command.scene, WHITE);
  };
}

export const MeshHome = ({navigation}: HomeProps) => {
  const {getState} = useStore<RootState>();
  const mesh = useSelector(({device}: RootState) => currentMesh(device));
  const isConnected = useSelector(({device}: RootState) => device.connected);
  const cloud = useCloudData();
  const [send] = useState(() => commandsOf(getState));
  useEffect(() => keepAwake.activate('home'), []);

  if (!mesh || !nodesOf(mesh).some(isValid)) {
    return (
      <Screen name={t('Dimming')}>
        <EmptyHome {...{cloud, navigation}} />
      </Screen>
    );
  }
  return (
    <BusHome
      title={mesh.c_client_config.name}
      left={{image: 'cog-outline', label: t('Setting'), onPress: () => navigation.navigate('MeshSetting')}}
      gateways={[]}
      send={send}
      numberOf={numberOf}
      nameWidth={7}
      hasSlider
      notices={!isConnected && <StateLine text={t('Connecting')} />}
    />
  );
};
