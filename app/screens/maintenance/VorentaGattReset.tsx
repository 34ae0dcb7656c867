// Resets one device over a direct link and, with `btMac`, claims it into the current mesh. A dialog holds it, and closes it
// when it is told that the work is done.

import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../cloud/actions';
import {VorentaController} from '../../cloud/vorenta';
import {t} from '../../configs/t';
import type {ClaimRefusal} from '../../mesh/claims/refusals';
import type {LinkState} from '../../mesh/deviceLink/link';
import {createResetAndClaim, type ResetAndClaimOptions} from '../../mesh/deviceLink/resetAndClaim';
import {viewOf} from '../../mesh/runtime/view';
import {alerts} from '../../platform/alerts';
import {colors, radius, size, space} from '../../shell/theme';
import {Button, OpenBlueTooth, Row, Text} from '../../shell/widgets';
import type {RootState} from '../../store/rootReducer';
import {say} from '../../utils/say';
import {ScanFace} from './ScanFace';

export interface ClaimResult {
  needConfigGateway?: boolean;
  mac?: string;
}

export interface VorentaGattResetProps
  extends Pick<ResetAndClaimOptions, 'autoGatewaySetServerDomain' | 'noEnableGattOfDevice'> {
  mac: string;
  /** the same, to claim it after its reset */
  btMac?: string;
  /** The work is done, and the component may go. */
  cbAfterClaimed?(result: ClaimResult): void;
  onWantInstallGatewayButNotLogin?(): void;
  onClaimTooManyGateways?(): void;
  onWantClaimFlexModuleButNoGateway?(): void;
}

const hosts = {
  gatewayNeedsLogin: 'onWantInstallGatewayButNotLogin',
  tooManyGateways: 'onClaimTooManyGateways',
  flexModuleNeedsGateway: 'onWantClaimFlexModuleButNoGateway',
} as const satisfies Record<ClaimRefusal, keyof VorentaGattResetProps>;

interface Status {
  /** from 0 to 1 */
  progress: number;
  text: string;
  isRunning?: boolean;
}

const scanning: LinkState = {mode: 'scan', isScanning: false, refreshing: true, peripherals: [], connectedId: ''};

export const VorentaGattReset = (props: VorentaGattResetProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const [link, setLink] = useState(scanning);
  const [status, setStatus] = useState<Status>({progress: 0, text: ''});
  const work = useRef<ReturnType<typeof createResetAndClaim>>(undefined);
  const latest = useRef(props);
  latest.current = props;
  const {btMac} = props;

  useEffect(() => {
    const {mac, btMac, autoGatewaySetServerDomain, noEnableGattOfDevice} = latest.current;
    const isRefusable = Object.values(hosts).some((callback) => latest.current[callback]);
    const made = createResetAndClaim({
      mac,
      btMac,
      autoGatewaySetServerDomain,
      noEnableGattOfDevice,
      view: () => viewOf(getState()),
      actions,
      controller: VorentaController,
      serverAddress: () => getState().localPersistence.serverAddr,
      changed: setLink,
      told: (progress, text) => setStatus((before) => ({...before, progress, text: text ?? before.text})),
      forbidden: () => say('PleaseAllowNearbyDevicesInAppPermissionOfPhoneSettings', {ms: 3900}),
      refused: isRefusable ? (reason) => latest.current[hosts[reason]]?.() : undefined,
    });
    work.current = made;
    return made.close;
  }, [actions, getState]);

  const run = async () => {
    setStatus({progress: 0, text: '', isRunning: true});
    const outcome = await work.current?.run();
    const finish = (result: ClaimResult) => latest.current.cbAfterClaimed?.(result);
    if (!outcome || outcome.result === 'closed') return;
    if (outcome.result === 'busy') return say('WaitResetting');
    // A gateway stays marked as running until its dialog closes.
    if (outcome.result === 'gatewayClaimed') {
      const hint = t('GatewayAddedSuccessfullyPleaseRememberGoToConfigHttpConnectionOfTheGateway');
      return alerts.alert(t('Remind'), hint, [
        {text: t('Cancel'), onPress: () => finish({})},
        {text: t('Confirm'), onPress: () => finish({needConfigGateway: true, mac: btMac})},
      ]);
    }
    setStatus({progress: 0, text: outcome.result === 'failed' ? outcome.text : ''});
    if (outcome.result === 'done') finish({});
  };

  if (!isBluetoothOn) return <OpenBlueTooth color={colors.soft} />;
  const [found] = link.peripherals;
  if (!found) return <ScanFace hasFailed={link.mode === 'scanError'} />;
  const {progress, text, isRunning} = status;
  return (
    <View style={styles.page}>
      <Row ground="apart" label={`${found.rssi}db`} labelKind="second" value={found.name} />
      {!btMac && (
        <Text color="failureText" align="center">
          {t('ResetDeviceWillResetAllConfigurationOfIt')}
        </Text>
      )}
      <View aria-live="polite" style={styles.status}>
        <Text align="center" color={isRunning ? 'ink' : 'failureText'}>
          {text}
        </Text>
      </View>
      {isRunning && btMac ? (
        <View
          role="progressbar"
          aria-label={text || t('Claim')}
          aria-valuenow={Math.round(progress * 100)}
          style={styles.groove}
        >
          <View style={[styles.bar, {width: `${progress * 100}%`}]} />
        </View>
      ) : (
        <Button wide label={t(btMac ? 'Claim' : 'Reset')} onPress={run} busy={isRunning} />
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  page: {gap: space.l, paddingBottom: space.m},
  // Room for two lines, so that nothing moves while the work goes on.
  status: {minHeight: 44, justifyContent: 'center'},
  groove: {height: size.field, borderRadius: radius.pill, backgroundColor: colors.groove, overflow: 'hidden'},
  bar: {height: size.field, backgroundColor: colors.action},
});
