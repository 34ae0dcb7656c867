// All networks of the user: one is opened by a press, named by a long one, and the open one deleted by drawing it aside.

import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {careAboutNoEditable} from '../../../common/meshQueries';
import {networkKey} from '../../../common/networkKey';
import type {MeshConfig, MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {WToast} from '../../../shell/toasts/WToast';
import {SwipeRow} from '../../../shell/widgets';
import {cloudFlags, gatewaysInUse} from '../../../store/cloudFlags';
import {currentNetwork} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {deleteGateway} from '../manage/deleteGateway';
import {NetworkRow, NetworkTool} from '../manage/NetworkRow';
import {NetworksPage} from '../manage/NetworksPage';
import {useNetworks} from '../manage/useNetworks';

const BANNER_MS = 3900;

/**
 * This makes a new object on each call, so it needs the shallowEqual given to useSelector: with
 * the two fields compared, unrelated store changes do not redraw the page.
 */
const listState = (state: RootState) => ({
  open: currentNetwork(state.device),
  isCloudLogin: cloudFlags(state).isCloudLogin,
});

export const LayoutComponent = ({navigation}: {navigation: {goBack(): void}}) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {open, isCloudLogin} = useSelector(listState, shallowEqual);
  const networks = useNetworks({inList: true});

  // The same text serves as the toast and as the label of the cloud icon, which otherwise would
  // say nothing to a screen reader.
  const upload = t('ItWillBeUploadedToCloudAutomaticalllyByAccountLogin');
  const tellOfUpload = () => WToast.show({data: upload, duration: BANNER_MS, backgroundColor: '#666666'});
  const removeGateway = (gateway: MeshNode) => deleteGateway({getState, actions}, gateway);

  // What a row offers depends on its network. One without a cloudId gets the icon that explains
  // the upload, the edit switch shows only where careAboutNoEditable agrees, and the trash icon
  // needs the network to be open and to have a gateway in use.
  const draw = (mesh: MeshConfig) => {
    const key = networkKey(mesh);
    // noEditable is the negative of what the switch shows: when it is true, the row has a lock on
    // the warning ground and counts as unchecked; when false or absent, a pencil and checked.
    const {cloudId, noEditable, c_client_config} = mesh;
    const {name} = c_client_config;
    const isOpen = key === open;
    // Just the first gateway in use can be deleted from here, and the button's label names it by
    // its m.
    const [gateway] = gatewaysInUse(mesh);
    const row = (
      <NetworkRow
        mesh={mesh}
        isOpen={isOpen}
        onPress={() => networks.selectMeshNetwork(key)}
        onLongPress={() => networks.showModalEditMeshName(mesh)}
        tools={
          <>
            {!cloudId && <NetworkTool icon="cloud-off-outline" label={`${upload}, ${name}`} onPress={tellOfUpload} />}
            {careAboutNoEditable({mesh, isCloudLogin}) && (
              <NetworkTool
                icon={noEditable ? 'lock' : 'pencil-outline'}
                ground={noEditable ? 'warning' : 'wall'}
                label={`${t('Edit')}, ${name}`}
                checked={!noEditable}
                onPress={() => networks.switchNoEditable(mesh)}
              />
            )}
          </>
        }
        gatewayTools={
          isOpen &&
          gateway && (
            <NetworkTool
              icon="trash-can-outline"
              color="white"
              ground="failure"
              label={`${t('Delete')}, ${gateway.m}`}
              onPress={() => removeGateway(gateway)}
            />
          )
        }
      />
    );
    // deleteMesh is passed on without this row's network, while the label does carry its name. The
    // swipe must therefore stay limited to the open network, or the name shown and the network
    // deleted could differ.
    if (!isOpen) return row;
    return <SwipeRow right={{label: `${t('DeleteMesh')}, ${name}`, onPress: networks.deleteMesh}}>{row}</SwipeRow>;
  };

  return (
    <NetworksPage
      networks={networks}
      right={{text: t('Add'), onPress: networks.showModalCreateMeshName}}
      onBack={navigation.goBack}
      draw={draw}
    />
  );
};
