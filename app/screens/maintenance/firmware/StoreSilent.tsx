import type {RefObject} from 'react';
import {StyleSheet} from 'react-native';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Button, Card, Text} from '../../../shell/widgets';
import type {ListedUpdate, Updates} from './updates';

interface StoreSilentProps {
  devices: readonly ListedUpdate[];
  updates: RefObject<Updates | undefined>;
}

/** Says why nobody knows whether the devices are up to date, and offers to ask once more. */
export const StoreSilent = ({devices, updates}: StoreSilentProps) => {
  const isSilent = devices.some(({images}) => images.some(({hasNoAnswer}) => hasNoAnswer));
  if (!isSilent) return null;
  return (
    <Card style={styles.card}>
      <Text aria-live="polite" color="failureText" style={styles.text}>
        {t('CanNotGetVersionsFromServerPleaseCheckTheNetworkOfYourPhone')}
      </Text>
      <Button
        kind="small"
        label={t('Refresh')}
        busy={devices.some(({isBusy}) => isBusy)}
        onPress={() => void updates.current?.listAgain()}
      />
    </Card>
  );
};

const styles = StyleSheet.create({
  card: {flexDirection: 'row', alignItems: 'center', gap: space.m},
  text: {flex: 1},
});
