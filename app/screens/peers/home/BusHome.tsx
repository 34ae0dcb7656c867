// The home of editions whose lamps hang on the buses of gateways: a group or one device is chosen, switched, dimmed and put
// into one of its scenes. Editions give it their title bar and their way to send.

import {type ReactNode, useState} from 'react';
import {ScrollView, StyleSheet, useWindowDimensions, View} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {MeshNode, ProgramList} from '../../../common/records';
import {nameOfScene} from '../../../common/sceneName';
import {t} from '../../../configs/t';
import {groupGlyph} from '../../../shell/groupGlyphs';
import {colors, margin, size, space} from '../../../shell/theme';
import {BluetoothOff, Button, Card, Press, Screen, Text, useLargeType} from '../../../shell/widgets';
import {GroupStrip, type GroupStripItem} from '../../../shell/widgets/GroupStrip';
import {Level} from '../../../shell/widgets/Level';
import {PowerPair} from '../../../shell/widgets/PowerPair';
import {ProgramStrip} from '../../../shell/widgets/ProgramStrip';
import type {ScreenProps} from '../../../shell/widgets/Screen';
import {UprightSlider} from '../../../shell/widgets/UprightSlider';
import type {RootState} from '../../../store/rootReducer';
import {offerStep} from '../../../utils/nextStep';
import {normalize} from '../../../utils/numbers';
import {say} from '../../../utils/say';
import {SetTextileSeed} from '../../accounts/SetTextileSeed';
import type {LampCommand, Meant} from './busCommands';
import {DevicePicker} from './DevicePicker';
import {LampGrid, type LampState, wordsOfLamps} from './LampGrid';
import {useSelection} from './useSelection';

/**
 * Percent; the upper end of the slider and of each step.
 */
const MOST = 100;

/**
 * Scenes go out in one of two ways: with `playProgram` the edition gets the scene itself,
 * otherwise `numberOf` gives the number for a command sent by `send`. With neither, a scene is
 * only chosen on the page.
 */
export interface BusHomeProps extends Pick<ScreenProps, 'title' | 'onTitle' | 'left' | 'right'> {
  send(command: LampCommand, meant: Omit<Meant, 'online'>): void;
  /** The number by which the lamps know a scene; nothing for one that they do not know. */
  numberOf?(scene: ProgramList, index: number): number | undefined;
  /** In place of that, for lamps that are told what the scene holds. */
  playProgram?(scene: ProgramList): unknown;
  /** below the title */
  notices?: ReactNode;
  /** in the place of lamps that are still to come */
  hint?: string;
  /**
   * Without it, the buttons "Bright" and "Dim" take the place of the slider and change the
   * brightness by 1 percent each.
   */
  hasSlider: boolean;
  /** Lamps that do not tell are drawn as they were told. */
  stateOf?(lamp: MeshNode): LampState;
  /** percent at which lamps shine when they are switched on, where that is always the same */
  levelOn?: number;
  /** Opens the page from which lamps come. */
  toGateways?(): void;
  /**
   * Where it is given, the whole area of lamps becomes one button, and its label reads out the
   * choice and the lamps.
   */
  onLamps?(meant: {hasNode: boolean; hasGroup: boolean; hasMembers: boolean}): void;
}

/**
 * The number for the slider, with 0 and 100 as its bounds. It starts in the middle, until a choice
 * or a scene gives another.
 */
function usePercent() {
  const [percent, setPercent] = useState(50);
  return [percent, (value: number) => setPercent(normalize(value, 0, MOST))] as const;
}

/**
 * Keeps what was told last and draws the lamps by it, since many of them cannot answer. A press
 * first changes this state and goes through `command`, which hands it to the edition's `send`. It
 * is mounted only once `BusHome` has found data, Bluetooth and an account, so its state begins
 * anew when one of them was gone.
 */
