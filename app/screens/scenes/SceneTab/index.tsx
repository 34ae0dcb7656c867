// The scenes of a group, with everything that its members do in them. Nothing is sent to the lamps.

import {useEffect, useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {getNodesInGroup} from '../../../common/groupQueries';
import type {MeshGroup, ProgramList, ProgramPart} from '../../../common/records';
import {t} from '../../../configs/t';
import {viewOf} from '../../../mesh/runtime/view';
import {groupIcon} from '../../../shell/groupGlyphs';
import {colors, margin, radius, size, space} from '../../../shell/theme';
import {Button, Card, Dialog, Field, Icon, Press, Switch, Text} from '../../../shell/widgets';
import {ColorDialog} from '../../../shell/widgets/ColorDialog';
import type {Hsv} from '../../../shell/widgets/ColorPlane';
import {GroupStrip} from '../../../shell/widgets/GroupStrip';
import {LevelRow} from '../../../shell/widgets/LevelRow';
import {ProgramStrip} from '../../../shell/widgets/ProgramStrip';
import type {RootState} from '../../../store/rootReducer';
import {wholeHsv} from '../../../utils/colors';
import {say} from '../../../utils/say';
import {ColorDisc} from '../shared/ColorDisc';
import {modeName} from '../shared/fixedModes';
import {ModeSheet} from '../shared/ModeSheet';
import {changeParts, nameRefusal, newPart, programNamed, rename} from '../shared/programEdits';

const NAME_LETTERS = 11;
const noGroups: readonly MeshGroup[] = [];
const YELLOW: Hsv = {h: 60, s: 1, v: 1};

const tabState = (state: RootState) => {
  const {mesh, device, nodesFetched, groupSelected} = viewOf(state);
  return {
    groups: mesh?.b_screen_groups ?? noGroups,
    group: groupSelected,
    nodesFetched,
    driver: device.meshModule,
  };
};

const askFor = (what: 'Select' | 'Create') => say(`${t('Please')} ${t(what)} ${t('AScene')}`);

const toHsv = ({h, s, b}: ProgramPart): Hsv => ({h, s: s / 100, v: b / 100});

export const MeshSettingScene = () => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {groups, group, nodesFetched, driver} = useSelector(tabState, shallowEqual);
  const nodes = getNodesInGroup({group, nodesFetched});
  const programs = group?.b_program_lists ?? [];
  const [chosen, setChosen] = useState<string>();
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const [color, setColor] = useState(YELLOW);
  const [scene, setScene] = useState(0);
  const [open, setOpen] = useState<'new' | 'edit' | 'color' | 'modes'>();
  // What was typed stays until it has been saved.
  const [programName, setProgramName] = useState('');
  const close = () => setOpen(undefined);
  useEffect(() => askFor('Select'), []);

  const program = programNamed(programs, chosen);
  const tickedNodes = nodes.filter(({m}) => ticked.includes(m));
  const part = program?.b_program_parts.find(({a}) => a === tickedNodes[0]?.a);

  /** As the group is now: several changes may come between two drawings. */
  const edit = (change: (programs: readonly ProgramList[]) => ProgramList[]) => {
    const now = tabState(getState()).group;
    if (now) actions.saveMeshGroup({name: now.name, b_program_lists: change(now.b_program_lists)});
  };
  const changeTicked = (change: (part: ProgramPart) => Partial<ProgramPart>) => {
    if (!chosen) return;
    const addresses = new Set(tickedNodes.map(({a}) => a));
    edit((now) => changeParts(now, chosen, (each) => (addresses.has(each.a) ? change(each) : undefined)));
  };

  const selectProgram = (next: ProgramList) => {
    setTicked(nodes.map(({m}) => m));
    if (next.name === chosen) return;
    setChosen(next.name);
    const first = next.b_program_parts.find(({a}) => a === nodes[0]?.a);
    if (!first) return;
    setColor(toHsv(first));
    setScene(first.m);
  };
  const selectNode = (mac: string) => {
    if (!program) return askFor(programs.length ? 'Select' : 'Create');
    setTicked(ticked.includes(mac) ? ticked.filter((each) => each !== mac) : [...ticked, mac]);
  };

  const end = () => {
    setProgramName('');
    close();
  };
  const saveProgram = () => {
    const name = programName.trim();
    const own = open === 'edit' ? chosen : undefined;
    const refusal = nameRefusal(programs, name, own);
    if (refusal) return say(refusal);
    if (own) {
      edit((now) => rename(now, own, name));
      setChosen(name);
    } else if (driver) {
      edit((now) => [...now, {name, b_program_parts: nodes.map(({a}) => newPart(a, 0, driver))}]);
    }
    end();
  };
  const delProgram = () => {
    if (program) edit((now) => now.filter(({name}) => name !== chosen));
    else say('NotDeleted');
    setChosen(undefined);
    end();
  };

  const {BRIGHTNESS_MIN = 1, BRIGHTNESS_MAX = 100, COLOR_TEMP_MIN = 1, COLOR_TEMP_MAX = 100} = driver ?? {};
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <GroupStrip
        items={groups.map((each) => ({
          key: each.name,
          name: each.name,
          icon: groupIcon(each),
          chosen: each === group,
          onPress: () => {
            if (each === group) return;
            setChosen(undefined);
            setTicked([]);
            actions.selectMeshGroup(each);
          },
        }))}
      />
      <View style={styles.grid}>
        <Press
          label={t('AddScene')}
          onPress={() => (group ? setOpen('new') : say('SelectOneGroup'))}
          style={[styles.cell, styles.add]}
        >
          <Icon name="plus" />
        </Press>
        {programs.map((each) => (
          <Press
            key={each.name}
            label={each.name}
            aria-pressed={each.name === chosen}
            onPress={() => selectProgram(each)}
            onLongPress={() => {
              setProgramName(each.name);
              selectProgram(each);
              setOpen('edit');
            }}
            style={[styles.cell, each.name === chosen && styles.chosen]}
          >
            <Text kind="strong" align="center" numberOfLines={2} color={each.name === chosen ? 'surface' : 'program'}>
              {each.name}
            </Text>
          </Press>
        ))}
      </View>
      {program && (
        <View style={styles.rename}>
          <Button
            kind="plainOnWall"
            icon="pencil-outline"
            label={t('EditScene')}
            onPress={() => {
              setProgramName(program.name);
              setOpen('edit');
            }}
          />
        </View>
      )}
      <ProgramStrip
        items={nodes.map((node) => ({
          key: node.m,
          name: node.n,
          icon: 'lightbulb-outline',
          chosen: ticked.includes(node.m),
          onPress: () => selectNode(node.m),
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
          <ColorDisc color={color} onPress={() => (tickedNodes.length ? setOpen('color') : askFor('Select'))} />
          <Button kind="small" label={`${modeName(scene)}模式`} onPress={() => setOpen('modes')} disabled={!part} />
        </Card>
      </View>

      <Dialog
        visible={open === 'new' || open === 'edit'}
        size="narrow"
        title={t(open === 'edit' ? 'EditScene' : 'AddScene')}
        onClose={close}
        button={{label: t('Save'), onPress: saveProgram}}
      >
        <Field
          label={t('ModeName')}
          value={programName}
          onChangeText={(typed) => setProgramName(typed.trimStart())}
          maxLength={NAME_LETTERS}
        />
        {open === 'edit' && programs.length > 1 && <Button kind="plain" label={t('Delete')} onPress={delProgram} />}
      </Dialog>
      <ColorDialog
        visible={open === 'color'}
        color={color}
        onChange={setColor}
        onClose={() => {
          const {hue: h, saturation: s, value: b} = wholeHsv(color);
          changeTicked(() => ({h, s, b}));
          close();
        }}
      />
      <ModeSheet
        visible={open === 'modes'}
        onClose={close}
        onChoose={(m) => {
          setScene(m);
          changeTicked(() => ({m}));
        }}
      />
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  page: {paddingBottom: size.tabBarRoom, gap: space.m},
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
  rename: {alignItems: 'flex-end', paddingHorizontal: margin.page},
  cards: {paddingHorizontal: margin.page, gap: margin.between},
  look: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: space.m},
});
