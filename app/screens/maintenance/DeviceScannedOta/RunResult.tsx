/*
 * Sums up a run of updates from the list of devices alone: it picks those that took part, splits
 * them into failed and done, and draws a card with the count, the cause and a button to try again.
 * It draws nothing while no device belongs to a run.
 */
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Button, Card, Text} from '../../../shell/widgets';
import type {ListedUpdate} from '../firmware/updates';

interface RunResultProps {
  devices: readonly ListedUpdate[];
  onTryAgain(): void;
}

/** How the latest run has ended, as its devices may be out of sight. */
export const RunResult = ({devices, onTryAgain}: RunResultProps) => {
  // Devices that are listed but did not take part must not count in the total.
  const run = devices.filter(({isInRun}) => isInRun);
  if (!run.length) return null;
  const failed = run.filter(({status}) => status?.end === 'failed');
  // Whatever has not failed counts as done: 5 devices in the run with 2 failures give "3 / 5".
  const done = run.length - failed.length;
  const reasons = new Set(failed.map(({status}) => status?.text));
  // Two failures with the same text leave one entry in the set, and that text is shown. Different
  // texts give the general message, as no single one would fit all names below it.
  const why = reasons.size === 1 ? [...reasons][0] : t('OtaFailed');
  return (
    <Card style={styles.card}>
      <View aria-live="polite" style={styles.text}>
        {done > 0 && (
          <Text color={failed.length ? 'ink' : 'okText'}>{`${t('OtaSuccessful')}: ${done} / ${run.length}`}</Text>
        )}
        {failed.length > 0 && (
          <>
            <Text kind="small" color="failureText">
              {why}
            </Text>
            <Text kind="small" color="soft" numberOfLines={2}>
              {failed.map(({device, mac}) => device?.name ?? mac).join(', ')}
            </Text>
          </>
        )}
      </View>
      {failed.length > 0 && <Button kind="small" label={t('TryAgain')} onPress={onTryAgain} />}
    </Card>
  );
};

const styles = StyleSheet.create({
  // The button stands below where the words would get too narrow beside it.
  card: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: space.m,
    alignSelf: 'stretch',
  },
  text: {flexGrow: 1, flexShrink: 1, flexBasis: 220, gap: space.xs},
});
