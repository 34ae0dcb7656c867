// Networks by their gateways: a press opens one and leads back; that of the open one can be drawn aside to delete its gateway.

import {useMemo} from 'react';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {MeshConfig, MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {List, Screen, SwipeRow} from '../../../shell/widgets';
import {gatewaysInUse} from '../../../store/cloudFlags';
import {currentMesh, listedMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {deleteGateway} from '../manage/deleteGateway';
import {NetworkRow} from '../manage/NetworkRow';
import {useNetworks} from '../manage/useNetworks';

const listState = ({device}: RootState) => ({ndata: device.ndata, meshSn: currentMesh(device)?.sn});

export const LayoutComponent = ({navigation}: {navigation: {goBack(): void}}) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {ndata, meshSn} = useSelector(listState, shallowEqual);
  const meshs = useMemo(() => listedMeshes(ndata), [ndata]);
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

  return (
    <Screen title={t('MeshList')} onBack={navigation.goBack}>
      <List
        rows
        underTabBar
        items={meshs}
        keyOf={({id}) => String(id)}
        draw={draw}
        empty={{picture: 'man-add-mesh', button: {label: t('AddMesh'), onPress: networks.showModalCreateMeshName}}}
      />
      {networks.dialog}
    </Screen>
  );
};
