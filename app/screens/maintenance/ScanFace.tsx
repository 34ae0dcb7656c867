import {StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import type {TextKey} from '../../i18n';
import {space} from '../../shell/theme';
import {MovingBar, Text} from '../../shell/widgets';

/** Takes the place of a device that is looked for, or that was not found or could not be connected to. */
export const ScanFace = ({hasFailed, text = 'Scanning'}: {hasFailed: boolean; text?: TextKey}) => (
  <View style={styles.face} aria-live="polite">
    {hasFailed ? (
      <Text align="center">
        {t('CanNotScanTheDevicePleaseLetTheDevicePowerOffThenOn')}
        {t(
          'IfStillCanNotScanTheDeviceMaybeTheBluetoothModuleOfYourPhoneRunIntoBugPleaseSwitchItOffThenOnOrJustRestartYourPhone',
        )}
      </Text>
    ) : (
      <>
        <MovingBar label={t(text)} />
        <Text kind="strong" align="center">
          {t(text)}
        </Text>
      </>
    )}
  </View>
);

const styles = StyleSheet.create({
  face: {alignItems: 'center', justifyContent: 'center', gap: space.m, paddingVertical: space.xl},
});
