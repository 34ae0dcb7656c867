import {StyleSheet, View} from 'react-native';
import {space, tightType} from '../theme';
import {MovingBar} from './MovingBar';
import {Text} from './Text';

interface StateLineProps {
  text: string | false;
  /** It waits for the user, and nothing is under way. */
  waits?: boolean;
}

/** What a page waits for, below its title. It has its place also while that is nothing: what is pressed stays where it is. */
export const StateLine = ({text, waits}: StateLineProps) => (
  <View aria-hidden={!text} style={styles.line}>
    {!!text && !waits && <MovingBar />}
    {/* In two lines it would move the page. */}
    <Text kind="second" color="barSoft" numberOfLines={1} maxFontSizeMultiplier={tightType} style={styles.text}>
      {text || '\u00A0'}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    paddingTop: space.xs,
    // It lies in the space that pages leave below their title.
    marginBottom: -space.s,
  },
  text: {flexShrink: 1},
});
