/*
 * Shows the name and the icon of a group for editing, without any state of its own. The caller
 * owns the draft: each change sends up a whole new one, and the caller passes it back in to be
 * seen. Saving, deleting and closing are left to the caller too.
 */
import {StyleSheet, View} from 'react-native';
import {groupIcons} from '../../../common/groupIcons';
import {nameLetters} from '../../../common/nameLetters';
import type {MeshGroup} from '../../../common/records';
import {t} from '../../../configs/t';
import {groupGlyph} from '../../../shell/groupGlyphs';
import {space} from '../../../shell/theme';
import {Button, Dialog, Field} from '../../../shell/widgets';
import {GroupStrip} from '../../../shell/widgets/GroupStrip';
import type {GroupDraft} from './groupEdits';

interface GroupDialogProps {
  /** absent for a new one */
  group?: MeshGroup;
  /**
   * Only leading spaces are cut while typing, so that "Living " can still grow into "Living room".
   * Trailing ones are for the caller to remove on saving.
   */
  draft: GroupDraft;
  onChange(draft: GroupDraft): void;
  onSave(): void;
  onDelete(): void;
  onClose(): void;
}

/** Name and icon of a group. */
export const GroupDialog = ({group, draft, onChange, onSave, onDelete, onClose}: GroupDialogProps) => (
  <Dialog
    visible
    ignoresBack
    title={t(group ? 'Edit' : 'NewGroup').trim()}
    onClose={onClose}
    button={{label: t('Save'), onPress: onSave}}
  >
    <Field
      label={t('GroupName')}
      value={draft.name}
      onChangeText={(text) => onChange({...draft, name: text.trimStart()})}
      maxLength={nameLetters.group}
    />
    <View style={styles.icons}>
      <GroupStrip
        items={groupIcons.map(({name}) => ({
          key: name,
          name: t(name),
          icon: groupGlyph(name) ?? 'home-lightbulb-outline',
          chosen: draft.icon === name,
          // The icon is kept by its name in groupIcons, which also serves as the text key for its
          // label.
          onPress: () => onChange({...draft, icon: name}),
        }))}
      />
    </View>
    {group && !group.is_all_group && <Button kind="plain" label={t('DeleteGroup')} onPress={onDelete} />}
  </Dialog>
);

const styles = StyleSheet.create({icons: {marginHorizontal: -20, paddingVertical: space.s}});
