/*
 * Draws the row of page names above a home and, beside it, a moving bar while something runs in
 * the background. Which page is shown is up to the owner: a press is passed on through onChoose,
 * and the title grows once shown comes back changed. Touches are reported separately, at the start
 * and the end of a press.
 */
import {useRef} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {colors, size, space} from '../../../shell/theme';
import {MovingBar, Press, Text, useLying} from '../../../shell/widgets';

const pageTitles = {area: 'AreaC', group: 'GroupC', single: 'SingleC'} as const;
export type PageName = keyof typeof pageTitles;

/** Browsers tell a moment later otherwise, phones never do. */
const atOnce: object = {delayPressIn: 0};

interface HomeTitlesProps {
  /**
   * Drawn in this order and keyed by name, so no name may occur twice.
   */
  pages: readonly PageName[];
  shown: PageName;
  /**
   * Also called for the page that is already shown.
   */
  onChoose(page: PageName): void;
  /** A finger is on a title, or has left it. */
  onTouch(isTouched: boolean): void;
  /** what runs in the background */
  running?: string;
}

/** The names of the pages, the shown one large. They scroll sideways where they are too long for the phone. */
export const HomeTitles = ({pages, shown, onChoose, onTouch, running}: HomeTitlesProps) => {
  // Used when the shown title is laid out. One that starts at x = 200 scrolls the row to 200 -
  // space.xl, which leaves a little of what stands before it in view.
  const scroll = useRef<ScrollView>(null);
  // Lying, the row uses smaller text and less padding, as height is scarce then.
  const isLying = useLying();
  return (
    <View style={styles.bar}>
      <ScrollView
        ref={scroll}
        horizontal
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        role="tablist"
        style={styles.scroll}
        contentContainerStyle={[styles.titles, isLying && styles.low]}
      >
        {pages.map((page) => {
          const isShown = page === shown;
          return (
            <Press
              key={page}
              role="tab"
              label={t(pageTitles[page])}
              aria-selected={isShown}
              onPress={() => onChoose(page)}
              onPressIn={() => onTouch(true)}
              onPressOut={() => onTouch(false)}
              {...atOnce}
              // The chosen one has grown, perhaps beyond the edge.
              onLayout={({nativeEvent}) => isShown && scroll.current?.scrollTo({x: nativeEvent.layout.x - space.xl})}
              style={styles.title}
            >
              <Text
                kind={isShown ? (isLying ? 'message' : 'homeChosen') : isLying ? 'body' : 'home'}
                color={isShown ? 'barText' : 'barSoft'}
              >
                {t(pageTitles[page])}
              </Text>
              <View style={[styles.mark, isShown && styles.chosen]} />
            </Press>
          );
        })}
      </ScrollView>
      {!!running && <MovingBar label={running} />}
    </View>
  );
};

/**
 * The titles may shrink but not grow, so the moving bar stands right behind them and still finds
 * room when they are long. The mark takes its space under every title and merely gets its colour
 * when chosen, so choosing does not add a line.
 */
const styles = StyleSheet.create({
  bar: {flexDirection: 'row', alignItems: 'center', gap: space.m, paddingRight: space.l},
  scroll: {flexGrow: 0, flexShrink: 1},
  titles: {alignItems: 'flex-end', gap: 20, paddingHorizontal: 20, paddingTop: space.m, paddingBottom: space.m},
  low: {paddingTop: 0, paddingBottom: space.s},
  title: {minHeight: size.touch, justifyContent: 'flex-end'},
  mark: {width: 26, height: 4, marginTop: 2, borderRadius: 2},
  chosen: {backgroundColor: colors.barText},
});