const Controls = (props: BusHomeProps) => {
  const {send, numberOf, playProgram, notices, hint, hasSlider, stateOf, levelOn, toGateways, onLamps} = props;
  const window = useWindowDimensions();
  const isLying = window.width > window.height;
  const isLarge = useLargeType();
  const [brightness, setBrightness] = usePercent();
  /** percent that the chosen lamps were told since, whatever the scene says */
  const [dimmed, setDimmed] = useState<number>();
  // Used only for lamps of which `stateOf` says nothing. Each scene, new choice or change of
  // brightness takes it back.
  const [isOff, setOff] = useState(false);
  const [isPicking, setPicking] = useState(false);
  // Without a percent the lamps are drawn as their scene says; with one, it counts for all of
  // them. Either way they are no longer drawn as off.
  const shine = (percent?: number) => {
    setDimmed(percent);
    setOff(false);
  };
  // For a new choice of lamps: the slider moves to their percent, and what the former ones were
  // told is forgotten.
  const begin = (percent: number) => {
    setBrightness(percent);
    shine();
  };
  const selection = useSelection(begin);
  const {groups, nodes, group, node, members, programs, sceneId} = selection;

  // Editions that have no page for gateways offer nothing here.
  const addLamps = () => toGateways && offerStep(t('PleaseAddDevicesFirst'), {label: t('Gateway'), go: toGateways});
  // The one way out for power, brightness and scene numbers. Having no lamps at all is looked at
  // first, because asking to select a group would not help then. `node` and `group` both go along,
  // so the edition can tell one lamp from a whole group.
  const command = (order: LampCommand) => {
    if (!nodes.length) return addLamps();
    return node || group ? send(order, {nodes, node, group, members}) : say('SelectOneGroup');
  };
  // With the slider at 50, "Bright" calls this with 51: the slider and the lamps show 51, and the
  // command carries 51.
  const dim = (value: number) => {
    const percent = normalize(value, 0, MOST);
    setBrightness(percent);
    shine(percent);
    command({name: 'changeBrightness', value: percent});
  };
  const switchTo = (isOn: boolean) => {
    command({name: 'changePower', value: isOn ? 1 : 0});
    setOff(!isOn);
    // Switching off leaves the slider alone, and so does switching on where the level is not
    // known.
    if (!isOn || levelOn === undefined) return;
    // The next step of "Dim" or "Bright" begins there.
    setBrightness(levelOn);
    // The lamps are drawn at that level too, whatever their scene says. With `levelOn` at 100 and
    // the slider at 30, ON brings both to 100, and the next "Dim" sends 99 and not 29.
    setDimmed(levelOn);
  };
  // The part of the chosen lamp, or for a group the first part, which stands for all. Undefined
  // where the scene has none.
  const partOf = (scene: ProgramList | undefined) => scene?.b_program_parts.find(({a}) => !node || a === node.a);
  // Scenes are known by their place in the list, which is what `chooseScene` gets. The choice and
  // the slider change before anything is sent.
  const play = (scene: ProgramList, index: number) => {
    if (!nodes.length) return addLamps();
    selection.chooseScene(index);
    shine();
    const part = partOf(scene);
    // Checks the part and not its percent, so a part with 0 moves the slider to 0. Without a part
    // the slider stays where it is.
    if (part) setBrightness(part.b);
    if (playProgram) return void playProgram(scene);
    const number = numberOf?.(scene, index);
    // Compared with undefined because 0 is a number like others: the first scene has it where
    // scenes are counted by place.
    if (number !== undefined) command({name: 'changeScene', scene: number});
  };

  const single: GroupStripItem = {
    // No group has this name.
    key: ' ',
    name: t('Single'),
    icon: 'lightbulb-outline',
    chosen: !!node,
    // Without lamps this leads to the gateways if the edition has a page for them; if not, the
    // picker opens all the same.
    onPress: () => (nodes.length || !toGateways ? setPicking(true) : addLamps()),
  };
  const strip = groups.map(
    ({name, location_image}): GroupStripItem => ({
      key: name,
      name,
      icon: groupGlyph(location_image) ?? 'home-lightbulb-outline',
      chosen: !node && name === group?.name,
      // Groups are chosen by name, which is their key in the strip as well. While a single lamp is
      // chosen, no group is marked.
      onPress: () => selection.chooseGroup(name),
    }),
  );
  // Stands upright beside the other parts when the window is wider than high.
  const scenes = (
    <ProgramStrip
      upright={isLying}
      items={programs.map((scene, index) => ({
        key: scene.name,
        name: nameOfScene(scene),
        chosen: index === sceneId,
        onPress: () => play(scene, index),
      }))}
    />
  );
  // Shared by both kinds of slider. While it moves only the number changes; `dim` sends once it is
  // let go, so the lamps do not get a command for each step on the way.
  const brightening = {label: t('Brightness'), value: brightness, max: MOST, onChange: setBrightness, onDone: dim};
  // Large words want the width of the window.
  const isStacked = isLarge && !isLying;
  // A flat slider in a card for large type, an upright one otherwise, or two buttons where the
  // edition has no slider. The buttons stand side by side when stacked, as they then have the
  // width of the window.
  const dimmer = hasSlider ? (
    isStacked ? (
      <Card>
        <Level face="on" {...brightening} />
      </Card>
    ) : (
      <UprightSlider {...brightening} />
    )
  ) : (
    <View style={[styles.power, isStacked && styles.sideBySide]}>
      <Button kind="smallOnWall" icon="plus" label={t('Bright')} onPress={() => dim(brightness + 1)} />
      <Button kind="smallOnWall" icon="minus" label={t('Dim')} onPress={() => dim(brightness - 1)} />
    </View>
  );
  // A chosen lamp goes before its group. The same words serve as the heading and begin the label
  // of the pressable area.
  const meant = node ? `${t('Device')}: ${node.n}` : group ? `${t('Group')}: ${group.name}` : t('SelectOneGroup');
  // The request to select a group may take 3 lines; a name gets 2 when lying and 1 otherwise,
  // unless the type is large.
  const heading = (
    <Text kind="heading" color="barText" numberOfLines={isLarge || !(node || group) ? 3 : isLying ? 2 : 1}>
      {meant}
    </Text>
  );
  // A hint takes the place of the grid. For each lamp the answer of `stateOf` comes first, so one
  // that is offline stays so after OFF; `isOff` fills in only where there is no answer.
  const lamps = (
    <View style={styles.lamps}>
      {!isStacked && heading}
      {hint ? (
        <Text color="barSoft">{hint}</Text>
      ) : (
        <LampGrid
          lamps={node ? [node] : members}
          columns={isLying ? (isLarge ? 1 : 3) : 2}
          scene={programs[sceneId]}
          level={dimmed}
          stateOf={(lamp) => stateOf?.(lamp) ?? (isOff ? 'off' : undefined)}
        />
      )}
    </View>
  );

  // The same parts in the same order for each layout. They stand in a row when lying and below
  // each other otherwise, so their order here is what the user sees.
  const parts = (
    <>
      {isLying ? (
        <GroupStrip upright items={[single, ...strip]} />
      ) : (
        <View style={styles.strips}>
          <GroupStrip items={[single]} />
          <View style={styles.line} />
          <View style={styles.rest}>
            <GroupStrip items={strip} />
          </View>
        </View>
      )}
      {isStacked && <View style={styles.wide}>{heading}</View>}
      <View style={[styles.middle, isStacked && styles.least]}>
        {onLamps ? (
          <Press
            label={[meant, ...wordsOfLamps(node ? [node] : members)].join(', ')}
            onPress={() => onLamps({hasNode: !!node, hasGroup: !!group, hasMembers: !!members.length})}
            style={styles.rest}
          >
            {lamps}
          </Press>
        ) : (
          lamps
        )}
        <View style={styles.power}>
          <PowerPair upright onSwitch={switchTo} />
        </View>
        {!isStacked && dimmer}
      </View>
      {isStacked && <View style={styles.wide}>{dimmer}</View>}
      {scenes}
    </>
  );

  // Stacked parts can be higher than the window, so they scroll. The other layouts share the room
  // that there is.
  return (
    <View style={styles.page}>
      {notices}
      {isStacked ? (
        <ScrollView contentContainerStyle={styles.stacked}>{parts}</ScrollView>
      ) : (
        <View style={[styles.parts, isLying && styles.lying]}>{parts}</View>
      )}
      {isPicking && (
        <DevicePicker
          onClose={(isOther) => {
            setPicking(false);
            // Closed without another lamp: scene, slider and drawn level all stay.
            if (!isOther) return;
            selection.chooseScene(0);
            // A percent of 0 is kept, as only a missing part falls back to the present brightness.
            begin(partOf(programs[0])?.b ?? brightness);
          }}
        />
      )}
    </View>
  );
};

