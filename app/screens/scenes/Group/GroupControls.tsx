/*
 * Picks one of three rows for the group page. While the strings are being arranged, it offers only
 * to save the layout. Otherwise an edition that edits group addresses shows the number as a key,
 * and the others show the keys for sharing and adding. The work itself is done by the functions
 * handed in.
 */
import {StyleSheet, View} from 'react-native';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {Button, Text} from '../../../shell/widgets';
import {getGroupAddrSlash} from './groupAddress';
import type {useCascade} from './useCascade';
import type {OpenGroup} from './useGroup';

interface Props extends Pick<OpenGroup, 'group' | 'draft' | 'share'> {
  cascade: ReturnType<typeof useCascade>;
  onNumber(): void;
  onAdd(): void;
}

const Words = ({text}: {text: string}) => (
  <Text color="barSoft" style={styles.words}>
    {text}
  </Text>
);

/** What can be done to the group in the way in which its members are shown. */
export function GroupControls({group, draft, share, cascade, onNumber, onAdd}: Props) {
  // Comes before the question about the edition, so that a layout begun can be saved in any of
  // them.
  if (cascade.isOn) {
    return (
      <View style={styles.row}>
        <Words text={t('DragToModifyLayout')} />
        <Button label={t('Save')} onPress={cascade.save} busy={cascade.isSaving} />
      </View>
    );
  }
  if (config.hwGroupAddrEditOnly) {
    // Takes the number from the draft, so the key shows a new choice before it is saved.
    const number = getGroupAddrSlash(group.group_address, draft.number ?? 0);
    return (
      <View style={styles.row}>
        <Words text={t('GroupAddress')} />
        <Button kind="smallOnWall" label={number} onPress={onNumber} />
      </View>
    );
  }
  // The group of all gets no key for adding, and one for sharing only once it has an id. Without a
  // share function that key is drawn but disabled.
  return (
    <View style={styles.row}>
      {(!group.is_all_group || !!group.id) && (
        <Button
          kind="smallOnWall"
          icon="share-variant-outline"
          label={t('Share')}
          onPress={share ?? (() => undefined)}
          disabled={!share}
        />
      )}
      {!group.is_all_group && <Button kind="smallOnWall" icon="plus" label={t('AddDevices')} onPress={onAdd} />}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: space.s,
    paddingHorizontal: margin.page,
    paddingBottom: space.s,
  },
  words: {flex: 1},
});
