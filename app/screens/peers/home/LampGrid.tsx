import {StyleSheet, View} from 'react-native';
import type {MeshNode, ProgramList} from '../../../common/records';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Picture, Text} from '../../../shell/widgets';
import {breakable} from '../../../shell/widgets/Text';

const MOST = 8;

interface LampGridProps {
  lamps: readonly MeshNode[];
  /** at most */
  columns: number;
  /** tells how bright each lamp is */
  scene?: ProgramList;
}

const Lamp = ({name, brightness}: {name: string; brightness: number}) => (
  <View accessible aria-label={brightness ? `${name}, ${brightness}%` : name} style={styles.lamp}>
    <View style={styles.picture}>
      <Picture name="bus-lamp-light" width="100%" height="100%" style={[styles.layer, {opacity: brightness / 100}]} />
      <Picture name="bus-lamp" width="100%" height="100%" style={styles.layer} />
    </View>
    <Text kind="second" color="barText" align="center" numberOfLines={2}>
      {breakable(name)}
    </Text>
  </View>
);

/** The first lamps as they are in the scene. They get smaller before one of them, or its name, is cut. */
export const LampGrid = ({lamps, columns: most, scene}: LampGridProps) => {
  const shown = lamps.slice(0, MOST);
  const columns = Math.min(most, shown.length);
  const rows = Array.from({length: Math.ceil(shown.length / columns)}, (_, row) =>
    shown.slice(row * columns, (row + 1) * columns),
  );
  return (
    <View style={styles.grid}>
      {rows.map((row) => (
        <View key={row[0].m} style={styles.row}>
          {row.map(({a, m, n}) => (
            <Lamp key={m} name={n} brightness={scene?.b_program_parts.find((part) => part.a === a)?.b ?? 0} />
          ))}
          {Array.from({length: columns - row.length}, (_, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: empty places
            <View key={place} style={styles.lamp} />
          ))}
        </View>
      ))}
      {lamps.length > MOST && (
        <Text color="barSoft" align="center">
          {`... ${lamps.length - MOST} ${t('Leavings')}`}
        </Text>
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  grid: {flex: 1, minHeight: 0, gap: space.xs},
  row: {flex: 1, minHeight: 0, maxHeight: 124, flexDirection: 'row', gap: space.xs},
  lamp: {flex: 1, minWidth: 0},
  picture: {flex: 1, minHeight: 0},
  layer: {position: 'absolute'},
});
