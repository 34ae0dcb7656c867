/*
 * Draws the round button that switches what is selected, and sends the commands for it. Each
 * drawing derives the selection from the store and asks `powerOf` for the colour and label; a
 * press waits for a driver, decides between on and off, and passes the list from `powerCommands`
 * to the driver one by one. Meanwhile the button is disabled, so that two presses cannot mix their
 * commands.
 */
import {useEffect, useRef, useState} from 'react';
import {Animated, Easing, StyleSheet} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../cloud/actions';
import {isValid, nodesOf} from '../../common/nodeStatus';
import {getNodesHasProductCategory} from '../../common/scenes/nodes';
import {t} from '../../configs/t';
import {untilLinked} from '../../runtime/untilDriver';
import {currentMesh, selectedGroup} from '../../store/device/meshes';
import type {RootState} from '../../store/rootReducer';
import {sleepMs} from '../../utils/timing';
import {colors} from '../theme';
import {Icon, Press} from '../widgets';
import {useNativeDriver} from '../widgets/motion';
import {type Power, powerCommands, powerOf} from './power';

/** ms from full to gone, and the same back */
const PULSE = 1000;

/**
 * The label names what a press does, not what is: a group that is partly lit is switched off
 * first, as only 'off' leads to on.
 */
const looks: Record<Power, {color: 'on' | 'warning' | 'white'; key: 'TurnAllOn' | 'TurnAllOff'}> = {
  on: {color: 'on', key: 'TurnAllOff'},
  some: {color: 'warning', key: 'TurnAllOff'},
  off: {color: 'white', key: 'TurnAllOn'},
};

/** Pulses while the phone has no connection to the mesh; the last pulse runs to its end. */
function usePulse(connected: boolean) {
  const pulse = useRef(new Animated.Value(0)).current;
  // The callback at the end of a beat belongs to an older drawing, so it reads the connection
  // through this ref instead of its own stale `connected`.
  const isConnected = useRef(connected);
  isConnected.current = connected;
  useEffect(() => {
    if (connected) return;
    const step = (toValue: number) =>
      Animated.timing(pulse, {toValue, duration: PULSE, easing: Easing.linear, useNativeDriver});
    // A beat goes 0 to 100 and back in two seconds and then starts the next. `finished` is false
    // for an animation that was stopped, which ends the chain.
    const beat = () =>
      Animated.sequence([step(100), step(0)]).start(({finished}) => finished && !isConnected.current && beat());
    // Setting the value stops a beat that still runs, so two chains never pull at the same value.
    pulse.setValue(0);
    beat();
  }, [connected, pulse]);
  // Kept apart from the effect above: a cleanup there would cut off the last pulse as soon as the
  // connection is back.
  useEffect(() => () => pulse.stopAnimation(), [pulse]);
  const between = (from: number, to: number) => pulse.interpolate({inputRange: [0, 100], outputRange: [from, to]});
  return {opacity: between(1, 0), transform: [{scale: between(1, 0.9)}]};
}

/** Switches the selected node or group. */
export const PowerButton = () => {
  const device = useSelector((state: RootState) => state.device);
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const remembered = useRef(true);
  const [isSending, setSending] = useState(false);
  const {connected, meshOnline: online, nodeSelected, lightStringType} = device;
  const groupSelected = selectedGroup(device);
  const nodes = nodesOf(currentMesh(device)).filter(isValid);
  const selection = {nodes, online, nodeSelected, groupSelected};
  const power = powerOf(selection);
  const pulse = usePulse(connected);

  const press = async () => {
    setSending(true);
    const driver = await untilLinked(getState);
    setSending(false);
    // The button is already free again here, so the user can try once more.
    if (!driver) return actions.toast(t('NotConnect'));
    // Light strings do not tell whether they are on.
    const isOn = getNodesHasProductCategory({nodes}).length ? !remembered.current : power === 'off';
    remembered.current = isOn;
    const commands = powerCommands(selection, driver, isOn, lightStringType);
    // An empty list alone is no reason for the message: without a selection a press stays silent.
    if (!commands.length && groupSelected && !nodes.length) return actions.toast(t('NoDeviceInThisGroup'));
    setSending(true);
    for (const command of commands) {
      // The pause comes before the first command too, so three commands wait three times.
      if (commands.length > 1) await sleepMs(driver.DELAY_MS_COMMAND);
      // Not awaited: a command that is rejected neither holds up nor stops those after it.
      driver.changePower(command)?.catch(() => undefined);
    }
    setSending(false);
  };

  const {color, key} = looks[power];
  return (
    <Animated.View style={[styles.place, pulse]}>
      <Press label={t(key)} onPress={press} disabled={isSending} style={styles.socket}>
        <Icon name="power" size={64} color={color} />
      </Press>
    </Animated.View>
  );
};

const styles = StyleSheet.create({
  place: {alignSelf: 'center', margin: 16},
  socket: {width: 110, height: 110, borderRadius: 55, backgroundColor: colors.ink, alignItems: 'center'},
});
