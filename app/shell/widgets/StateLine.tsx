import {StyleSheet, View} from 'react-native';
import {space} from '../theme';
import {MovingBar} from './MovingBar';
import {Text} from './Text';

/** What a page waits for, below its title. */
export const StateLine = ({text}: {text: string}) => (
  <View style={styles.line}>
    <MovingBar />
    <Text kind="second" color="barSoft">
      {text}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  line: {flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: space.s, paddingTop: space.s},
});
