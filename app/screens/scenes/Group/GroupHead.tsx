/*
 * Draws the head of the group page: the icon as a key with a small pencil on it, and beside it the
 * name, as a field or as plain text. It keeps no state. Icon and name come in apart from the
 * group, so what has been chosen or typed shows while the group itself is still unchanged.
 */
import {StyleSheet, View} from 'react-native';
import {nameLetters} from '../../../common/nameLetters';
import type {MeshGroup} from '../../../common/records';
import {t} from '../../../configs/t';
import {groupIcon} from '../../../shell/groupGlyphs';
import {colors, margin, size, space} from '../../../shell/theme';
import {Field, Icon, Press, Text, useLying} from '../../../shell/widgets';

interface GroupHeadProps {
  group: MeshGroup;
  /**
   * Drawn in place of the group's own location_image.
   */
  icon: string;
  onIcon(): void;
  address: string;
  /**
   * Goes into the field only; without onName the text shows the group's own name.
   */
  name: string;
  /** absent where it cannot be changed here */
  onName?(name: string): void;
}

/** What a group looks like and is called. */
export const GroupHead = ({group, icon, onIcon, address, name, onName}: GroupHeadProps) => {
  // Beside the list the name needs the room.
  const side = useLying() ? 56 : 88;
  // The glyph takes half of the side, 44 of 88 or 28 of 56. In the field, blanks are dropped at
  // the start only: one at the end has to stay while typing, or no second word could follow.
  return (
    <View style={styles.head}>
      <Press label={t('SelectOneIcon')} onPress={onIcon} style={[styles.icon, {width: side, height: side}]}>
        <Icon name={groupIcon({location_image: icon})} size={side / 2} />
        <View style={styles.pencil}>
          <Icon name="pencil-outline" size={14} color="surface" />
        </View>
      </Press>
      <View style={styles.words}>
        <Text kind="second" color="barSoft">
          {`${address} ${t('Name')}`}
        </Text>
        {onName ? (
          <Field
            label={t('GroupName')}
            value={name}
            onChangeText={(typed) => onName(typed.trimStart())}
            maxLength={nameLetters.group}
          />
        ) : (
          <Text kind="message" color="barText" numberOfLines={2}>
            {group.name}
          </Text>
        )}
      </View>
    </View>
  );
};

/**
 * The pencil hangs 4 points over the corner of the icon, and half its side as radius makes it a
 * circle. The words keep at least the height of a field, also where the name is plain text.
 */
const styles = StyleSheet.create({
  head: {flexDirection: 'row', alignItems: 'center', gap: space.l, padding: margin.page, paddingTop: space.l},
  icon: {borderRadius: 26, alignItems: 'center', backgroundColor: colors.raised},
  pencil: {
    position: 'absolute',
    right: -4,
    bottom: -4,
    width: 24,
    height: 24,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.ink,
  },
  words: {flex: 1, gap: space.xs, minHeight: size.field},
});
