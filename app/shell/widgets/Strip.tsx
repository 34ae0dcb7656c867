import type {ReactNode} from 'react';
import {ScrollView, type StyleProp, StyleSheet, type ViewStyle} from 'react-native';
import {margin} from '../theme';
import {Press} from './Press';
import {useCentred} from './useCentred';

export interface StripItem {
  key: string;
  name: string;
  /** what a screen reader says instead of the name */
  label?: string;
  chosen?: unknown;
  onPress(): void;
  onLongPress?: () => void;
}

interface StripProps<I extends StripItem> {
  items: readonly I[];
  upright?: boolean;
  /** any number of them can be chosen; then none moves, as the next press would meet another one */
  isMulti?: boolean;
  gap: number;
  styleOf(item: I): StyleProp<ViewStyle>;
  draw(item: I, index: number): ReactNode;
}

/** Things to choose from side by side, or one below the other. They scroll, and the chosen one comes to the middle. */
export const Strip = <I extends StripItem>({items, upright, isMulti, gap, styleOf, draw}: StripProps<I>) => {
  const centred = isMulti ? undefined : items.find(({chosen}) => chosen)?.key;
  const {strip, placeOf} = useCentred(centred, upright);
  return (
    <ScrollView
      {...strip}
      horizontal={!upright}
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.strip}
      contentContainerStyle={[{gap}, upright ? styles.upright : styles.lying]}
    >
      {items.map((item, index) => (
        <Press
          key={item.key}
          label={item.label ?? item.name}
          aria-pressed={!!item.chosen}
          onPress={item.onPress}
          onLongPress={item.onLongPress}
          onLayout={placeOf(item.key)}
          style={styleOf(item)}
        >
          {draw(item, index)}
        </Press>
      ))}
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  strip: {flexGrow: 0},
  lying: {paddingHorizontal: margin.page},
  upright: {paddingVertical: margin.page},
});
