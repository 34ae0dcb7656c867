import {StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import type {TextKey} from '../../i18n';
import type {LinkState} from '../../mesh/deviceLink/link';
import {space} from '../../shell/theme';
import {Button, MovingBar, Text} from '../../shell/widgets';
import {useObstacle} from './useObstacle';

interface ScanFaceProps extends Pick<LinkState, 'mode'> {
  text?: TextKey;
  /** looks for the device once more */
  onRetry: () => void;
}

/** Takes the place of a device that is looked for, or that was not found or could not be connected to. */
export const ScanFace = ({mode, text = 'Scanning', onRetry}: ScanFaceProps) => {
  const obstacle = useObstacle(mode);
  const hasFailed = mode === 'scanError' || mode === 'forbidden';
  return (
    <View style={styles.face} aria-live="polite">
      {hasFailed ? (
        <>
          <Text align="center">
            {obstacle ??
              t('CanNotScanTheDevicePleaseLetTheDevicePowerOffThenOn') +
                t(
                  'IfStillCanNotScanTheDeviceMaybeTheBluetoothModuleOfYourPhoneRunIntoBugPleaseSwitchItOffThenOnOrJustRestartYourPhone',
                )}
          </Text>
          <Button label={t('Refresh')} onPress={onRetry} />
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
};

const styles = StyleSheet.create({
  face: {alignItems: 'center', justifyContent: 'center', gap: space.l, padding: space.xl},
});
