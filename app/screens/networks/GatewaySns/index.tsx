// Networks by their gateways: a press opens one and leads back; that of the open one can be drawn aside to delete its gateway.

import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {MeshConfig, MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {SwipeRow} from '../../../shell/widgets';
import {gatewaysInUse} from '../../../store/cloudFlags';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {deleteGateway} from '../manage/deleteGateway';
import {NetworkRow} from '../manage/NetworkRow';
import {NetworksPage} from '../manage/NetworksPage';
import {useNetworks} from '../manage/useNetworks';

export const LayoutComponent = ({navigation}: {navigation: {goBack(): void}}) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const meshSn = useSelector(({device}: RootState) => currentMesh(device)?.sn);
  const networks = useNetworks({inList: true});

  const choose = async (sn: string) => {
    await networks.selectMeshNetwork(sn);
    if (currentMesh(getState().device)?.sn !== sn) return;
    say('MeshSettingUpdated');
    navigation.goBack();
  };
  const removeGateway = (gateway: MeshNode) => deleteGateway({getState, actions}, gateway);

  const draw = (mesh: MeshConfig) => {
    const {sn = ''} = mesh;
    const isOpen = sn === meshSn;
    const [gateway] = gatewaysInUse(mesh);
    const isOpening = networks.wished === sn && !isOpen;
    const row = <NetworkRow mesh={mesh} isOpen={isOpen} isOpening={isOpening} onPress={() => choose(sn)} />;
    if (!isOpen || !gateway) return row;
    const action = {label: `${t('Delete')}, ${gateway.m}`, onPress: () => removeGateway(gateway)};
    return <SwipeRow left={action}>{row}</SwipeRow>;
  };

  return <NetworksPage networks={networks} onBack={navigation.goBack} draw={draw} />;
};