/**
 * Looks for what the home needs, in this order: mesh data, Bluetooth, an account. The first that
 * is missing decides the page, so nobody is asked for an account while Bluetooth is off. The hooks
 * stand above these returns, as React needs them in every render.
 */
export const BusHome = (props: BusHomeProps) => {
  const actions = useActions();
  const hasMesh = useSelector(({device}: RootState) => device.ndata.length > 0);
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const hasAccount = useSelector(({textile}: RootState) => textile.initialized);
  // An empty page, without a title, until there is mesh data.
  if (!hasMesh) return <Screen />;
  if (!isBluetoothOn) return <BluetoothOff />;
  if (!hasAccount) {
    return (
      <Screen>
        <SetTextileSeed actions={actions} />
      </Screen>
    );
  }
  const {title, onTitle, left, right} = props;
  return (
    <Screen {...{title, onTitle, left, right}}>
      <Controls {...props} />
    </Screen>
  );
};

/**
 * The zeros for `minWidth` and `minHeight` let the flexible parts become smaller than their
 * content. Without them a long name or many lamps would push the switches and the scenes out of
 * the window.
 */
const styles = StyleSheet.create({
  page: {flex: 1, paddingBottom: size.tabBarRoom},
  parts: {flex: 1, minHeight: 0, gap: space.s, paddingTop: margin.page},
  lying: {flexDirection: 'row', paddingHorizontal: margin.page},
  strips: {flexDirection: 'row'},
  line: {width: 1, marginVertical: space.xs, backgroundColor: colors.line},
  stacked: {flexGrow: 1, gap: space.s, paddingTop: margin.page},
  // as high as what switches beside the lamps
  least: {flexBasis: 'auto', minHeight: 150},
  wide: {paddingHorizontal: margin.page},
  sideBySide: {flexDirection: 'row'},
  rest: {flex: 1, minWidth: 0, minHeight: 0},
  middle: {flex: 1, minHeight: 0, flexDirection: 'row', gap: space.m, paddingHorizontal: margin.page},
  lamps: {flex: 1, minWidth: 0, gap: space.s},
  power: {justifyContent: 'center', gap: space.m},
});
