/*
 * Shows the app's widgets in their various states, for looking at rather than for use. Each
 * component is one sheet, and "controls" hands them out by name. Where a widget needs a value to
 * respond, the sheet keeps it in local state; other handlers do nothing. Icons and pictures are
 * listed from their own tables, so new entries appear by themselves.
 */
import {type ComponentType, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../app/configs/t';
import {pictures} from '../../app/images/pictures';
import {space} from '../../app/shell/theme';
import {
  Button,
  Card,
  Field,
  Icon,
  IconButton,
  Level,
  type LevelFace,
  MovingBar,
  Picture,
  SearchField,
  StatusDot,
  Switch,
  Text,
} from '../../app/shell/widgets';
import {glyphs, type IconName} from '../../app/shell/widgets/glyphs';

/**
 * The first three switches share one state, the second showing its opposite, so on and off are
 * both in view. The last two stay off whatever is tapped.
 */
const Switches = () => {
  const [on, setOn] = useState(true);
  const look = {label: t('Light'), onChange: setOn};
  return (
    <Card style={styles.row}>
      <Switch {...look} value={on} />
      <Switch {...look} value={!on} />
      <Switch {...look} value={on} running />
      <Switch {...look} value={false} offline />
      <Switch {...look} value={false} disabled />
    </Card>
  );
};

/**
 * Face, level and whether it is running. The three together serve as the row's key, so no
 * combination may appear twice.
 */
const levels: [LevelFace, number, boolean?][] = [
  ['on', 80],
  ['on', 35, true],
  ['off', 60],
  ['off', 60, true],
  ['disabled', 100],
  ['unheard', 60],
];

/**
 * Keeps its own level, so that each row can be moved without the others.
 */
const LevelRow = ({start, lowest, ...look}: LevelRowProps) => {
  const [value, setValue] = useState(start);
  // The lower end of a range is shown only while the level is the one it started with. From 80
  // with lowest 30, a move to 50 leaves a single value.
  const level = {...look, value, lowest: value === start ? lowest : undefined};
  return <Level {...level} label={t('Brightness')} onDone={setValue} />;
};
interface LevelRowProps {
  face: LevelFace;
  /**
   * Read on the first drawing only; a later change would not move the level, but would affect when
   * "lowest" is shown.
   */
  start: number;
  lowest?: number;
  running?: boolean;
  kind: 'spinner' | 'digits' | 'titled';
}

/**
 * Rows take turns by their place in the list: 0, 2 and 4 get the spinner, 1, 3 and 5 the digits.
 * Inserting a row swaps the kind of those after it.
 */
const Levels = () => (
  <Card>
    {levels.map(([face, start, running], index) => (
      <LevelRow key={`${face}${start}${running}`} {...{face, start, running}} kind={index % 2 ? 'digits' : 'spinner'} />
    ))}
    <LevelRow face="on" start={80} lowest={30} kind="spinner" />
    <LevelRow face="on" start={40} kind="titled" />
  </Card>
);

const Signs = () => (
  <Card style={styles.row}>
    <StatusDot status="online" label={t('Online')} />
    <StatusDot status="offline" label={t('Offline')} />
    <StatusDot status="failed" label={t('Fault')} />
    <MovingBar label={t('Connecting')} />
    <MovingBar kind="removing" label={t('Removing')} />
  </Card>
);

const Buttons = () => {
  // The buttons need a handler, but pressing them is to have no effect.
  const press = () => undefined;
  return (
    <>
      <View style={styles.wrap}>
        <Button label={t('Confirm')} onPress={press} />
        <Button label={t('Confirm')} onPress={press} disabled />
        <Button label={t('Login')} onPress={press} busy />
        <Button kind="smallOnWall" icon="tune-variant" label={t('Channel')} onPress={press} />
        <Button kind="plainOnWall" label={t('Cancel')} onPress={press} />
      </View>
      <Card style={styles.row}>
        <Button kind="small" icon="tune-variant" label={t('Channel')} onPress={press} />
        <Button kind="small" icon="refresh" label={t('Refresh')} onPress={press} disabled />
      </Card>
      <Button wide label={t('DeleteYourAccount')} onPress={press} />
    </>
  );
};

/**
 * One text feeds the first field and both search fields, so typing in one fills all three. The
 * server address has only a starting value and keeps what is typed by itself.
 */
const Fields = () => {
  const [text, setText] = useState('');
  return (
    <>
      <Field label={t('PhoneNumberOrEmailAddress')} value={text} onChangeText={setText} />
      <Field label={t('ServerAddress')} defaultValue="harbour.example" refused />
      <Field
        label={t('Password')}
        secureTextEntry
        right={<Button kind="plain" label={t('ForgotPassword')} onPress={() => undefined} />}
      />
      <View style={styles.line}>
        <SearchField
          label={t('PleaseEnterLightName')}
          value={text}
          onChange={setText}
          right={<IconButton icon="qrcode-scan" label={t('ScanQRCode')} onPress={() => undefined} />}
        />
        <IconButton kind="outlined" icon="filter-outline" label={t('Filter')} onPress={() => undefined} />
      </View>
      <View style={styles.line}>
        <SearchField label={t('PleaseEnterGroupName')} value={text} onChange={setText} />
        <IconButton kind="filled" icon="plus" label={t('AddGroup')} onPress={() => undefined} />
      </View>
    </>
  );
};

/**
 * Object.keys gives plain strings, so the cast is needed to use them as icon names.
 */
const Icons = () => (
  <View style={styles.wrap}>
    {(Object.keys(glyphs) as IconName[]).map((name) => (
      <Icon key={name} name={name} />
    ))}
  </View>
);

/**
 * Each picture has its name below it, so that it can be found in the table.
 */
const Pictures = () => (
  <View style={styles.wrap}>
    {(Object.keys(pictures) as (keyof typeof pictures)[]).map((name) => (
      <View key={name} style={styles.picture}>
        <Picture name={name} width={72} height={72} />
        <Text kind="model">{name}</Text>
      </View>
    ))}
  </View>
);

/**
 * The property names are the sheets' names, so renaming a component here renames its entry.
 */
export const controls: Record<string, ComponentType> = {Switches, Levels, Signs, Buttons, Fields, Icons, Pictures};

/**
 * "row" pushes its widgets apart to fill the card, while "wrap" keeps them together at the start;
 * both go on in a new line when full.
 */
const styles = StyleSheet.create({
  row: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: space.s},
  wrap: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s},
  line: {flexDirection: 'row', alignItems: 'center', gap: 10},
  picture: {alignItems: 'center', gap: space.xs},
});
