// What pages with groups, scenes and colours share.

import {type ComponentType, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../app/configs/t';
import {colors} from '../../app/shell/theme';
import {Button, Card, type IconName, Text} from '../../app/shell/widgets';
import {ChoiceDialog} from '../../app/shell/widgets/ChoiceDialog';
import {ColorDialog} from '../../app/shell/widgets/ColorDialog';
import {ColorPlane, type Hsv} from '../../app/shell/widgets/ColorPlane';
import {DragBox} from '../../app/shell/widgets/DragBox';
import {GroupStrip} from '../../app/shell/widgets/GroupStrip';
import {LevelRow} from '../../app/shell/widgets/LevelRow';
import {PowerPair} from '../../app/shell/widgets/PowerPair';
import {ProgramStrip} from '../../app/shell/widgets/ProgramStrip';
import {ProgressLine} from '../../app/shell/widgets/ProgressLine';
import {TimeDialog, twoDigits} from '../../app/shell/widgets/TimeDialog';
import {UprightSlider} from '../../app/shell/widgets/UprightSlider';

/**
 * The first of each pair is the translation key as well as the value kept in state. `Choices`
 * takes its type for a room from here, so a new room must be added to the union too.
 */
const rooms: [key: 'all' | 'parlour' | 'kitchen' | 'corridor' | 'room' | 'washroom', icon: IconName][] = [
  ['all', 'home-lightbulb-outline'],
  ['parlour', 'sofa-outline'],
  ['kitchen', 'silverware-fork-knife'],
  ['corridor', 'stairs'],
  ['room', 'bed-outline'],
  ['washroom', 'shower'],
];

/**
 * Draws the strips for groups, lamps and scenes. A group's `chosen` has three values: with
 * "parlour" picked and no lamp, "parlour" gets true and the others false; once lamp 1 is picked,
 * "parlour" gets "framed", since the choice is now a lamp. The test is against undefined because
 * lamp 0 is a lamp like the others.
 */
const Strips = () => {
  const [group, setGroup] = useState('parlour');
  const [scene, setScene] = useState(0);
  const [lamp, setLamp] = useState<number>();
  return (
    <>
      <GroupStrip
        items={rooms.map(([key, icon]) => ({
          key,
          icon,
          name: t(key),
          chosen: key === group && (lamp === undefined || 'framed'),
          isOwn: key === 'washroom',
          // Leaves the lamp alone, so while one is chosen the newly picked group is framed as
          // well.
          onPress: () => setGroup(key),
        }))}
      />
      <ProgramStrip
        items={[0, 1, 2].map((each) => ({
          key: String(each),
          name: `${t('Light')} ${each}`,
          chosen: each === lamp,
          status: each ? {dot: 'online', label: t('Online')} : {dot: 'offline', label: t('Offline')},
          // A second press on the chosen lamp takes the choice back: with 1 chosen, 1 gives
          // undefined and 2 gives 2.
          onPress: () => setLamp(each === lamp ? undefined : each),
        }))}
      />
      <ProgramStrip
        beads
        items={[0, 1, 2, 3, 4, 5].map((each) => ({
          key: String(each),
          name: `${t('Scene')}${each}`,
          chosen: each === scene,
          // Unlike the lamps, a scene can't be unchosen: pressing the chosen one sets the same
          // number again.
          onPress: () => setScene(each),
        }))}
      />
    </>
  );
};

/**
 * The plane is controlled: it draws the colour from this state and hands back each change through
 * `setColor`.
 */
const Colours = () => {
  const [color, setColor] = useState<Hsv>({h: 30, s: 0.7, v: 1});
  return (
    <Card>
      <ColorPlane color={color} onChange={setColor} />
    </Card>
  );
};

/**
 * One value feeds all three lines. Once the first row reports a new one, the disabled row and the
 * progress line show it too, which lets them be seen at any level.
 */
const Shares = () => {
  const [value, setValue] = useState(72);
  return (
    <Card>
      <LevelRow label={t('Brightness')} value={value} onDone={setValue} />
      <LevelRow disabled label={t('CCT')} value={value} onDone={setValue} />
      <ProgressLine label={t('Waiting')} percent={value} />
    </Card>
  );
};

/**
 * The power buttons do nothing here; only the slider keeps a value. The row has a fixed height in
 * the styles, as the scrolling page offers none to stretch to.
 */
const Upright = () => {
  const [value, setValue] = useState(70);
  return (
    <>
      <PowerPair onSwitch={() => undefined} />
      <View style={styles.upright}>
        <PowerPair upright onSwitch={() => undefined} />
        <UprightSlider label={t('Brightness')} value={value} onDone={setValue} />
      </View>
    </>
  );
};

/**
 * Two boxes of 90 by 50 that start 100 apart, so 10 lies free between them. A drop replaces the
 * entry at that index and leaves the others, and the order never changes, which is what makes the
 * index usable as a key. Width and height stand after the spread, so they hold whatever the
 * dropped bounds contain.
 */
const Boxes = () => {
  const [boxes, setBoxes] = useState([
    {left: 0, top: 0},
    {left: 100, top: 0},
  ]);
  return (
    <View style={styles.canvas}>
      {boxes.map((box, index) => (
        <DragBox
          // biome-ignore lint/suspicious/noArrayIndexKey: a box is known by its place in the list
          key={index}
          label={`@${index}`}
          {...box}
          width={90}
          height={50}
          style={styles.box}
          onDrop={(_, bounds) => setBoxes(boxes.map((each, at) => (at === index ? bounds : each)))}
        >
          <Text kind="count" color="white">{`@${index}`}</Text>
        </DragBox>
      ))}
    </View>
  );
};

const Choices = () => {
  // Names the open dialog, as the buttons do, so one is open at a time. The time dialog is mounted
  // only while open and therefore starts from the current `time` at each opening; the others stay
  // mounted and are told through `visible`.
  const [open, setOpen] = useState('');
  const [time, setTime] = useState({hour: 17, minute: 30});
  // Choosing a room stores it at once and keeps the dialog open. "Apply" merely closes, so closing
  // in another way keeps the new room too.
  const [room, setRoom] = useState<(typeof rooms)[number][0]>('corridor');
  const [number, setNumber] = useState(40);
  const [color, setColor] = useState<Hsv>({h: 30, s: 0.7, v: 1});
  const close = () => setOpen('');
  return (
    <View style={styles.wrap}>
      {['time', 'room', 'number', 'colour'].map((name) => (
        <Button key={name} kind="smallOnWall" label={name} onPress={() => setOpen(name)} />
      ))}
      <Text color="barText">{`${time.hour}:${twoDigits(time.minute)}`}</Text>
      {open === 'time' && (
        <TimeDialog
          title={t('TurnOffTime')}
          time={time}
          onClose={close}
          onChoose={(chosen) => {
            setTime(chosen);
            close();
          }}
        />
      )}
      <ChoiceDialog
        visible={open === 'room'}
        title={t('MoveToAnotherGroup')}
        options={rooms.map(([key, icon]) => ({key, icon, label: t(key)}))}
        chosen={room}
        onChoose={setRoom}
        onClose={close}
        button={{label: t('Apply'), onPress: close}}
      />
      <ChoiceDialog
        visible={open === 'number'}
        title={t('SelectOneAddress')}
        options={Array.from({length: 256}, (_, key) => ({key, label: String(key)}))}
        chosen={number}
        onChoose={(chosen) => {
          // Here one tap is the whole answer: it stores the number and closes. The options run
          // from 0 to 255, a list long enough to need scrolling.
          setNumber(chosen);
          close();
        }}
        onClose={close}
      />
      <ColorDialog visible={open === 'colour'} color={color} onChange={setColor} onClose={close} />
    </View>
  );
};

/**
 * The keys are the headings on the gallery page, and their order is the order of the sections.
 */
export const scenes: Record<string, ComponentType> = {Strips, Colours, Shares, Upright, Boxes, Choices};

const styles = StyleSheet.create({
  wrap: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8},
  upright: {flexDirection: 'row', justifyContent: 'space-around', alignItems: 'center', height: 360},
  canvas: {height: 160, backgroundColor: colors.raised},
  box: {backgroundColor: '#4489FF', borderWidth: 1, borderColor: 'red'},
});
