import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import type {FoundDevice, LinkState} from '../../../mesh/deviceLink/link';
import {space} from '../../../shell/theme';
import {BluetoothOff, List, MovingBar, Row, Screen, StatusDot, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {createGatewayList} from './gatewayList';

export interface GatewayConfigurationProps {
  navigation: {goBack(): void; isFocused(): boolean; navigate(route: string, parameters: object): void};
  /** `gatewayMac`: the one gateway that is looked for */
  route: {params: {gatewayMac?: string}};
}

const unseen: LinkState = {mode: 'scan', isScanning: true, refreshing: true, peripherals: [], connectedId: ''};

export const LayoutComponent = ({navigation, route}: GatewayConfigurationProps) => {
  const {gatewayMac: mac} = route.params;
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const [state, setState] = useState(unseen);
  const gateways = useRef<ReturnType<typeof createGatewayList>>(undefined);
  const page = useRef(navigation);
  page.current = navigation;
  const openSettings = (peripheralData: FoundDevice) => page.current.navigate('GatewayCfgModes', {peripheralData});

  // biome-ignore lint/correctness/useExhaustiveDependencies: the page is reached through its reference
  useEffect(() => {
    const open = (gateway: FoundDevice) => {
      const isFocused = page.current.isFocused();
      if (isFocused) openSettings(gateway);
      return isFocused;
    };
    const made = createGatewayList({mac, open, changed: setState});
    gateways.current = made;
    return made.close;
  }, [mac]);

  if (!isBluetoothOn) return <BluetoothOff title={t('Gateway2Server')} onBack={navigation.goBack} />;
  const {isScanning, peripherals, connectedId} = state;
  const connected = peripherals.find(({id}) => id === connectedId);
  const hint =
    t('IfCanNotScanTheDevicePleaseLetTheDevicePowerOffThenOn') +
    t(
      'IfStillCanNotScanTheDeviceMaybeTheBluetoothModuleOfYourPhoneRunIntoBugPleaseSwitchItOffThenOnOrJustRestartYourPhone',
    );
  return (
    <Screen
      title={t('Gateway2Server')}
      onBack={navigation.goBack}
      right={connected && {text: t('Next'), onPress: () => openSettings(connected)}}
    >
      <View style={styles.status} aria-live="polite">
        <Text color="barSoft">{t(isScanning ? 'Scanning' : 'Scanned')}</Text>
        {isScanning && <MovingBar />}
      </View>
      <List
        rows
        items={peripherals}
        keyOf={({id}) => id}
        draw={({id, name, rssi, connecting, connected: isConnected}) => (
          <Row
            label={name}
            value={`${rssi}db`}
            busy={connecting ? t('Connecting') : undefined}
            note={isConnected ? t('Connected') : undefined}
            noteColor="okText"
            sign={isConnected ? <StatusDot status="online" /> : undefined}
            onPress={() => void gateways.current?.toggle(id)}
          />
        )}
        empty={{
          text: mac && hint,
          button: isScanning ? undefined : {label: t('Refresh'), onPress: () => gateways.current?.scan()},
        }}
      />
    </Screen>
  );
};

const styles = StyleSheet.create({
  status: {flexDirection: 'row', alignItems: 'center', gap: space.m, minHeight: 44, paddingHorizontal: space.l},
});
