// Reads one QR code, from the camera or from a picture, and hands it to whoever opened the page. What it means is theirs.

import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {codeCamera} from '../../../platform/codeCamera';
import {permissions} from '../../../platform/permissions';
import {pickers} from '../../../platform/pickers';
import {colors, radius, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {Screen, Text} from '../../../shell/widgets';
import {eventEmitter} from '../../../utils/eventEmitter';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';

/** Every reader of codes listens under a name of its own. */
type CodeEvent = 'QrCodeDeviceClaim' | 'QrCodeDevicesFilter' | 'QrCodeNodesFilter' | 'QrCodeDeviceInquiry';

export interface QRCodesProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {goBack(): void};
  route: {params: {returnResultName?: CodeEvent; notSetTabBarStyle?: boolean}};
}

/** The page has come in by then: the question would stop it half way. */
const BEFORE_QUESTION_MS = 750;

export const LayoutComponent = ({navigation, route}: QRCodesProps) => {
  const {returnResultName, notSetTabBarStyle} = route.params;
  useHiddenTabBar(navigation, !notSetTabBarStyle);
  const [hasCamera, setCamera] = useState(false);
  const [isRead, setRead] = useState(false);
  const isOver = useRef(false);

  const [{leave, refuse}] = useState(() => {
    const leave = () => {
      if (isOver.current) return;
      isOver.current = true;
      navigation.goBack();
    };
    const refuse = () => {
      if (isOver.current) return;
      const button = {text: t('Cancel'), onPress: leave};
      alerts.alert(t('Remind'), t('CanNotGetCameraDataPleaseCheckPermission'), [button], {cancelable: false});
    };
    return {leave, refuse};
  });

  useEffect(() => {
    isOver.current = false;
    const ask = async () => {
      const isGranted = await permissions.request('camera').catch(() => false);
      if (isGranted) setCamera(true);
      else refuse();
    };
    const timer = setTimeout(ask, BEFORE_QUESTION_MS);
    return () => {
      clearTimeout(timer);
      isOver.current = true;
    };
  }, [refuse]);

  /** The camera may still report what it saw before it was told to rest. */
  const take = (text: string) => {
    if (isOver.current) return;
    setRead(true);
    if (!returnResultName) return;
    eventEmitter.emit(returnResultName, text);
    leave();
  };
  const takePicture = async () => {
    const photo = await pickers.photo();
    if (!photo) return;
    const text = await codeCamera.decodePicture(photo.path).catch((error) => {
      LOG.warn('The picture could not be read:', error);
      return undefined;
    });
    if (text === undefined) say('QRCodeRecognizeFail');
    else if (returnResultName) take(text.trim());
  };

  return (
    <Screen title={t('ScanQRCode')} onBack={leave} right={{text: t('Album'), onPress: takePicture}}>
      <View style={styles.page}>
        <View style={styles.frame}>
          {hasCamera && <codeCamera.View paused={isRead} onCode={take} onFailed={refuse} style={styles.camera} />}
        </View>
        <Text color="barSoft" align="center">
          {t('PutQRCodeIntoTheFrameToBeScannedAutomatically')}
        </Text>
      </View>
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {alignItems: 'center', gap: space.xl, paddingTop: 100, paddingHorizontal: space.xl},
  frame: {
    width: 300,
    height: 300,
    borderRadius: radius.card,
    borderWidth: 2,
    borderColor: colors.ink,
    backgroundColor: colors.ink,
    overflow: 'hidden',
  },
  camera: {width: '100%', height: '100%'},
});
