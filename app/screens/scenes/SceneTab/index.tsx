// The scenes of a group, with everything that its members do in them. Nothing is sent to the lamps.

import {useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {nameLetters} from '../../../common/nameLetters';
import type {ProgramList} from '../../../common/records';
import {nameOfScene} from '../../../common/sceneName';
import {t} from '../../../configs/t';
import {groupIcon} from '../../../shell/groupGlyphs';
import {margin, size, space} from '../../../shell/theme';
import {Button, Card, Dialog, Field, Switch} from '../../../shell/widgets';
import {ColorDialog} from '../../../shell/widgets/ColorDialog';
import {GroupStrip} from '../../../shell/widgets/GroupStrip';
import {LevelRow} from '../../../shell/widgets/LevelRow';
import {ProgramStrip} from '../../../shell/widgets/ProgramStrip';
import {ColorDisc} from '../shared/ColorDisc';
import {modeName} from '../shared/fixedModes';
import {ModeSheet} from '../shared/ModeSheet';
import {SceneGrid} from './SceneGrid';
import {askFor, useScenes} from './useScenes';

/**
 * Draws what the hook gives and keeps only which dialog is open and the name being typed. A scene
 * has to be open and a lamp ticked before there is a `part`; until then the rows, the switch and
 * the mode button are disabled and show stand-by values. Their changes go through `changeTicked`
 * to every ticked lamp, though the values shown are those of the first one.
 */
export const MeshSettingScene = () => {
  const scenes = useScenes();
  const {groups, group, nodes, driver, programs, program, ticked, part, color, selectProgram, changeTicked} = scenes;
  // One value for all dialogs, so that no two can be open at once; undefined means that all are
  // closed.
  const [open, setOpen] = useState<'new' | 'edit' | 'color' | 'modes'>();
  // What was typed stays until it has been saved.
  const [programName, setProgramName] = useState('');
  // Closes without touching the typed name, unlike `end`.
  const close = () => setOpen(undefined);
  // Starts from the name as it is shown, not as it is stored. Saved unchanged, it equals what
  // `saveProgram` compares with, and the dialog closes without a rename.
  const edit = (scene: ProgramList) => {
    setProgramName(nameOfScene(scene));
    setOpen('edit');
  };
  // For a finished job: after a delete, or once `saveProgram` has given true. A refused name gives
  // false, so that the dialog stays open with the text still in it.
  const end = () => {
    setProgramName('');
    close();
  };

  // The limits come from the driver; 1 to 100 stands in where there is no driver or it leaves a
  // limit undefined. The upper limits are also what the rows show while there is no `part`.
  const {BRIGHTNESS_MIN = 1, BRIGHTNESS_MAX = 100, COLOR_TEMP_MIN = 1, COLOR_TEMP_MAX = 100} = driver ?? {};
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <GroupStrip
        items={groups.map((each) => ({
          key: each.name,
          name: each.name,
          icon: groupIcon(each),
          chosen: each === group,
          // Choosing another group also drops the open scene and the ticks, which disables the
          // controls below until a scene is opened.
          onPress: () => scenes.selectGroup(each),
        }))}
      />
      <SceneGrid {...{group, programs, program, selectProgram}} onNew={() => setOpen('new')} onEdit={edit} />
      <View style={styles.rename}>
        <Button
          kind="plainOnWall"
          icon="pencil-outline"
          label={t('EditScene')}
          onPress={() => program && edit(program)}
          disabled={!program}
        />
      </View>
      <ProgramStrip
        isMulti
        items={nodes.map((node) => ({
          key: node.m,
          name: node.n,
          icon: 'lightbulb-outline',
          chosen: ticked.includes(node.m),
          // Ticks or unticks one lamp by its `m`, the same key by which `chosen` looks it up.
          // While no scene is open, the press only asks for one.
          onPress: () => scenes.selectNode(node.m),
        }))}
      />
      <View style={styles.cards}>
        <Card>
          <LevelRow
            label={t('Brightness')}
            value={part?.b ?? BRIGHTNESS_MAX}
            min={BRIGHTNESS_MIN}
            max={BRIGHTNESS_MAX}
            disabled={!part}
            onDone={(b) => changeTicked(() => ({b}))}
          />
          <LevelRow
            label={t('CCT')}
            value={part?.t ?? COLOR_TEMP_MAX}
            min={COLOR_TEMP_MIN}
            max={COLOR_TEMP_MAX}
            disabled={!part}
            onDone={(value) => changeTicked(() => ({t: value}))}
          />
        </Card>
        <Card style={styles.look}>
          <Switch
            label={t('Power')}
            value={!part || part.o === 1}
            disabled={!part}
            onChange={() => changeTicked(({o}) => ({o: o ? 0 : 1}))}
          />
          <ColorDisc color={color} onPress={() => (ticked.length ? setOpen('color') : askFor('Select'))} />
          <Button
            kind="small"
            label={`${modeName(part?.m ?? 0)}模式`}
            onPress={() => setOpen('modes')}
            disabled={!part}
          />
        </Card>
      </View>

      <Dialog
        visible={open === 'new' || open === 'edit'}
        size="narrow"
        title={t(open === 'edit' ? 'EditScene' : 'AddScene')}
        onClose={close}
        button={{label: t('Save'), onPress: () => scenes.saveProgram(programName, open === 'new') && end()}}
      >
        <Field
          label={t('ModeName')}
          value={programName}
          onChangeText={(typed) => setProgramName(typed.trimStart())}
          maxLength={nameLetters.scene}
        />
        {open === 'edit' && programs.length > 1 && (
          <Button
            kind="plain"
            label={t('Delete')}
            onPress={() => {
              // Deletes by the chosen name, not by what is in the field, so a half-typed new name
              // does no harm. `end` then clears the field, or the next new scene would start with
              // the name of the deleted one.
              scenes.delProgram();
              end();
            }}
          />
        )}
      </Dialog>
      <ColorDialog
        visible={open === 'color'}
        color={color}
        onChange={scenes.setColor}
        onClose={() => {
          // `setColor` only collects what was touched; it reaches the group here, in one change
          // for the whole visit to the dialog. Without this call the picked colour would also stay
          // in the hook and go on covering the stored one.
          scenes.saveColor();
          close();
        }}
      />
      <ModeSheet visible={open === 'modes'} onClose={close} onChoose={(m) => changeTicked(() => ({m}))} />
    </ScrollView>
  );
};

/**
 * The space at the bottom lets the last card scroll clear of the tab bar.
 */
const styles = StyleSheet.create({
  page: {paddingBottom: size.tabBarRoom, gap: space.m},
  rename: {alignItems: 'flex-end', paddingHorizontal: margin.page},
  cards: {paddingHorizontal: margin.page, gap: margin.between},
  look: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: space.m},
});
