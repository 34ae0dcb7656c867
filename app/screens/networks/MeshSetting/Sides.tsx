/*
 * Draws a row of tabs, each with its title and count. It keeps no choice itself: the chosen key
 * comes in from the owner, and a press goes back out through onChoose.
 */
import {StyleSheet, View} from 'react-native';
import {colors, margin, space, tightType} from '../../../shell/theme';
import {Press, Text, useLying} from '../../../shell/widgets';

/**
 * K ties the keys together: with sides keyed "new" and "mine", chosen and onChoose take just those
 * two.
 */
interface SidesProps<K extends string> {
  sides: readonly {key: K; title: string; count: number}[];
  chosen: K;
  onChoose(key: K): void;
}

/** Lists that share one place, with how much is in each. */
export const Sides = <K extends string>({sides, chosen, onChoose}: SidesProps<K>) => {
  // One line of them leaves room for the button below.
  const isLying = useLying();
  // The pair is the text kind of the other tabs and of the chosen one: "small" and "smallStrong"
  // when lying, else "body" and "heading".
  const [kind, chosenKind] = isLying ? (['small', 'smallStrong'] as const) : (['body', 'heading'] as const);
  return (
    <View role="tablist" style={[styles.sides, isLying && styles.low]}>
      {sides.map(({key, title, count}) => (
        <Press
          key={key}
          role="tab"
          label={`${title}, ${count}`}
          aria-selected={key === chosen}
          onPress={() => onChoose(key)}
          style={[styles.side, key === chosen && styles.chosen]}
        >
          <Text
            kind={key === chosen ? chosenKind : kind}
            color={key === chosen ? 'barText' : 'barSoft'}
            // Larger, they would take the place of the list.
            maxFontSizeMultiplier={tightType}
          >
            {`${title}  ${count}`}
          </Text>
        </Press>
      ))}
    </View>
  );
};

/**
 * Each side has its 3 points of border even when transparent, so choosing one changes a colour and
 * moves nothing.
 */
const styles = StyleSheet.create({
  sides: {flexDirection: 'row', flexWrap: 'wrap', columnGap: space.xl, paddingHorizontal: margin.page + space.s},
  low: {columnGap: space.m, paddingHorizontal: margin.page},
  side: {maxWidth: '100%', justifyContent: 'center', borderBottomWidth: 3, borderColor: 'transparent'},
  chosen: {borderColor: colors.barText},
});
