import {useEffect, useRef, useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {useStore} from 'react-redux';
import {t} from '../../../configs/t';
import {nfc} from '../../../platform/nfc';
import {toasts} from '../../../platform/toasts';
import {margin, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {CardRows, FactRow, Message, MovingBar, Screen} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {eventEmitter} from '../../../utils/eventEmitter';
import {findTags, NfcDialog, WayButton} from '../../nodes';
import {createInquiry, type Inquired} from './inquiry';

export interface InquiryDeviceProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {
    goBack(): void;
    navigate(route: 'QRCodes', parameters: {returnResultName: 'QrCodeDeviceInquiry'; notSetTabBarStyle: true}): void;
  };
}

const PROMPT = 'LetYourPhoneTapTheDeviceToInquiry';

export const LayoutComponent = ({navigation}: InquiryDeviceProps) => {
  const {getState} = useStore<RootState>();
  const [device, setDevice] = useState<Inquired>();
  const [isTapping, setTapping] = useState(false);
  const [inquiry] = useState(() => createInquiry({view: () => viewOf(getState()), changed: setDevice}));
  const isFinding = useRef(false);
  useHiddenTabBar(navigation);

  const [{tap, endTapping}] = useState(() => {
    const endTapping = () => {
      setTapping(false);
      if (isFinding.current) void nfc.stop();
      isFinding.current = false;
    };
    const tap = () => {
      toasts.hide();
      isFinding.current = true;
      findTags({
        prompt: t(PROMPT),
        ready: () => setTapping(true),
        async found(tag) {
          if (isFinding.current && (await inquiry.readTag(tag))) endTapping();
        },
      });
    };
    return {tap, endTapping};
  });

  useEffect(() => {
    eventEmitter.on('QrCodeDeviceInquiry', inquiry.inquire);
    return () => {
      eventEmitter.off('QrCodeDeviceInquiry', inquiry.inquire);
      inquiry.close();
      endTapping();
      toasts.hide();
    };
  }, [inquiry, endTapping]);

  const scan = () => {
    toasts.hide();
    navigation.navigate('QRCodes', {returnResultName: 'QrCodeDeviceInquiry', notSetTabBarStyle: true});
  };

  const {mac, username, meshName, nodeType, isAsking} = device ?? {};
  const lines = [
    {label: t('OwnerAccount'), value: username},
    {label: t('NetworkName'), value: meshName},
    {label: t('NodeType'), value: nodeType},
    {label: t('MacAddress'), value: mac, note: `(${t('LongPressToCopy')})`},
  ].filter(({value}) => value);
  return (
    <Screen title={t('InquiryDevice')} onBack={navigation.goBack}>
      {device ? (
        <ScrollView contentContainerStyle={styles.page} aria-live="polite">
          {lines.length > 0 && (
            <CardRows>
              {lines.map((line) => (
                <FactRow key={line.label} {...line} />
              ))}
            </CardRows>
          )}
          {isAsking && (
            <View style={styles.asking}>
              <MovingBar label={t('InquiryDevice')} />
            </View>
          )}
        </ScrollView>
      ) : (
        <Message picture="nfc-tip" text={`${t('ScanQRCode')}\n${t(PROMPT)}`} />
      )}
      <View style={styles.ways}>
        <WayButton onWall icon="qrcode-scan" label={t('QrCode')} onPress={scan} />
        <WayButton onWall icon="nfc-variant" label="NFC" onPress={tap} />
      </View>
      <NfcDialog visible={isTapping} text={PROMPT} onClose={endTapping} />
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {padding: margin.page, gap: space.l},
  asking: {alignItems: 'center'},
  ways: {flexDirection: 'row', gap: margin.between, padding: margin.page, paddingBottom: space.xl},
});
