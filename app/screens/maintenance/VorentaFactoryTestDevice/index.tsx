// Tests finished devices, which are found by their codes.

import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {CodeReader} from '../../../shell/CodeReader';
import {margin, space} from '../../../shell/theme';
import {BluetoothOff, Button, Message, Screen, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {FoundDevices} from '../FoundDevices';
import {useDeviceCode} from '../useDeviceCode';
import {createFactoryTest, type FactoryTestState, type TestResult} from './factoryTest';

export interface FactoryTestProps {
  navigation: {goBack(): void};
  route: {params?: {mac?: string}};
}

/**
 * A pass is uploaded only when the user confirms it here, whereas a failure with a `testDetail`
 * has already been sent by the test itself. A result can also be a failure without detail, when
 * the server couldn't be asked; then the colour alone tells, next to the message that was shown.
 */
const Result = ({result, onConfirm}: {result: TestResult; onConfirm(): void}) => {
  const {infoUnicastAddress, infoGroupAddress, infoNetworkId, infoNetworkName, infoCompareOk, testDetail} = result;
  // The labels serve as React keys, so no two may be the same in any language. A missing value
  // leaves its line blank, but a 0 is shown as 0. The groups arrive as JSON text, such as [1,2].
  const lines = {
    NetworkId: infoNetworkId,
    [t('NetworkName')]: infoNetworkName,
    UnicastAddress: infoUnicastAddress,
    [t('GroupAddress')]: infoGroupAddress,
  };
  const color = infoCompareOk ? 'infoText' : 'failureText';
  return (
    <View style={styles.result} aria-live="polite">
      {Object.entries(lines).map(([label, value]) => (
        <Text key={label} color={color}>
          {label}: {String(value ?? '')}
        </Text>
      ))}
      {!!testDetail && (
        <Text kind="strong" color={color}>
          {testDetail}
        </Text>
      )}
      {infoCompareOk && <Button kind="small" label={t('ConfirmPassTest')} onPress={onConfirm} />}
    </View>
  );
};

export const LayoutComponent = ({navigation, route}: FactoryTestProps) => {
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const actions = useActions();
  /** `count`: the same device may be scanned again */
  const [target, setTarget] = useState({mac: route.params?.mac, count: 0});
  // Undefined until a test first reports, which is how the page knows to ask for a code.
  const [state, setState] = useState<FactoryTestState>();
  // Holds the current test for the button handlers, which read it when pressed and so reach the
  // newest one.
  const test = useRef<ReturnType<typeof createFactoryTest>>(undefined);
  // The effect below depends on the object, not on the address in it. Each code makes a new
  // object, so scanning the same device again closes its test and starts one with no results.
  const {isOpen, toggle, takeCode} = useDeviceCode((mac) => setTarget(({count}) => ({mac, count: count + 1})));
  // React runs the cleanup of the old test before this makes the next, so the old link is closed
  // and its hold on the radio given back first. `close` is handed over bare, so it must not rely
  // on `this`. Without an address no test is made.
  useEffect(() => {
    if (!target.mac) return;
    const made = createFactoryTest({mac: target.mac, actions, changed: setState});
    test.current = made;
    return made.close;
  }, [target, actions]);

  // Stands below all hooks, which have to run on each render; the test isn't closed by Bluetooth
  // going off.
  if (!isBluetoothOn) return <BluetoothOff title={t('FactoryTest')} onBack={navigation.goBack} />;
  // Results are kept by device id, so each one appears under its own device, and a device not yet
  // tested, or being tested again, has nothing there.
  const face = state ? (
    <FoundDevices
      link={state}
      isTargeted
      isBusy={state.isTesting}
      onToggle={(id) => test.current?.toggleSelected(id)}
      onRefresh={() => test.current?.scan()}
      more={({id}) =>
        state.results[id] && <Result result={state.results[id]} onConfirm={() => void test.current?.confirmPass()} />
      }
    />
  ) : (
    <Message text={t('ScanDevicesQrCode')} />
  );
  // The camera takes the place of the list, but the test behind it goes on until a new code
  // arrives. The scan button is disabled during a run, as a new code would close the link in the
  // middle of it. The start button needs a device in the list; `!!` keeps a length of 0 from being
  // rendered as a child.
  return (
    <Screen title={t('FactoryTest')} onBack={navigation.goBack}>
      {isOpen ? (
        <View style={styles.camera}>
          <CodeReader onCode={takeCode} />
        </View>
      ) : (
        face
      )}
      <View style={styles.buttons}>
        <Button
          kind="smallOnWall"
          icon={isOpen ? 'close' : 'qrcode-scan'}
          label={t(isOpen ? 'Cancel' : 'ScanQRCode')}
          disabled={state?.isTesting}
          onPress={toggle}
        />
        {!isOpen && !!state?.peripherals.length && (
          <Button wide label={t('StartTest')} busy={state.isTesting} onPress={() => void test.current?.run()} />
        )}
      </View>
    </Screen>
  );
};

const styles = StyleSheet.create({
  camera: {flex: 1, justifyContent: 'center', padding: margin.page},
  result: {alignItems: 'flex-start', gap: space.xs, paddingHorizontal: margin.card, paddingBottom: space.m},
  buttons: {alignItems: 'center', gap: space.m, padding: margin.page, paddingBottom: space.xl},
});
