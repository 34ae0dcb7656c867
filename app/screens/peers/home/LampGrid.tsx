import {ScrollView, StyleSheet, View} from 'react-native';
import type {MeshNode, ProgramList} from '../../../common/records';
import {t} from '../../../configs/t';
import {space, tightType, type} from '../../../shell/theme';
import {Picture, Text, useTypeScale} from '../../../shell/widgets';
import {breakable} from '../../../shell/widgets/Text';

const MOST = 8;
/** The least that shows how bright a lamp is. */
const LOWEST_PICTURE = 36;
const HIGHEST_PICTURE = 88;
const NAME_LINES = 2;

/** What stands below the lamps that are shown; empty where that is all of them. */
const restOf = ({length}: readonly MeshNode[]) => (length > MOST ? `... ${length - MOST} ${t('Leavings')}` : '');

/** What the phone hears of a lamp; nothing where lamps do not tell. */
export type LampState = 'on' | 'off' | 'offline' | undefined;

/** The words of the grid, for whoever hears them. */
export const wordsOfLamps = (lamps: readonly MeshNode[]): string[] =>
  [...lamps.slice(0, MOST).map(({n}) => n), restOf(lamps)].filter(Boolean);

interface LampGridProps {
  lamps: readonly MeshNode[];
  /** at most */
  columns: number;
  /** tells how bright each lamp is */
  scene?: ProgramList;
  /** percent of all of them, where they were dimmed since */
  level?: number;
  stateOf?(lamp: MeshNode): LampState;
}

const Lamp = ({name, state, level}: {name: string; state: LampState; level: number}) => {
  const brightness = state === 'off' || state === 'offline' ? 0 : level;
  const told = state === 'offline' ? t('Offline') : brightness ? `${brightness}%` : state === 'off' ? t('OFF') : '';
  return (
    <View
      accessible
      role="img"
      aria-label={[name, told].filter(Boolean).join(', ')}
      style={[styles.lamp, state === 'offline' && styles.away]}
    >
      <Picture name="bus-lamp-light" width="100%" height="100%" style={[styles.layer, {opacity: brightness / 100}]} />
      <Picture name="bus-lamp" width="100%" height="100%" style={styles.layer} />
    </View>
  );
};

/** The first lamps as they are in the scene, unless they tell that they are off. They get smaller before one of them, or its name, is cut; then they scroll. */
export const LampGrid = ({lamps, columns: most, scene, level, stateOf}: LampGridProps) => {
  const shown = lamps.slice(0, MOST);
  const columns = Math.min(most, shown.length);
  const rows = Array.from({length: Math.ceil(shown.length / columns)}, (_, row) =>
    shown.slice(row * columns, (row + 1) * columns),
  );
  const names = NAME_LINES * type.second.lineHeight * Math.min(useTypeScale(), tightType);
  const height = {maxHeight: HIGHEST_PICTURE + names};
  return (
    <ScrollView contentContainerStyle={styles.grid}>
      {rows.map((row) => {
        const empty = Array.from({length: columns - row.length}, (_, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: empty places
          <View key={place} style={styles.lamp} />
        ));
        return (
          <View key={row[0].m} style={[styles.row, height]}>
            <View style={[styles.side, styles.pictures]}>
              {row.map((lamp) => (
                <Lamp
                  key={lamp.m}
                  name={lamp.n}
                  state={stateOf?.(lamp)}
                  level={level ?? scene?.b_program_parts.find(({a}) => a === lamp.a)?.b ?? 0}
                />
              ))}
              {empty}
            </View>
            {/* In a line of their own, long names leave all pictures above them alike. */}
            <View style={styles.side} aria-hidden>
              {row.map(({m, n}) => (
                <View key={m} style={styles.lamp}>
                  <Text
                    kind="second"
                    color="barText"
                    align="center"
                    numberOfLines={NAME_LINES}
                    maxFontSizeMultiplier={tightType}
                  >
                    {breakable(n)}
                  </Text>
                </View>
              ))}
              {empty}
            </View>
          </View>
        );
      })}
      {!!restOf(lamps) && (
        <Text color="barSoft" align="center">
          {restOf(lamps)}
        </Text>
      )}
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  grid: {flexGrow: 1, gap: space.xs},
  // Names of one line leave more to the pictures.
  row: {flexGrow: 1},
  side: {flexDirection: 'row', gap: space.xs},
  pictures: {flexGrow: 1, flexShrink: 1, flexBasis: LOWEST_PICTURE, minHeight: LOWEST_PICTURE},
  lamp: {flex: 1, minWidth: 0},
  layer: {position: 'absolute'},
  away: {opacity: 0.5},
});
