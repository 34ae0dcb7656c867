// Begins to add a gateway to the current mesh: its code tells which it is, and the server at which address it joins. Another
// page resets and claims it.

import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {getMeshNameOfGatewayClaimed} from '../../../common/meshQueries';
import {t} from '../../../configs/t';
import {takeRadio} from '../../../mesh/holdRadio';
import {askForCamera, CodeReader, tellOfNoCamera} from '../../../shell/CodeReader';
import {ReaderPage} from '../../../shell/ReaderPage';
import {margin, size, space} from '../../../shell/theme';
import {Button, Loading, Screen, Text} from '../../../shell/widgets';
import {usersMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {failureText} from '../../../store/serverFailure';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';
import {useDeviceCode} from '../../maintenance';

interface ClaimPageProps {
  navigation: {goBack(): void; navigate(route: 'MeshNodeGattReset', parameters: object): void};
}

/** The page has come in by then: the question would stop it half way. */
const BEFORE_QUESTION_MS = 750;
const LONGER_MS = 3000;

/**
 * The gateway state decides what is drawn: without one the code reader, with only a mac the
 * waiting text, and with a mesh address the button that goes on to the reset page.
 */
export const LayoutComponent = ({navigation}: ClaimPageProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const [hasCamera, setCamera] = useState(false);
  // A reference and not a state, because the pending server request must see the present value
  // when it ends. Once the page is gone, a late answer may neither navigate nor show a message.
  const isOver = useRef(false);
  const [gateway, setGateway] = useState<{mac: string; meshAddress?: number}>();

  // Called by itself as soon as the address has come, and by the button for a user who returns to
  // this page. The button passes on the address already received, so no second one is requested.
  const addGateway = ({mac, meshAddress}: {mac: string; meshAddress?: number}) =>
    navigation.navigate('MeshNodeGattReset', {
      mac,
      btMac: mac,
      meshAddress,
      noEnableGattOfDevice: true,
      autoGatewaySetServerDomain: true,
    });

  /** A gateway that a network of the user has already is refused. */
  const reserve = async (mac: string) => {
    // Set before the checks, so that the reader makes way for the waiting view while the server is
    // asked.
    setGateway({mac});
    // Read from the store when the code arrives, so the networks compared are those of that moment
    // and not of the first render.
    const {device, mesh} = viewOf(getState());
    const owner = getMeshNameOfGatewayClaimed({mac, meshs: usersMeshes(device)});
    const leave = (text: string) => {
      if (isOver.current) return;
      say(text, {ms: LONGER_MS, isError: true});
      navigation.goBack();
    };
    // This comes before the request, so a refused gateway uses up no node address.
    if (owner) return leave(`${owner} ${t('MeshNetworkAlreadyOwnThisDeviceMaybeYouNeedDeleteItFirst')}`);
    try {
      const request = {networkId: mesh?.cloudId as number, macAddress: [mac], count: 1};
      const {nodeAddrOffset: meshAddress} = await VorentaController.fetchPostConsumeNodeAddress(request);
      // Kept before navigating, as the button needs it when the user comes back here.
      setGateway({mac, meshAddress});
      if (!isOver.current) addGateway({mac, meshAddress});
    } catch (failure) {
      // A failure leads back as well, so another try begins with opening the page anew.
      leave(
        failureText(failure, {
          timeout: 'InquireGatewayOnServerTimeout',
          other: 'CanNotRequestNodeAddressFromServer',
        }),
      );
    }
  };
  const {takeCode} = useDeviceCode((mac) => void reserve(mac));

  // biome-ignore lint/correctness/useExhaustiveDependencies: for as long as the page is open
  useEffect(() => {
    // Without a login the effect ends before it takes the radio or starts the timer, and so has
    // nothing to clean up.
    const {isCloudLogin, device} = viewOf(getState());
    if (!isCloudLogin) {
      say('ClaimGatewayNeedLoginFirst');
      navigation.goBack();
      return;
    }
    // Held until the cleanup gives it back, whichever way the page is left. Each new exit from
    // this effect after this line has to keep that pairing.
    const radio = takeRadio({actions, driver: device.meshModule});
    // Leaving within the 750 ms clears the timer, so the camera question does not come up over
    // another page.
    const timer = setTimeout(async () => setCamera(await askForCamera(navigation.goBack)), BEFORE_QUESTION_MS);
    // React's strict mode can run the cleanup and then the effect again with the same reference.
    // Without this reset it would stay true, and every answer from the server would be dropped.
    isOver.current = false;
    return () => {
      isOver.current = true;
      clearTimeout(timer);
      radio.giveBack();
    };
  }, []);

  return (
    <Screen title={t('GatewayAdd')} onBack={navigation.goBack}>
      {gateway ? (
        <View style={styles.page}>
          <Text kind="message" color="barText" align="center" selectable>
            {gateway.mac.replaceAll(':', '')}
          </Text>
          {gateway.meshAddress ? (
            <Button label={t('AddGateway')} onPress={() => addGateway(gateway)} />
          ) : (
            <View style={styles.waiting}>
              <Loading text={t('AccessingServer')} />
            </View>
          )}
        </View>
      ) : (
        <ReaderPage
          reader={hasCamera && <CodeReader onCode={takeCode} onFailed={() => tellOfNoCamera(navigation.goBack)} />}
        >
          <Text color="barSoft" align="center">
            {t('PleaseScanQRCodeOnGateway')}
          </Text>
        </ReaderPage>
      )}
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {gap: space.xl, paddingTop: 100, paddingHorizontal: margin.page, paddingBottom: size.tabBarRoom},
  waiting: {minHeight: 160},
});
