import {StyleSheet, View} from 'react-native';
import {space} from '../theme';
import {MovingBar} from './MovingBar';
import {Text} from './Text';

/** What a page waits for, below its title. It has its place also while that is nothing: what is pressed stays where it is. */
export const StateLine = ({text}: {text: string | false}) => (
  <View aria-hidden={!text} style={styles.line}>
    {!!text && <MovingBar />}
    <Text kind="second" color="barSoft">
      {text || ' '}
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
});
