// Makes a network for a gateway by its serial number, which is typed or read from the gateway's code.

import {useState} from 'react';
import {ScrollView, StyleSheet} from 'react-native';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {MeshConfig} from '../../../common/records';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {CodeReader, codeInPhoto} from '../../../shell/CodeReader';
import {margin, size, space} from '../../../shell/theme';
import {Button, Field, Screen} from '../../../shell/widgets';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {string2HexString} from '../../../utils/hex';
import {useDeviceCode} from '../../maintenance';
import {addSerial, LONGEST_SERIAL, refusesSerial} from './addSerial';

/** Most networks have their key for a serial number, which is not to be shown. */
const serialOf = (mesh: MeshConfig | undefined) =>
  (mesh?.sn !== string2HexString(mesh?.c_client_config.user_mesh_pwd ?? '') && mesh?.sn) || '';

/**
 * Camera, photo and keyboard all fill the same serial state; none of them makes a network until
 * add has been pressed and confirmed.
 */
export const LayoutComponent = ({navigation}: {navigation: {goBack(): void}}) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  // The initializer runs only for the first render, so later changes of the current mesh do not
  // overwrite what the user has typed.
  const [serial, setSerial] = useState(() => serialOf(currentMesh(getState().device)));
  // The colons go because the serial is kept without them: AA:BB:CC:DD:EE:FF, 17 characters,
  // becomes AABBCCDDEEFF, 12 characters, well within the longest serial of 36.
  const camera = useDeviceCode((mac) => setSerial(mac.replaceAll(':', '')));

  // A code from a photo takes the same way as one from the camera. When none is found, the field
  // keeps its text.
  const readPhoto = async () => {
    const code = await codeInPhoto();
    if (code) camera.takeCode(code);
  };
  // The serial is checked before the question, so a refused one never gets as far as the
  // confirmation; refusesSerial has told the reason by then.
  const add = () => {
    const context = {getState, actions};
    if (refusesSerial(context, serial)) return;
    // addSerial gives false when the mesh is busy or storing failed. The page then stays open with
    // the serial still in its field, ready for another try.
    const confirmed = async () => {
      if (await addSerial(context, serial)) navigation.goBack();
    };
    alerts.alert(t('Remind'), t('NewSnAdd'), [
      {text: t('Cancel'), style: 'cancel'},
      {text: t('Confirm'), onPress: () => void confirmed()},
    ]);
  };

  return (
    <Screen title={t('GatewaySn')} onBack={navigation.goBack}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.page}>
        {camera.isOpen && <CodeReader onCode={camera.takeCode} />}
        <Button
          kind="smallOnWall"
          icon="qrcode-scan"
          label={t('GetSnByQRCodeInCamera')}
          onPress={() => void camera.toggle()}
        />
        <Button kind="smallOnWall" label={t('GetSnByQRCodeInAlbum')} onPress={() => void readPhoto()} />
        <Field
          label={t('InputSnByHand')}
          value={serial}
          onChangeText={(text) => setSerial(text.trim())}
          maxLength={LONGEST_SERIAL}
          autoCapitalize="none"
          autoCorrect={false}
          onSubmitEditing={add}
        />
        <Button label={t('AddSn')} onPress={add} />
      </ScrollView>
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {gap: space.l, padding: margin.page, paddingTop: space.xl, paddingBottom: size.tabBarRoom},
});
