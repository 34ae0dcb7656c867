// When lamps switch on and off by themselves, every day or today alone. They keep the times and need nobody for it.

import {useEffect, useRef, useState, useSyncExternalStore} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {colors, margin, radius, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {CardRows, Icon, Press, Screen, Switch, Text, useTypeScale} from '../../../shell/widgets';
import {ProgressLine} from '../../../shell/widgets/ProgressLine';
import {type Time, TimeDialog, twoDigits} from '../../../shell/widgets/TimeDialog';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {alarmRunOf, setAlarm} from './alarmRun';
import {forgotten, type Timing, timingOf} from './timing';

/**
 * What `useHiddenTabBar` needs, and the two calls that the page makes itself. `addListener` gives
 * back the function that ends the listening, which the effect below hands on as its clean-up.
 */
interface TimingProps {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {
    addListener(event: 'focus', handler: () => void): () => void;
    goBack(): void;
  };
  /** all of the current mesh where absent */
  route: {params?: {nodes?: readonly MeshNode[]}};
}

/** of a label in usual type; with less, the clock stands below it */
const LEAST_WORDS = 100;

interface TimeRowProps {
  label: string;
  time: Time;
  disabled: boolean;
  onPress(): void;
}

/**
 * Label and clock as one button, which is read out with both. Only the minute is padded: 7 and 5
 * give 7:05. The least width of the words grows with the type, so at a scale of 1.5 it is 150 and
 * the clock moves below sooner.
 */
const TimeRow = ({label, time: {hour, minute}, disabled, onPress}: TimeRowProps) => {
  const text = `${hour}:${twoDigits(minute)}`;
  const flexBasis = LEAST_WORDS * useTypeScale();
  return (
    <Press label={`${label}, ${text}`} onPress={onPress} disabled={disabled} style={styles.row}>
      <Text kind="strong" color={disabled ? 'hint' : 'ink'} style={[styles.words, {flexBasis}]}>
        {label}
      </Text>
      <View style={[styles.clock, disabled && styles.clockOff]}>
        <Text kind="homeChosen" color={disabled ? 'hint' : 'on'}>
          {text}
        </Text>
      </View>
      <Icon name="chevron-right" color="edge" />
    </Press>
  );
};

const times = {on: 'TurnOnTime', off: 'TurnOffTime'} as const;
/**
 * The order of the two rows; each key serves both `times` and `Timing`.
 */
const turns = ['on', 'off'] as const;

/**
 * Edits a timing that lives in this page alone until Save or the reminder hands it to `setAlarm`.
 * The run then belongs to `actions`, not to the page: opened again while lamps are still being
 * told, the page finds the same run and shows how far it is.
 */
export const LayoutComponent = ({navigation, route}: TimingProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {nodes} = route.params ?? {};
  // Worked out once, when the page opens. Later changes in the store, such as alarms written by a
  // run, do not overwrite what the user is setting.
  const [timing, setTiming] = useState(() => timingOf(nodes ?? viewOf(getState()).nodesFetched, getState().device));
  const [edited, setEdited] = useState<'on' | 'off'>();
  const runs = alarmRunOf(actions);
  const run = useSyncExternalStore(runs.subscribe, runs.get);
  const change = (changed: Partial<Timing>) => setTiming({...timing, ...changed});
  useHiddenTabBar(navigation);

  // The focus handler outlives many drawings and would keep the timing of the one that set it up.
  // Through the ref, Confirm sends what the page shows at that moment.
  const shown = useRef(timing);
  shown.current = timing;
  useEffect(
    () =>
      navigation.addListener('focus', () => {
        // Asked anew with each focus, from the store as it is then, and for as long as `forgotten`
        // finds lamps. Confirm sets the alarms of those lamps alone, not of all that the page is
        // for.
        const without = forgotten(nodes ?? viewOf(getState()).nodesFetched, getState().device.meshAlarm);
        if (!without.length) return;
        alerts.alert(t('Remind'), t('SomeDevicesHaveNoTimingWhetherToSet'), [
          {text: t('Cancel')},
          {text: t('Confirm'), onPress: () => void setAlarm({getState, actions}, without, shown.current)},
        ]);
      }),
    [navigation, nodes, getState, actions],
  );

  // Not awaited: `setAlarm` tells the user itself how it went, and goes on without the page.
  // Without given nodes, those of the mesh are read at the press, so lamps that came later are
  // included. An empty list ends there with a message.
  const save = () => void setAlarm({getState, actions}, nodes ?? viewOf(getState()).nodesFetched, timing);
  // `field` decides which of the two flags is shown and changed, so both switches share one row.
  const row = (key: 'TimingSwitch' | 'Repeat', field: 'isOn' | 'isRepeated') => (
    <View style={styles.row}>
      <Text kind="strong" style={styles.words}>
        {t(key)}
      </Text>
      <Switch label={t(key)} value={timing[field]} onChange={(value) => change({[field]: value})} />
    </View>
  );
  // The progress is there only while a run has an `id`. `setAlarm` starts none for an empty list,
  // so `total` is at least 1 here and the division holds: 3 of 4 lamps give 75.
  return (
    <Screen title={t('Timing')} onBack={navigation.goBack} right={{text: t('Save'), onPress: save}}>
      <ScrollView contentContainerStyle={styles.page}>
        <CardRows>
          {row('TimingSwitch', 'isOn')}
          {row('Repeat', 'isRepeated')}
        </CardRows>
        <CardRows>
          {turns.map((turn) => (
            <TimeRow
              key={turn}
              label={t(times[turn])}
              time={timing[turn]}
              disabled={!timing.isOn}
              onPress={() => setEdited(turn)}
            />
          ))}
        </CardRows>
        {run.id && (
          <View style={styles.run}>
            <Text color="barText">{`${t('SettingTiming')} ${run.done}/${run.total}`}</Text>
            <ProgressLine label={t('SettingTiming')} percent={(100 * run.done) / run.total} />
          </View>
        )}
      </ScrollView>
      {edited && (
        <TimeDialog
          title={t(times[edited])}
          time={timing[edited]}
          onClose={() => setEdited(undefined)}
          onChoose={(time) => {
            // Only the page's own timing changes here; the lamps hear of it with Save.
            change({[edited]: time});
            setEdited(undefined);
          }}
        />
      )}
    </Screen>
  );
};

/**
 * Rows wrap, and `flex-end` keeps a clock that has moved to a second line at the right. The
 * `flexBasis` that `TimeRow` adds after `words` takes the place of the one in `flex: 1`.
 */
const styles = StyleSheet.create({
  page: {padding: margin.page, gap: margin.between},
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: space.m,
    minHeight: 60,
    paddingHorizontal: margin.card,
    paddingVertical: space.s,
  },
  words: {flex: 1, minWidth: 100},
  clock: {paddingHorizontal: space.m, paddingVertical: 6, borderRadius: radius.card, backgroundColor: colors.socket},
  clockOff: {backgroundColor: colors.inset},
  run: {gap: space.s, padding: space.s},
});
