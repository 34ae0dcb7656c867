/*
 * Lets the user choose a time of day on two wheels, one for hours and one for minutes. The scroll
 * position leads: a finger, a tap on a row or a key only scrolls a `Wheel`, and `onScroll` reports
 * the row that has come to the middle. `TimeDialog` keeps both numbers and hands them out together
 * when the button is pressed. A new `value` colours the rows but does not turn the wheel.
 */
import {useEffect, useRef, useState} from 'react';
import {ScrollView, StyleSheet, View, type ViewProps, type ViewStyle} from 'react-native';
import {t} from '../../configs/t';
import {normalize} from '../../utils/numbers';
import {colors, radius, space} from '../theme';
import {Dialog} from './Dialog';
import {useLying} from './ListFrame';
import {Text} from './Text';

/**
 * The wheels give hours from 0 to 23 and minutes from 0 to 59.
 */
export interface Time {
  hour: number;
  minute: number;
}

/**
 * Height of a row in points. Offsets, snapping and the socket all count on it: row 7 is in the
 * middle at an offset of 7 * 56 = 392.
 */
const ROW = 56;
/** How many rows lie above and below the chosen one. */
const useMargin = () => (useLying() ? 1 : 2) * ROW;
/** points that a finger trembles */
const SLOP = 8;
/**
 * Down leads to the larger number, as the rows grow downwards.
 */
const steps: Record<string, number | undefined> = {increment: 1, decrement: -1, ArrowDown: 1, ArrowUp: -1};

/** Lets a wheel of a browser stop at a row, as `snapToInterval` does on the phone. */
const snapping = {scrollSnapType: 'y mandatory'} as ViewStyle;
const snapped = {scrollSnapAlign: 'center'} as ViewStyle;

interface WheelProps {
  label: string;
  count: number;
  value: number;
  text?(value: number): string;
  onChange(value: number): void;
}

const Wheel = ({label, count, value, text = String, onChange}: WheelProps) => {
  const margin = useMargin();
  const wheel = useRef<ScrollView>(null);
  // Kept from the first render. If the offset followed `value`, each row that passes would set the
  // wheel again under the finger.
  const [start] = useState(value);
  const touchedAt = useRef(0);
  const turnTo = (next: number, animated = true) => wheel.current?.scrollTo({y: next * ROW, animated});
  // The step counts from the row reported last, so it jumps: an animation would report rows on its
  // way, and a held key would count from those. The wheel ends at its first and last row and does
  // not go round. The key counts as used there too.
  const step = (by: number | undefined) => {
    if (!by) return false;
    turnTo(normalize(value + by, 0, count - 1), false);
    return true;
  };
  const keys = {
    onKeyDown: (event: {key: string; preventDefault(): void}) => step(steps[event.key]) && event.preventDefault(),
  } as ViewProps;
  // What a wheel starts at is not heard by browsers.
  useEffect(() => void wheel.current?.scrollTo({y: start * ROW, animated: false}), [start]);
  return (
    <ScrollView
      ref={wheel}
      role="slider"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={count - 1}
      aria-valuenow={value}
      aria-valuetext={text(value)}
      accessible
      focusable
      tabIndex={0}
      accessibilityActions={[{name: 'increment'}, {name: 'decrement'}]}
      onAccessibilityAction={({nativeEvent}) => step(steps[nativeEvent.actionName])}
      {...keys}
      showsVerticalScrollIndicator={false}
      contentOffset={{x: 0, y: start * ROW}}
      snapToInterval={ROW}
      decelerationRate="fast"
      scrollEventThrottle={16}
      onScroll={({nativeEvent}) => {
        // The nearest row counts: an offset of 530 is 9.46 rows and gives 9. A wheel pulled beyond
        // its ends still gives the first or last row.
        const next = normalize(Math.round(nativeEvent.contentOffset.y / ROW), 0, count - 1);
        // Many scroll events fall on the same row, and the owner hears only of a change.
        if (next !== value) onChange(next);
      }}
      style={[styles.wheel, {height: 2 * margin + ROW}, snapping]}
      contentContainerStyle={{paddingVertical: margin}}
    >
      {Array.from({length: count}, (_, row) => {
        const isChosen = row === value;
        return (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: the rows are numbers
            key={row}
            // No control of its own: the wheel is one.
            onStartShouldSetResponder={() => true}
            onResponderGrant={({nativeEvent}) => {
              // Measured on the page, since the row itself moves along with the finger.
              touchedAt.current = nativeEvent.pageY;
            }}
            // A browser does not say when it scrolls with the finger.
            onResponderRelease={({nativeEvent}) =>
              Math.abs(nativeEvent.pageY - touchedAt.current) < SLOP && turnTo(row)
            }
            style={[styles.row, snapped]}
          >
            <Text
              kind={isChosen ? 'homeChosen' : 'message'}
              color={isChosen ? 'on' : Math.abs(row - value) > 1 ? 'edge' : 'soft'}
              align="center"
              maxFontSizeMultiplier={1}
            >
              {text(row)}
            </Text>
          </View>
        );
      })}
    </ScrollView>
  );
};

export const twoDigits = (value: number) => String(value).padStart(2, '0');

interface TimeDialogProps {
  title: string;
  /** what it opens with */
  time: Time;
  onClose(): void;
  onChoose(time: Time): void;
}

/** Hour and minute of a day of 24 hours. Mounted while it is open. */
export const TimeDialog = ({title, time, onClose, onChoose}: TimeDialogProps) => {
  // Both are read from `time` once. Another `time` handed over while the dialog is open changes
  // nothing.
  const [hour, setHour] = useState(time.hour);
  const [minute, setMinute] = useState(time.minute);
  // As far down as the wheels' padding, so the socket lies behind the middle row. With two rows
  // above it, that is 112 of a height of 280.
  const top = useMargin();
  return (
    <Dialog
      visible
      size="narrow"
      title={title}
      onClose={onClose}
      button={{label: t('Confirm'), onPress: () => onChoose({hour, minute})}}
    >
      <View style={styles.wheels}>
        <View style={[styles.socket, {top}]}>
          <Text kind="homeChosen" color="on" maxFontSizeMultiplier={1}>
            :
          </Text>
        </View>
        <Wheel label={t('Hour')} count={24} value={hour} onChange={setHour} />
        <Wheel label={t('Minute')} count={60} value={minute} text={twoDigits} onChange={setMinute} />
      </View>
    </Dialog>
  );
};

const styles = StyleSheet.create({
  wheels: {flexDirection: 'row', justifyContent: 'center', gap: space.m},
  socket: {
    position: 'absolute',
    left: 0,
    right: 0,
    height: ROW,
    borderRadius: radius.card,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.socket,
  },
  wheel: {width: 96, flexGrow: 0},
  row: {height: ROW, justifyContent: 'center'},
});
