// Networks by their gateways: a press opens one and leads back; that of the open one can be drawn aside to delete its gateway.

import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {networkKey} from '../../../common/networkKey';
import type {MeshConfig, MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {SwipeRow} from '../../../shell/widgets';
import {gatewaysInUse} from '../../../store/cloudFlags';
import {currentNetwork} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {deleteGateway} from '../manage/deleteGateway';
import {NetworkRow} from '../manage/NetworkRow';
import {NetworksPage} from '../manage/NetworksPage';
import {useNetworks} from '../manage/useNetworks';

export const LayoutComponent = ({navigation}: {navigation: {goBack(): void}}) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  // Subscribed to, so the rows are drawn anew when another network is opened.
  const open = useSelector(({device}: RootState) => currentNetwork(device));
  const networks = useNetworks({inList: true});

  const choose = (key: string) => {
    void networks.selectMeshNetwork(key);
    // The selection is not awaited, so this looks at once whether the store already has the new
    // network. The store has to be asked directly, since open still holds the value of the last
    // render. If the key differs, the page stays without a message.
    if (currentNetwork(getState().device) !== key) return;
    say('MeshSettingUpdated');
    navigation.goBack();
  };
  const removeGateway = (gateway: MeshNode) => deleteGateway({getState, actions}, gateway);

  const draw = (mesh: MeshConfig) => {
    const key = networkKey(mesh);
    const isOpen = key === open;
    // Only the first gateway in use is offered for deletion, even if the network has several.
    const [gateway] = gatewaysInUse(mesh);
    const row = <NetworkRow mesh={mesh} isOpen={isOpen} onPress={() => choose(key)} />;
    // Of three networks that each have a gateway, only the open one gets the swipe; the other two
    // stay plain rows, as does an open network without a gateway.
    if (!isOpen || !gateway) return row;
    const action = {label: `${t('Delete')}, ${gateway.m}`, onPress: () => removeGateway(gateway)};
    return <SwipeRow left={action}>{row}</SwipeRow>;
  };

  return <NetworksPage networks={networks} onBack={navigation.goBack} draw={draw} />;
};
