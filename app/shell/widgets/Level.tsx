import {type ReactNode, useRef} from 'react';
import {StyleSheet, View} from 'react-native';
import {space} from '../theme';
import {type LevelProps, percent, readingOf} from './levelFaces';
import {Slider} from './Slider';
import {Digits, Spinner} from './Spinner';
import {Text, useLargeType} from './Text';
import type {UpdatableTextHandle} from './UpdatableText';

interface LevelControlProps extends LevelProps {
  /** `spinner` has − and +, `digits` shows the value alone, `titled` has its name and − + above the slider */
  kind?: 'spinner' | 'digits' | 'titled';
  /** In large type there is room for it, beside the readout. */
  note?: ReactNode;
}

/** A slider with its readout; in large type the one stands below the other. */
export const Level = ({kind = 'spinner', note, ...level}: LevelControlProps) => {
  const stacked = useLargeType();
  const digits = useRef<UpdatableTextHandle>(null);
  const {value, format = percent} = level;
  const show = (shown: number) => digits.current?.updateText(shown === value ? readingOf(level) : format(shown));
  const slider = <Slider {...level} onShow={show} />;
  if (kind === 'titled') {
    return (
      <View>
        <View style={styles.title}>
          <Text kind="strong" style={styles.name}>
            {level.label}
          </Text>
          <Spinner {...level} digits={digits} />
        </View>
        {slider}
      </View>
    );
  }
  const readout = kind === 'digits' ? <Digits {...level} digits={digits} /> : <Spinner {...level} digits={digits} />;
  return stacked ? (
    <View>
      {slider}
      <View style={styles.below}>
        <View style={styles.note}>{note}</View>
        {readout}
      </View>
    </View>
  ) : (
    <View style={styles.row}>
      {slider}
      {readout}
    </View>
  );
};

const styles = StyleSheet.create({
  // In a very narrow window, as with large zoom, the readout goes below.
  row: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'flex-end', gap: 14},
  title: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'flex-end', columnGap: space.m},
  // The name wraps first.
  name: {flexGrow: 1, flexShrink: 1, flexBasis: 80},
  below: {flexDirection: 'row', alignItems: 'center', gap: space.m},
  note: {flex: 1},
});
