// The log of any device around the phone, which the user chooses and connects to.

import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import {margin, radius, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {Button, List, MovingBar, OpenBlueTooth, Row, Screen, StatusDot, Text, TickBox} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {targetOf} from './deviceLog';
import {LogLines} from './LogLines';
import {useDeviceLog} from './useDeviceLog';

export interface GattLogProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {goBack(): void};
  route: {params?: {mac?: string; noEnableGattOfDevice?: boolean}};
}

export const LayoutComponent = ({navigation, route}: GattLogProps) => {
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const {state, deviceLog} = useDeviceLog({...route.params, isByHand: true});
  useHiddenTabBar(navigation);
  if (!isBluetoothOn) {
    return (
      <Screen>
        <OpenBlueTooth />
      </Screen>
    );
  }

  const {peripherals, gattLogs, sharing} = state;
  // The device is woken first.
  const isScanning = state.isScanning || (state.refreshing && !state.isForbidden);
  const target = targetOf(state);
  const startStop = () => deviceLog.current?.startStopLog();
  return (
    <Screen
      title={t('GattLog')}
      onBack={navigation.goBack}
      right={target && {text: t(target.connected ? 'Disconnect' : 'Connect'), onPress: startStop}}
    >
      {target?.connected ? (
        <View style={styles.lines}>
          <LogLines lines={gattLogs} />
        </View>
      ) : (
        <>
          <View style={styles.status} aria-live="polite">
            <Text color="barSoft">{t(isScanning ? 'Scanning' : 'Scanned')}</Text>
            {isScanning && <MovingBar />}
          </View>
          <List
            rows
            items={peripherals}
            keyOf={({id}) => id}
            draw={({id, name, rssi, isSelected = false, connecting, connected}) => (
              <Row
                start={<TickBox checked={isSelected} />}
                checked={isSelected}
                label={`${rssi}db`}
                value={name}
                busy={connecting ? t('Connecting') : undefined}
                note={connected ? t('Connected') : undefined}
                noteColor="okText"
                end={connected ? <StatusDot status="online" /> : undefined}
                onPress={() => deviceLog.current?.toggleSelected(id)}
              />
            )}
            empty={{button: isScanning ? undefined : {label: t('Refresh'), onPress: () => deviceLog.current?.scan()}}}
          />
        </>
      )}
      {target?.connected && gattLogs.length > 0 && (
        <View style={styles.share}>
          <Button wide label={t('Share')} busy={sharing} onPress={() => void deviceLog.current?.share()} />
        </View>
      )}
    </Screen>
  );
};

const styles = StyleSheet.create({
  lines: {flex: 1, margin: margin.page, borderRadius: radius.card, overflow: 'hidden'},
  status: {flexDirection: 'row', alignItems: 'center', gap: space.m, minHeight: 44, paddingHorizontal: space.l},
  share: {paddingHorizontal: space.xl, paddingBottom: space.xl},
});
