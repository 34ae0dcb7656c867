// The members of the mesh, to be released, forgotten, or set up.

import {useRef} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {editProfile} from '../../../cloud/vorenta/editProfile';
import {checkNodeIsLaserLight, getModelIdStringType} from '../../../common/nodeKinds';
import type {MeshNode} from '../../../common/records';
import {isVorenta} from '../../../configs/project';
import {t} from '../../../configs/t';
import {margin} from '../../../shell/theme';
import {Button, Icon} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {MembersPage, type MembersPageProps} from '../list/MembersPage';
import type {ListedNode, MeshNodeListInstance} from '../list/types';
import {LightProfileDialog, type LightProfileDialogHandle} from '../profile/LightProfileDialog';

/** This page goes by the server wherever that has a gateway, though dimming may be forced to Bluetooth. */
const withoutForcing = (state: RootState): RootState => ({
  ...state,
  localPersistence: {...state.localPersistence, forceBtDimming: false},
});

/**
 * The copied state exists only inside the selector. What useSelector compares is the boolean, so a
 * new object at each run causes no extra render.
 */
const isByCloud = (state: RootState) => viewOf(withoutForcing(state)).isCloudCtrl;
/**
 * True where the driver loads its nodes itself; the button for forced deletion is then left out.
 */
const hasOwnNodes = ({device}: RootState) => !!device.meshModule?.loadNodes;

/**
 * Made once for the module, so each render passes the same elements on.
 */
const switches = {iconOpen: <Icon name="lightbulb" />, iconClose: <Icon name="lightbulb-outline" />};
const cloudOffline = <Icon name="cloud-off-outline" size={15} />;

export const LayoutComponent = ({navigation}: MembersPageProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const isCloudCtrl = useSelector(isByCloud);
  const isListOfDriver = useSelector(hasOwnNodes);
  const sceneCadenceOn = useSelector(({device}: RootState) => device.sceneCadenceOn);
  // Filled through refThis once the list hands itself over. The buttons below the list reach it
  // only by this ref.
  const list = useRef<MeshNodeListInstance>(undefined);
  const dialog = useRef<LightProfileDialogHandle>(null);

  // Sensors and laser lights are passed over before anything is opened. For the others editProfile
  // works out profile, title and save callback, and the dialog merely shows them. The state is
  // handed over as a function, so each read is fresh and has the forcing taken out, in line with
  // the buttons of this page.
  const setUp = (node: ListedNode) => {
    if (getModelIdStringType({node}) === 'sensor' || checkNodeIsLaserLight({node})) return;
    void editProfile(
      {getState: () => withoutForcing(getState()), actions, node: node as MeshNode},
      ({profile, title, saveCb}) => dialog.current?.show({profile, title, saveCb}),
    );
  };
  // Until the list has handed itself over this does nothing. With force false it is the plain
  // release, offered only while the page does not work through the server; with force true it is
  // the forced deletion.
  const remove = (force: boolean) => list.current?.deleteNode({force});

  return (
    <>
      <MembersPage
        title={t('DeviceList')}
        navigation={navigation}
        refThis={(made) => {
          // Braces keep the callback from returning the assigned value.
          list.current = made;
        }}
        sceneCadenceOn={sceneCadenceOn}
        {...(isVorenta() ? {iconCloudOffline: cloudOffline, onLongPress: setUp} : switches)}
      >
        <View style={styles.buttons}>
          {!isCloudCtrl && <Button kind="smallOnWall" label={t('UnbindDelete')} onPress={() => remove(false)} />}
          {!isListOfDriver && <Button kind="smallOnWall" label={t('ForceDelete')} onPress={() => remove(true)} />}
        </View>
      </MembersPage>
      <LightProfileDialog ref={dialog} />
    </>
  );
};

const styles = StyleSheet.create({
  buttons: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: margin.between,
    padding: margin.page,
  },
});
