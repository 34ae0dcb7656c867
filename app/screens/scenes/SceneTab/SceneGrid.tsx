/*
 * Draws a group's scenes as a wrapping grid under one full-width cell that adds a new scene. It
 * keeps no state of its own: the scenes, the open one and the way to choose come from the page's
 * hook, while the dialogs for a new or edited scene are left to the caller through callbacks.
 * Without a chosen group the adding cell only asks for one.
 */
import {StyleSheet, View} from 'react-native';
import type {ProgramList} from '../../../common/records';
import {nameOfScene} from '../../../common/sceneName';
import {t} from '../../../configs/t';
import {colors, margin, radius, space} from '../../../shell/theme';
import {Icon, Press, Text} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import type {Scenes} from './useScenes';

interface Props extends Pick<Scenes, 'group' | 'programs' | 'program' | 'selectProgram'> {
  onNew(): void;
  onEdit(program: ProgramList): void;
}

/** A scene opens with a press; a long one edits it too. */
export const SceneGrid = ({group, programs, program, selectProgram, onNew, onEdit}: Props) => (
  <View style={styles.grid}>
    <Press
      label={t('AddScene')}
      onPress={() => (group ? onNew() : say('SelectOneGroup'))}
      style={[styles.cell, styles.add]}
    >
      <Icon name="plus" />
    </Press>
    {programs.map((each) => (
      <Press
        key={each.name}
        label={nameOfScene(each)}
        aria-pressed={each === program}
        onPress={() => selectProgram(each)}
        onLongPress={() => {
          // Chosen first, because the dialog saves and deletes by the chosen name, which may still
          // be that of another scene.
          selectProgram(each);
          onEdit(each);
        }}
        style={[styles.cell, each === program && styles.chosen]}
      >
        <Text kind="strong" align="center" numberOfLines={2} color={each === program ? 'surface' : 'program'}>
          {nameOfScene(each)}
        </Text>
      </Press>
    ))}
  </View>
);

/**
 * Two cells of 40% fit in a row and a third does not; they grow to fill it, so an odd last one
 * takes the whole width.
 */
const styles = StyleSheet.create({
  grid: {flexDirection: 'row', flexWrap: 'wrap', gap: space.s, paddingHorizontal: margin.page},
  cell: {
    flexBasis: '40%',
    flexGrow: 1,
    minHeight: 56,
    paddingHorizontal: space.m,
    borderRadius: radius.card,
    backgroundColor: colors.raised,
  },
  add: {flexBasis: '100%', alignItems: 'center', borderWidth: 1, borderColor: colors.edge},
  chosen: {backgroundColor: colors.ink},
});
