// The lamps of the current mesh over Bluetooth: everybody, a group or one lamp is switched, coloured and dimmed, plays an
// effect, or shows a scene of its group.

import {useEffect, useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {getNodesInGroup} from '../../../common/groupQueries';
import type {MeshGroup} from '../../../common/records';
import {nameOfScene} from '../../../common/sceneName';
import {t} from '../../../configs/t';
import {groupIcon} from '../../../shell/groupGlyphs';
import {margin, size, space} from '../../../shell/theme';
import {useWatchedLamps} from '../../../shell/useLamps';
import {BluetoothOff, Button, Card, Screen, Text} from '../../../shell/widgets';
import {ColorDialog} from '../../../shell/widgets/ColorDialog';
import type {Hsv} from '../../../shell/widgets/ColorPlane';
import {GroupStrip} from '../../../shell/widgets/GroupStrip';
import {LevelRow} from '../../../shell/widgets/LevelRow';
import {PowerPair} from '../../../shell/widgets/PowerPair';
import {ProgramStrip} from '../../../shell/widgets/ProgramStrip';
import {StateLine} from '../../../shell/widgets/StateLine';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {ColorDisc} from '../shared/ColorDisc';
import {modeName} from '../shared/fixedModes';
import {ModeSheet} from '../shared/ModeSheet';
import {createControl} from './homeControl';

/**
 * The part of the navigator that this page uses. `addListener` returns the function that removes
 * the listener, which the effect below hands on as its cleanup.
 */
interface HomeProps {
  navigation: {
    addListener(event: 'focus', handler: () => void): () => void;
    navigate(route: string): void;
    /** where the edition has a side panel */
    toggleDrawer?(): void;
  };
}

/**
 * One constant for all calls: a new empty array each time would differ under `shallowEqual` and
 * draw the page again at every change of the store.
 */
const noGroups: readonly MeshGroup[] = [];

/**
 * Used by the selector and also called directly with `getState()`, where an effect needs the
 * groups of that moment. The chosen lamp is looked up again by its address, so it becomes
 * undefined once it has left the mesh, even if the store still holds the old choice.
 */
const homeState = (state: RootState) => {
  const {mesh, device, nodesFetched, groupSelected} = viewOf(state);
  return {
    mesh,
    groups: mesh?.b_screen_groups ?? noGroups,
    group: groupSelected,
    node: nodesFetched.find(({a}) => a === device.nodeSelected?.a),
    nodesFetched,
    online: device.meshOnline,
    driver: device.meshModule,
    connected: device.connected,
    isBluetoothOn: device.bluetoothEnabled,
  };
};

/**
 * What the disc shows until a colour is picked; it is not read from a lamp.
 */
const YELLOW: Hsv = {h: 60, s: 1, v: 1};

export const LayoutComponent = ({navigation}: HomeProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  // `homeState` makes a new object at each call, so its fields are compared one by one. `phone`
  // collects what is left, `connected` and `isBluetoothOn`.
  const {mesh, groups, group, node, nodesFetched, online, driver, ...phone} = useSelector(homeState, shallowEqual);
  useWatchedLamps(false);
  // Made once, through the initializer, because the control holds the colour that is waiting and
  // its timer. A new one at each render would lose track of them.
  const [control] = useState(() => createControl(getState));
  // When the page goes away, a colour that is still waiting is cancelled and not sent.
  useEffect(() => control.end, [control]);
  // The defaults give the sliders a range while there is no driver yet.
  const {BRIGHTNESS_MIN = 1, BRIGHTNESS_MAX = 100, COLOR_TEMP_MIN = 1, COLOR_TEMP_MAX = 100} = driver ?? {};
  const [color, setColor] = useState(YELLOW);
  // This and the next two are starting positions that do not follow the lamps. The sliders raise a
  // value to the driver's minimum: with `BRIGHTNESS_MIN` at 10, this 5 would be shown as 10.
  const [brightness, setBrightness] = useState(5);
  const [colorTemp, setColorTemp] = useState(12);
  const [scene, setScene] = useState(0);
  // The name of the scene pressed last, which marks it in the strip. It does not say that the
  // lamps still show it.
  const [programSelected, setProgramSelected] = useState<string>();
  const [open, setOpen] = useState<'color' | 'modes'>();
  const close = () => setOpen(undefined);

  // Each return to the page starts again with the first group and no single lamp. The groups are
  // read when the event comes and are not a dependency, so a change in the groups does not reset
  // what the user has chosen.
  useEffect(() => {
    const select1stGroup = () => {
      const [first] = homeState(getState()).groups;
      if (!first) return;
      actions.selectMeshGroup(first);
      actions.selectMeshNode(undefined);
    };
    // Called at once as well, so that the first choice does not depend on a focus event coming
    // after the listener is added.
    select1stGroup();
    return navigation.addListener('focus', select1stGroup);
  }, [navigation, actions, getState]);
  // The selected one has gone.
  const hasNobody = !group && groups.length > 0;
  // Runs when the selected group disappears while others remain. With no groups at all `hasNobody`
  // is false and nothing is selected.
  useEffect(() => {
    if (hasNobody) actions.selectMeshGroup(homeState(getState()).groups[0]);
  }, [hasNobody, actions, getState]);

  // Both early returns must stay below the hooks, which React needs in the same number and order
  // at every render.
  if (!mesh) return <Screen />;
  if (!phone.isBluetoothOn) return <BluetoothOff />;

  const members = getNodesInGroup({group, nodesFetched});
  // Matched by MAC address: an entry in `online` that has none yet does not make a lamp count as
  // online.
  const isOnline = (mac: string) => online.some((entry) => entry.macAddress === mac && entry.isOnline);
  // Its presence decides the button on the left: the side panel where there is one, otherwise the
  // settings page.
  const {toggleDrawer} = navigation;
  return (
    <Screen
      title="KQ4M"
      left={
        toggleDrawer
          ? {image: 'menu', label: t('Set'), onPress: toggleDrawer}
          : {image: 'cog-outline', label: t('Setting'), onPress: () => navigation.navigate('MeshSetting')}
      }
      right={driver ? {text: 'test', onPress: () => navigation.navigate('MeshTest')} : undefined}
    >
      <StateLine text={!phone.connected && t('Connecting')} />
      <ScrollView contentContainerStyle={styles.page}>
        <GroupStrip
          items={groups.map((each) => ({
            key: each.name,
            name: each.name,
            icon: groupIcon(each),
            chosen: each === group && (node ? 'framed' : true),
            // The single lamp is cleared too, otherwise presses would still go to it alone. The
            // mark on a scene goes because the strip below now lists those of another group.
            onPress: () => {
              actions.selectMeshGroup(each);
              actions.selectMeshNode(undefined);
              setProgramSelected(undefined);
            },
          }))}
        />
        {members.length ? (
          <ProgramStrip
            items={members.map((each) => ({
              key: each.m,
              name: each.n || String(each.a),
              chosen: each === node,
              status: isOnline(each.m) ? {dot: 'online', label: t('Online')} : {dot: 'offline', label: t('Offline')},
              // Pressing the chosen lamp again does not release it; pressing a group does.
              onPress: () => actions.selectMeshNode(each),
            }))}
          />
        ) : (
          <Text color="barSoft" align="center" style={styles.nobody}>
            {t('NoDeviceInThisGroup')}
          </Text>
        )}
        <View style={styles.power}>
          <PowerPair onSwitch={control.changePower}>
            <ColorDisc color={color} onPress={() => setOpen('color')} />
          </PowerPair>
        </View>
        <View style={styles.cards}>
          <Card style={styles.mode}>
            <Text style={styles.words}>{modeName(scene)}</Text>
            <Button kind="small" label="模式" onPress={() => setOpen('modes')} />
          </Card>
          <Card>
            <LevelRow
              label={t('Brightness')}
              value={Math.max(brightness, BRIGHTNESS_MIN)}
              min={BRIGHTNESS_MIN}
              max={BRIGHTNESS_MAX}
              onDone={(value) => {
                setBrightness(value);
                // The colour on the disc goes along, so a lamp that takes colour gets that hue
                // with the new brightness. Strings get the level alone.
                control.changeBrightness(value, color);
              }}
            />
            <LevelRow
              label={t('CCT')}
              value={Math.max(colorTemp, COLOR_TEMP_MIN)}
              min={COLOR_TEMP_MIN}
              max={COLOR_TEMP_MAX}
              onDone={(value) => {
                setColorTemp(value);
                control.changeColorTemp(value);
              }}
            />
          </Card>
        </View>
        <ProgramStrip
          beads
          items={(group?.b_program_lists ?? []).map((program) => ({
            key: program.name,
            name: nameOfScene(program),
            chosen: program.name === programSelected,
            onPress: () => {
              // Marked by its stored name, as in `chosen` above, while the label comes from
              // `nameOfScene` and may differ from it.
              setProgramSelected(program.name);
              void control.playProgram(program);
            },
          }))}
        />
      </ScrollView>
      <ColorDialog
        visible={open === 'color'}
        color={color}
        onChange={(chosen) => {
          // The disc follows every colour at once, while the control waits for the finger to rest
          // before it sends one.
          setColor(chosen);
          control.changeColor(chosen);
        }}
        onClose={close}
      />
      <ModeSheet
        visible={open === 'modes'}
        onClose={close}
        onChoose={(chosen) => {
          setScene(chosen);
          // The effect is sent in the colour on the disc, so picking a colour first decides how
          // the effect starts out.
          control.changeScene(chosen, color);
        }}
      />
    </Screen>
  );
};

const styles = StyleSheet.create({
  page: {paddingTop: space.s, paddingBottom: size.tabBarRoom, gap: space.m},
  nobody: {minHeight: size.touch, padding: space.s},
  power: {paddingVertical: space.l},
  cards: {paddingHorizontal: margin.page, gap: margin.between},
  mode: {flexDirection: 'row', alignItems: 'center', paddingVertical: space.s},
  words: {flex: 1},
});
