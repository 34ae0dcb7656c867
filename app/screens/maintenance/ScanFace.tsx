/*
 * Shows either a running search or the reason why it ended without a device, with a button to try
 * again. The `mode` of the link and `hasNoConnection` choose between the two. During a search,
 * `followSearch` reports stages that change the words: one replaces the title, a later one adds
 * advice below the moving bar.
 */
import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useActions} from '../../cloud/actions';
import {t} from '../../configs/t';
import type {TextKey} from '../../i18n';
import type {LinkState} from '../../mesh/deviceLink/linkState';
import {space} from '../../shell/theme';
import {Button, MovingBar, Text} from '../../shell/widgets';
import {notFoundHints} from './notFound';
import {followSearch, type SearchStage} from './searchStages';
import {useObstacle} from './useObstacle';

/**
 * `text` does more than label the bar: with any key but 'Scanning' the stages aren't followed, and
 * neither 'Removing' nor the advice can appear.
 */
interface ScanFaceProps extends Pick<LinkState, 'mode'> {
  text?: TextKey;
  /** It was found, but takes no connection. */
  hasNoConnection?: boolean;
  /** looks for the device once more */
  onRetry: () => void;
}

/** Takes the place of a device that is looked for, or that was not found or could not be connected to. */
export const ScanFace = ({mode, text = 'Scanning', hasNoConnection, onRetry}: ScanFaceProps) => {
  const obstacle = useObstacle(mode);
  // A refused connection counts as a failure even while `mode` still says that the link is
  // scanning.
  const hasFailed = hasNoConnection || mode === 'scanError' || mode === 'forbidden';
  const isScanning = !hasFailed && text === 'Scanning';
  const actions = useActions();
  // Not set back here when a search ends, so the last stage can outlive it. That is why the checks
  // below ask for `isScanning` as well as `stage`.
  const [stage, setStage] = useState<SearchStage>('looks');
  // What `followSearch` returns serves as the cleanup, so following ends once the search fails,
  // the text changes or the component goes.
  useEffect(() => (isScanning ? followSearch(actions, setStage) : undefined), [actions, isScanning]);
  // The refused connection comes before any obstacle, since the device was found. With neither of
  // them, the general advice to go closer is shown with its hints.
  const problem = hasNoConnection ? t('DeviceTakesNoConnectionMaybeAnotherPhoneHoldsIt') : obstacle;
  return (
    <View style={styles.face} aria-live="polite">
      {hasFailed ? (
        <>
          <Text align="center">{problem ?? t('DeviceNotHeardGoCloser') + notFoundHints()}</Text>
          <Button label={t('Refresh')} onPress={onRetry} />
        </>
      ) : (
        <>
          <MovingBar />
          <Text kind="strong" align="center">
            {t(isScanning && stage === 'waits' ? 'Removing' : text)}
          </Text>
          {isScanning && stage === 'late' && (
            <Text align="center">{t('DeviceNotHeardGoCloser') + t('MaybeAnotherPhoneHoldsTheDevice')}</Text>
          )}
        </>
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  face: {alignItems: 'center', justifyContent: 'center', gap: space.l, padding: space.xl},
});
