/*
 * Lets the user set the phone's address in the mesh and the number its next message continues
 * from. The fields start from the current mesh and are checked on saving against the addresses in
 * use. A refused value marks its field and keeps the dialog open; an accepted pair is stored first
 * and then handed to the mesh module.
 */
import {useState} from 'react';
import {useStore} from 'react-redux';
import type {Actions} from '../../../cloud/actions';
import {getAddressArrayInNodes} from '../../../common/addressQueries';
import {replaceMeshSetting} from '../../../common/meshHandOver';
import {isSameNetwork} from '../../../common/networkKey';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {Dialog, Field, Text} from '../../../shell/widgets';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {hexOf, LAST_ADDRESS, LAST_SNO, readEditor, snoTextFor} from './phoneAddress';

const addresses = `1~${hexOf(LAST_ADDRESS)}`;

/** Gives the phone another address in the current mesh, with the number that its next message continues from. */
export const AddressEditor = ({actions, onClose}: {actions: Actions; onClose: () => void}) => {
  const {getState} = useStore<RootState>();
  // Keeps the mesh as it was on opening, so that save can tell whether the current one is still
  // the same network.
  const [mesh] = useState(() => currentMesh(getState().device));
  // With || an address of 0 also falls back to the lowest app address; the number below uses ??,
  // as 0 is a proper value there.
  const own = mesh?.meshAddressOfApp || config.meshAddressMinApp;
  const [address, setAddress] = useState(hexOf(own));
  const [sno, setSno] = useState(String(mesh?.meshSnoOfApp ?? 0));
  const [refused, setRefused] = useState<'address' | 'sno'>();

  const save = () => {
    // The server may have closed the mesh meanwhile; in another one the address may be somebody's.
    if (!isSameNetwork(mesh, currentMesh(getState().device))) return onClose();
    const holders = {nodes: mesh?.b_virtual_screens, gateways: mesh?.gateways, phones: mesh?.phones};
    // Nodes, gateways and other phones are all asked for their addresses, so that readEditor can
    // refuse one that is in use. It also gets the phone's own address.
    const taken = getAddressArrayInNodes({...holders, addressThreshold: config.meshAddressMinApp});
    const edited = readEditor(address, sno, {own, taken});
    // The result has either the name of the refused field or the values to save, so this check
    // also narrows the type for the code below.
    if ('refused' in edited) {
      setRefused(edited.refused);
      return actions.toast(
        edited.refused === 'address' ? `${t('AddressRange')}[${addresses}]` : `${t('SnoRange')}[0~${LAST_SNO}]`,
      );
    }
    // Saved before the mesh is touched, so the new values are kept even if the mesh module takes
    // them over later or is not there.
    actions.saveMisc(edited);
    actions.toast(t('UpdatingMeshSetting'));
    // Read again after saveMisc, so that the hand-over works on the state as it is now and not on
    // the copy from the opening.
    const {device} = getState();
    const {meshModule} = device;
    // It waits while the phone's location is off, and the mesh works on with the old address until then.
    if (meshModule && replaceMeshSetting({mesh: currentMesh(device), meshModule, ...edited})) {
      // Runs after onClose below, so the message comes when the dialog has been told to close. If
      // nothing was replaced yet, only the earlier toast is seen.
      setTimeout(() => actions.toast(t('MeshSettingUpdated')), 10);
    }
    onClose();
  };

  return (
    <Dialog
      visible
      size="narrow"
      height={270}
      title={t('ModifyAddressOfApp')}
      onClose={onClose}
      button={{label: t('Save'), onPress: save}}
    >
      <Text>{`Addr(${addresses}): 0x`}</Text>
      <Field
        label="Addr"
        value={address}
        refused={refused === 'address'}
        onChangeText={(text) => {
          setAddress(text.trim());
          // The number belongs to the address: each edit of the address replaces it, including one
          // typed by hand. Whoever wants another number has to enter it last.
          setSno(snoTextFor(text.trim(), mesh?.snos ?? []));
          setRefused(undefined);
        }}
        maxLength={4}
        autoCapitalize="none"
        autoCorrect={false}
      />
      <Text>{`IvIndex: ${mesh?.ivIndex ?? 0}`}</Text>
      <Text>Sno:</Text>
      <Field
        label="Sno"
        value={sno}
        refused={refused === 'sno'}
        onChangeText={(text) => {
          setSno(text.trim());
          setRefused(undefined);
        }}
        maxLength={8}
        inputMode="numeric"
      />
    </Dialog>
  );
};
