// The firmware of one device: what it runs, what the store offers, and the way from one to the other.

import {useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import {colors, space} from '../../shell/theme';
import {useTaps} from '../../shell/useTaps';
import {Button, Dialog, OpenBlueTooth, Picture, Text} from '../../shell/widgets';
import {say} from '../../utils/say';
import {ImageBox} from './firmware/ImageBox';
import {StatusLine} from './firmware/StatusLine';
import {StoreSilent} from './firmware/StoreSilent';
import {useSheets} from './firmware/useSheets';
import {useUpdates} from './firmware/useUpdates';
import {ScanFace} from './ScanFace';

interface VorentaGattOtaProps {
  mac: string;
  onClose(): void;
}

const Update = ({mac}: {mac: string}) => {
  const {devices, updates, isBluetoothOn} = useUpdates(mac);
  const {sheet, selectVersion, selectType} = useSheets(updates);
  const [canDowngrade, setDowngrade] = useState(false);
  const onVersion = useTaps(() => {
    updates.current?.allowDowngrade();
    setDowngrade(true);
  });

  if (!isBluetoothOn) return <OpenBlueTooth color={colors.soft} />;
  const [found] = devices;
  if (!found?.device) {
    const {isMissing = false, status} = found ?? {};
    const look = () => void updates.current?.look(mac);
    if (!status?.end || isMissing) return <ScanFace mode={isMissing ? 'scanError' : 'scan'} onRetry={look} />;
    return (
      <View style={styles.refused}>
        <StatusLine {...status} />
        <Button label={t('Refresh')} onPress={look} />
      </View>
    );
  }
  const {device, images, status, isBusy} = found;
  const start = () => {
    if (!canDowngrade) return void updates.current?.start(true);
    if (images.some(({ver2Ota}) => ver2Ota)) selectType();
    else say('PleaseSelectAVersionFirst', {ms: 1000});
  };
  return (
    <View style={styles.page}>
      <ScrollView contentContainerStyle={styles.rows}>
        <View style={styles.device}>
          <Picture name={device.name.includes('GATEWAY') ? 'device-gateway' : 'device-node'} width={32} height={32} />
          <Text kind="name" style={styles.name}>
            {device.name}
          </Text>
          <Text kind="small" color="soft">{`${device.rssi}db`}</Text>
        </View>
        {images.map((image) => (
          <ImageBox
            key={image.ImageType}
            image={image}
            onTap={canDowngrade ? undefined : onVersion}
            onPick={canDowngrade ? () => selectVersion(mac, image) : undefined}
          />
        ))}
        <StoreSilent devices={devices} updates={updates} />
      </ScrollView>
      {status && <StatusLine {...status} />}
      {images.length > 0 ? (
        <Button wide label={t('StartOta')} busy={isBusy} onPress={start} />
      ) : (
        <Button wide label={t('GetVersion')} busy={isBusy} onPress={() => void updates.current?.readVersions()} />
      )}
      {sheet}
    </View>
  );
};

export const VorentaGattOta = ({mac, onClose}: VorentaGattOtaProps) => (
  <Dialog visible size="tall" isList title={t('Upgrade')} onClose={onClose}>
    <Update mac={mac} />
  </Dialog>
);

const styles = StyleSheet.create({
  page: {flex: 1, minHeight: 0, gap: space.l, paddingHorizontal: space.l, paddingBottom: space.l},
  refused: {gap: space.l, padding: space.l},
  rows: {gap: space.m},
  device: {flexDirection: 'row', alignItems: 'center', gap: space.m, minHeight: 44},
  name: {flex: 1},
});
