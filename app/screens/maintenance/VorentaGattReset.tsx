// Resets one device over a direct link and, with `btMac`, claims it into the current mesh. A dialog holds it, and closes it
// when it is told that the work is done.

import {StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import type {ClaimRefusal} from '../../runtime/claims/refusals';
import {colors, radius, size, space} from '../../shell/theme';
import {Button, OpenBlueTooth, Row, Text} from '../../shell/widgets';
import {ScanFace} from './ScanFace';
import {type ResetTarget, useResetAndClaim} from './useResetAndClaim';

interface VorentaGattResetProps extends Omit<ResetTarget, 'byHand' | 'refused'> {
  mac: string;
  onWantInstallGatewayButNotLogin?(): void;
  onClaimTooManyGateways?(): void;
  onWantClaimFlexModuleButNoGateway?(): void;
}

const hosts = {
  gatewayNeedsLogin: 'onWantInstallGatewayButNotLogin',
  tooManyGateways: 'onClaimTooManyGateways',
  flexModuleNeedsGateway: 'onWantClaimFlexModuleButNoGateway',
} as const satisfies Record<ClaimRefusal, keyof VorentaGattResetProps>;

export const VorentaGattReset = (props: VorentaGattResetProps) => {
  const {btMac} = props;
  const isRefusable = Object.values(hosts).some((callback) => props[callback]);
  const {isBluetoothOn, link, status, refresh, run} = useResetAndClaim({
    ...props,
    refused: isRefusable ? (reason) => props[hosts[reason]]?.() : undefined,
  });

  if (!isBluetoothOn) return <OpenBlueTooth color={colors.soft} />;
  const [found] = link.peripherals;
  if (!found) return <ScanFace mode={link.mode} onRetry={refresh} />;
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
          aria-label={t('Claim')}
          aria-valuenow={Math.round(progress * 100)}
          style={styles.groove}
        >
          <View style={[styles.bar, {width: `${progress * 100}%`}]} />
        </View>
      ) : (
        <Button wide label={t(btMac ? 'Claim' : 'Reset')} onPress={() => void run()} busy={isRunning} />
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
