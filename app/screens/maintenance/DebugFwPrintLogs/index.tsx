// What nodes have printed for their developers since the app was started.

import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {List, Screen, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import type {DebugPrintEntry} from '../../../utils/debugPrints';

/**
 * The page keeps no state of its own. The entries come from the store and the header button hands
 * the clearing to an action, so leaving the page and coming back shows the same list.
 */
export const LayoutComponent = ({navigation}: {navigation: {goBack(): void}}) => {
  const actions = useActions();
  // The cast is not checked at run time: what the store holds here must have the four fields that
  // `draw` unpacks. `useSelector` compares by reference, so new entries show when the store gets a
  // new array, and not when the old one is changed in place.
  const logs = useSelector(({utils}: RootState) => utils.debugFwPrintLogs) as DebugPrintEntry[];
  return (
    <Screen
      title="LOGS"
      onBack={navigation.goBack}
      right={{text: '清空', onPress: () => void actions.clearDebugFwPrintLogs()}}
    >
      <List
        rows
        items={logs}
        // Several may come in the same millisecond.
        keyOf={(_, index) => String(index)}
        draw={({meshAddress, time, string, bytes}) => (
          <View style={styles.entry}>
            <View style={styles.line}>
              <Text kind="small" color="soft">{`@${meshAddress} -> ${time}`}</Text>
              <Text kind="smallStrong" align="right" selectable style={styles.print}>
                {string}
              </Text>
            </View>
            <Text kind="second" color="soft" align="right" selectable>
              {String(bytes)}
            </Text>
          </View>
        )}
        empty={{text: t('WaitingForDeviceToPrint')}}
      />
    </Screen>
  );
};

/**
 * `print` takes the width that the address and time leave, so the printed text stays on the right
 * and wraps there.
 */
const styles = StyleSheet.create({
  entry: {paddingHorizontal: margin.card, paddingVertical: space.s},
  line: {flexDirection: 'row', gap: space.m},
  print: {flex: 1},
});
