// The log of any device around the phone, which the user chooses and connects to.

import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import {margin, radius, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {BluetoothOff, Button, Loading, Screen} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {FoundDevices} from '../FoundDevices';
import {targetOf} from './deviceLog';
import {LogLines} from './LogLines';
import {useDeviceLog} from './useDeviceLog';

/**
 * A `mac` in the params narrows the search to one device; without it devices are listed whatever
 * their address. With or without it, nothing is connected until the user presses the button.
 */
export interface GattLogProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {goBack(): void};
  route: {params?: {mac?: string; noEnableGattOfDevice?: boolean}};
}

export const LayoutComponent = ({navigation, route}: GattLogProps) => {
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  // `state` is what to draw, `deviceLog` a ref to the object that acts. The hook runs before the
  // Bluetooth check below, as hooks must run in the same order on each render, so the log object
  // lives on while the Bluetooth page is shown.
  const {state, deviceLog} = useDeviceLog({...route.params, isByHand: true});
  useHiddenTabBar(navigation);
  if (!isBluetoothOn) return <BluetoothOff title={t('GattLog')} onBack={navigation.goBack} />;

  // `gattLogs` is one array that grows in place. Its identity says nothing about new lines; the
  // new state object around it causes the render, so don't memoize on the array alone.
  const {gattLogs, sharing} = state;
  const target = targetOf(state);
  // Reads the ref at the press, not at the render, because the hook may have made another log
  // object since. A press while the target is still connecting does nothing.
  const startStop = () => deviceLog.current?.startStopLog();
  // The page has three stages: the list of devices until the target is connected, a waiting text
  // until its first line, then the lines with the Share button. After a disconnect the list
  // returns, though the lines heard so far are still in `gattLogs` and show again on the next
  // connection.
  return (
    <Screen
      title={t('GattLog')}
      onBack={navigation.goBack}
      right={target && {text: t(target.connected ? 'Disconnect' : 'Connect'), onPress: startStop}}
    >
      {target?.connected ? (
        <View style={styles.lines}>
          {gattLogs.length ? <LogLines lines={gattLogs} /> : <Loading text={t('WaitingForDeviceToPrint')} />}
        </View>
      ) : (
        <FoundDevices
          link={state}
          onToggle={(id) => deviceLog.current?.toggleSelected(id)}
          onRefresh={() => deviceLog.current?.scan()}
        />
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
  share: {paddingHorizontal: space.xl, paddingBottom: space.xl},
});
