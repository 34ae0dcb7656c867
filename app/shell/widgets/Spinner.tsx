/*
 * Shows a level in digits, either alone as `Digits` or between two signs that change it as
 * `Spinner`. A press goes through `step` to `onDone`, and the digits change once the owner hands
 * back a new `value`, or earlier through the `digits` handle. In between, `chosen` remembers what
 * was asked for, so that quick presses add up.
 */
import {type Ref, useRef} from 'react';
import {StyleSheet, View} from 'react-native';
import {uptime} from '../../platform/uptime';
import {normalize} from '../../utils/numbers';
import {size} from '../theme';
import {Icon} from './Icon';
import {faces, type LevelProps, percent, readingOf, stepStart} from './levelFaces';
import {MovingBar} from './MovingBar';
import {Press} from './Press';
import {UpdatableText, type UpdatableTextHandle} from './UpdatableText';

interface Readout {
  /** to let the digits follow a finger */
  digits?: Ref<UpdatableTextHandle>;
}

type DigitsProps = Pick<LevelProps, 'value' | 'face' | 'running' | 'format'> & Readout;

/** The digits of a level, as they stand beside a slider. The slider speaks for both. */
export const Digits = ({value, face, running, format = percent, digits}: DigitsProps) => (
  <View aria-hidden style={[styles.digits, {backgroundColor: faces[face].capsule}]}>
    <UpdatableText ref={digits} initText={format(value)} kind="digits" color={faces[face].digits} numberOfLines={1} />
    {running && <UnderWay face={face} />}
  </View>
);

/**
 * It lies over the bottom edge of its capsule and takes no room, so the digits stay in place when
 * it comes and goes.
 */
const UnderWay = ({face}: Pick<LevelProps, 'face'>) => (
  <View style={styles.underWay}>
    <MovingBar kind={face === 'on' ? 'inSocket' : 'running'} width={24} height={3} />
  </View>
);

const HAND_BACK_MS = 500;

/** −, digits and +. Each press chooses the next value. */
export const Spinner = (props: LevelProps & Readout) => {
  // With a `lowest` of its own the level is a span, and each sign looks at the end that it can
  // still move. From 40 to 100 with a `max` of 100, plus can be pressed until `lowest` is 100 too.
  // Without it both ends are `value`.
  const {label, value, lowest = value, min = 0, max = 100, face, running, onDone, digits} = props;
  // Presses may come faster than the owner hands the new value back; one that does not has refused it.
  const chosen = useRef({from: value, to: value, at: 0});
  const step = (by: number) => {
    const now = uptime();
    const {from, to, at} = chosen.current;
    // At 50 the first plus asks for 51. A second one within the time, with `value` still 50,
    // starts at 51 and asks for 52. Once `value` has changed or the time is over, `stepStart`
    // decides again. Each press that changes something begins the time anew.
    const start = from === value && now - at < HAND_BACK_MS ? to : stepStart(props, by);
    const next = normalize(start + by, min, max);
    // At the end of the range nothing is sent, and the remembered choice keeps its time.
    if (next === start) return;
    chosen.current = {from: value, to: next, at: now};
    onDone(next, true);
  };
  const look = faces[face];
  const off = face === 'disabled';
  return (
    <View style={[styles.capsule, {backgroundColor: look.capsule}]}>
      <Press label={`${label} −`} onPress={() => step(-1)} disabled={off || value <= min} style={styles.sign}>
        <Icon name="minus" size={size.iconSmall} color={look.sign} />
      </Press>
      <View aria-hidden style={styles.middle}>
        <UpdatableText
          ref={digits}
          initText={readingOf(props)}
          kind="digits"
          color={look.digits}
          align="center"
          numberOfLines={lowest === value ? 1 : 2}
        />
        {running && <UnderWay face={face} />}
      </View>
      <Press label={`${label} +`} onPress={() => step(1)} disabled={off || lowest >= max} style={styles.sign}>
        <Icon name="plus" size={size.iconSmall} color={look.sign} />
      </Press>
    </View>
  );
};

const styles = StyleSheet.create({
  capsule: {flexDirection: 'row', alignItems: 'center', minHeight: size.touch, borderRadius: 22},
  sign: {alignItems: 'center'},
  middle: {minWidth: 48, minHeight: 30, alignItems: 'center', justifyContent: 'center'},
  digits: {
    minWidth: 56,
    minHeight: 30,
    paddingHorizontal: 6,
    borderRadius: 15,
    alignItems: 'center',
    justifyContent: 'center',
  },
  underWay: {position: 'absolute', bottom: 2},
});
