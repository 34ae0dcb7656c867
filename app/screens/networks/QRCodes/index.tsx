// Reads one QR code, from the camera or from a picture, and hands it to whoever opened the page. What it means is theirs,
// unless the page was opened for a mesh that another phone shares: that it takes over itself.

import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {askForCamera, CodeReader, codeInPhoto, tellOfNoCamera} from '../../../shell/CodeReader';
import {ReaderPage} from '../../../shell/ReaderPage';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {Loading, Screen, Text} from '../../../shell/widgets';
import {eventEmitter} from '../../../utils/eventEmitter';
import {useSharedMesh} from './useSharedMesh';

/** Every reader of codes listens under a name of its own. */
type CodeEvent = 'QrCodeDeviceClaim' | 'QrCodeDevicesFilter' | 'QrCodeNodesFilter' | 'QrCodeDeviceInquiry';

export interface QRCodesProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {goBack(): void};
  route: {params: {returnResultName?: CodeEvent; isShareSetting?: boolean; notSetTabBarStyle?: boolean}};
}

/** The page has come in by then: the question would stop it half way. */
const BEFORE_QUESTION_MS = 750;

export const LayoutComponent = ({navigation, route}: QRCodesProps) => {
  const {returnResultName, isShareSetting, notSetTabBarStyle} = route.params;
  useHiddenTabBar(navigation, !notSetTabBarStyle);
  const [hasCamera, setCamera] = useState(false);
  const [isReading, setReading] = useState(false);
  const isOver = useRef(false);

  const [leave] = useState(() => () => {
    if (isOver.current) return;
    isOver.current = true;
    navigation.goBack();
  });

  useEffect(() => {
    isOver.current = false;
    const timer = setTimeout(async () => setCamera(await askForCamera(leave)), BEFORE_QUESTION_MS);
    return () => {
      clearTimeout(timer);
      isOver.current = true;
    };
  }, [leave]);

  const takeSharedMesh = useSharedMesh(setReading, () => !isOver.current);
  const take = async (text: string) => {
    if (isOver.current) return true;
    if (returnResultName) eventEmitter.emit(returnResultName, text);
    else if (!isShareSetting) return true;
    else if (!(await takeSharedMesh(text.trim()))) return false;
    leave();
    return true;
  };
  const takePicture = async () => {
    const text = await codeInPhoto();
    if (text) await take(text);
  };

  return (
    <Screen title={t('ScanQRCode')} onBack={leave} right={{text: t('Album'), onPress: takePicture}}>
      <ReaderPage reader={hasCamera && <CodeReader onCode={take} onFailed={() => tellOfNoCamera(leave)} />}>
        {isReading ? (
          <View style={styles.reading}>
            <Loading text={t('FetchingDataFromServer')} />
          </View>
        ) : (
          <Text color="barSoft" align="center">
            {t('PutQRCodeIntoTheFrameToBeScannedAutomatically')}
          </Text>
        )}
      </ReaderPage>
    </Screen>
  );
};

const styles = StyleSheet.create({
  reading: {minHeight: 120},
});
