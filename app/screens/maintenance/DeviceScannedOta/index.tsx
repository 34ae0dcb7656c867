// Replaces the firmware of devices that are found by their codes, one after the other.

import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {CodeReader} from '../../../shell/CodeReader';
import {margin, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {BluetoothOff, Button, List, ListFrame, Screen, Text} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import {StoreSilent} from '../firmware/StoreSilent';
import {useSheets} from '../firmware/useSheets';
import {useUpdates} from '../firmware/useUpdates';
import {useDeviceCode} from '../useDeviceCode';
import {RunResult} from './RunResult';
import {UpdateCard} from './UpdateCard';

/**
 * The `mac` is optional: with it the page starts looking for that device at once, without it the
 * user begins with the camera.
 */
export interface DeviceScannedOtaProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {goBack(): void};
  route: {params?: {mac?: string}};
}

/**
 * A code from the camera or the `mac` of the route goes to `look`, and the devices come back
 * through `useUpdates`. From there the user ticks them, reads versions, and starts; the sheets of
 * `useSheets` ask for the choices in between.
 */
export const LayoutComponent = ({navigation, route}: DeviceScannedOtaProps) => {
  // `updates` is a ref, which may be unset, so the calls on it use `?.`. What is drawn comes from
  // `devices`.
  const {devices, updates, isBluetoothOn} = useUpdates();
  const {sheet, selectVersion, selectType} = useSheets(updates);
  const camera = useDeviceCode((mac) => void updates.current?.look(mac));
  const {mac: firstMac} = route.params ?? {};
  /** The versions are asked for: the button for that runs, and no update. */
  const [isReading, setReading] = useState(false);
  useHiddenTabBar(navigation);
  useEffect(() => {
    // Runs after the first drawing and again when the page gets another `mac`.
    if (firstMac) void updates.current?.look(firstMac);
  }, [firstMac, updates]);

  // Must stay below the hooks: React needs the same hooks in the same order at each drawing, also
  // when Bluetooth goes off in between.
  if (!isBluetoothOn) return <BluetoothOff title={t('UpdateFirmware')} onBack={navigation.goBack} />;

  // One busy device is enough to block the camera and the reading of versions for the whole list.
  const isBusy = devices.some((device) => device.isBusy);
  const readVersions = () => {
    // Tells reading from updating. While it is set, the busy sign is on the versions button and
    // the start button is disabled; busy devices without it put the sign on the start button.
    // `finally` takes it back after a failure too.
    setReading(true);
    void updates.current?.readVersions().finally(() => setReading(false));
  };
  const start = () => {
    // Without a tick there is nothing to update, so a message comes instead of the sheet.
    if (devices.some(({isSelected}) => isSelected)) selectType();
    else say('selectADevice', {ms: 1000});
  };
  // An open camera leaves `Cancel` as the sole button, so neither reading nor an update can be
  // started from behind it.
  const buttons = camera.isOpen ? (
    <Button kind="smallOnWall" icon="close" label={t('Cancel')} onPress={camera.toggle} />
  ) : (
    <>
      <RunResult devices={devices} onTryAgain={() => void updates.current?.tryAgain()} />
      <View style={styles.small}>
        <Button
          kind="smallOnWall"
          icon="qrcode-scan"
          label={t('ScanQRCode')}
          disabled={isBusy}
          onPress={() => void camera.toggle()}
        />
        <Button
          kind="smallOnWall"
          icon="refresh"
          label={t('GetVersion')}
          disabled={isBusy}
          busy={isReading}
          onPress={readVersions}
        />
      </View>
      <Button wide label={t('StartOta')} disabled={isReading} busy={isBusy && !isReading} onPress={start} />
    </>
  );
  // With the camera closed and no device listed there is no foot, as the empty list offers the
  // scan button itself. `sheet` stands outside the frame, so switching between camera and list
  // does not take it away.
  return (
    <Screen title={t('UpdateFirmware')} onBack={navigation.goBack}>
      <ListFrame foot={(camera.isOpen || devices.length > 0) && <View style={styles.buttons}>{buttons}</View>}>
        {camera.isOpen ? (
          <View style={styles.camera}>
            <CodeReader onCode={camera.takeCode} />
            <Text color="barSoft" align="center">
              {t('ScanDevicesQrCode')}
            </Text>
          </View>
        ) : (
          <List
            items={devices}
            keyOf={({mac}) => mac}
            draw={(device) => (
              <UpdateCard
                device={device}
                onSelect={() => updates.current?.toggleSelected(device.mac)}
                onPick={(image) => selectVersion(device.mac, image)}
              />
            )}
            empty={{text: t('ScanDevicesQrCode'), button: {label: t('ScanQRCode'), onPress: camera.toggle}}}
            ListHeaderComponent={
              <View style={styles.top}>
                <StoreSilent devices={devices} updates={updates} />
              </View>
            }
          />
        )}
      </ListFrame>
      {sheet}
    </Screen>
  );
};

const styles = StyleSheet.create({
  camera: {flex: 1, justifyContent: 'center', gap: space.xl, padding: margin.page},
  top: {paddingTop: space.m},
  buttons: {alignItems: 'center', gap: space.m, padding: margin.page, paddingBottom: space.xl},
  small: {flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: margin.between},
});
