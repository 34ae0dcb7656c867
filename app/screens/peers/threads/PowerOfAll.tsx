/*
 * Draws two keys that write a switching command for a whole gateway into its thread. The lamps
 * never answer, so neither key shows a state; it is only busy while its own command is being
 * written. Both wait for the settings, because the record that carries the command repeats them.
 */
import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {Button} from '../../../shell/widgets';
import {switchAll} from './loraRecord';
import type {GatewayThread} from './useThread';

/** For all lamps of a gateway. They tell nobody whether they are on. */
export const PowerOfAll = ({settings, write}: Pick<GatewayThread, 'settings' | 'write'>) => {
  const [running, setRunning] = useState<boolean>();
  const key = (isOn: boolean) => (
    <View style={styles.key}>
      <Button
        wide
        kind="smallOnWall"
        icon={isOn ? 'lightbulb' : 'lightbulb-outline'}
        label={t(isOn ? 'TurnAllOn' : 'TurnAllOff')}
        disabled={!settings}
        busy={running === isOn}
        onPress={async () => {
          setRunning(isOn);
          await write({cmd: switchAll(isOn)});
          // If the other key was pressed meanwhile, its value stands here and has to stay until
          // its own write ends.
          setRunning((now) => (now === isOn ? undefined : now));
        }}
      />
    </View>
  );
  return (
    <View style={styles.keys}>
      {key(false)}
      {key(true)}
    </View>
  );
};

const styles = StyleSheet.create({
  keys: {flexDirection: 'row', gap: space.m, padding: margin.page},
  key: {flex: 1},
});
