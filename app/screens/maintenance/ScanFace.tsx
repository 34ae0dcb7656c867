import {StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import type {TextKey} from '../../i18n';
import {space} from '../../shell/theme';
import {Button, MovingBar, Text} from '../../shell/widgets';

interface ScanFaceProps {
  hasFailed: boolean;
  text?: TextKey;
  /** looks for the device once more */
  onRetry?: () => void;
}

/** Takes the place of a device that is looked for, or that was not found or could not be connected to. */
export const ScanFace = ({hasFailed, text = 'Scanning', onRetry}: ScanFaceProps) => (
  <View style={styles.face} aria-live="polite">
    {hasFailed ? (
      <>
        <Text align="center">
          {t('CanNotScanTheDevicePleaseLetTheDevicePowerOffThenOn')}
          {t(
            'IfStillCanNotScanTheDeviceMaybeTheBluetoothModuleOfYourPhoneRunIntoBugPleaseSwitchItOffThenOnOrJustRestartYourPhone',
          )}
        </Text>
        {onRetry && <Button label={t('Refresh')} onPress={onRetry} />}
      </>
    ) : (
      <>
        <MovingBar />
        <Text kind="strong" align="center">
          {t(text)}
        </Text>
      </>
    )}
  </View>
);

const styles = StyleSheet.create({
  face: {alignItems: 'center', justifyContent: 'center', gap: space.l, padding: space.xl},
});
