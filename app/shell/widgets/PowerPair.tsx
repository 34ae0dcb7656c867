/*
 * Draws two buttons, on first and off last, with room for children between them. It keeps no
 * state: each press hands true or false to the caller, and neither button is marked as the current
 * one.
 */
import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import {colors, largeType, space} from '../theme';
import {Press} from './Press';
import {Text} from './Text';

/**
 * Least width and fixed height. Half of it as radius gives a circle of 64 for a short word and a
 * pill for a longer one.
 */
const ROUND = 64;

interface PowerPairProps {
  onSwitch(isOn: boolean): void;
  disabled?: boolean;
  /** one below the other */
  upright?: boolean;
  /** between both */
  children?: ReactNode;
}

/** On and off for lamps that do not tell which of both they are. */
export const PowerPair = ({onSwitch, disabled, upright, children}: PowerPairProps) => {
  const round = (isOn: boolean) => (
    <Press
      label={t(isOn ? 'ON' : 'OFF')}
      onPress={() => onSwitch(isOn)}
      disabled={disabled}
      style={[styles.round, isOn ? styles.on : styles.off]}
    >
      <Text
        kind="heading"
        color={isOn ? 'actionText' : 'ink'}
        align="center"
        numberOfLines={1}
        maxFontSizeMultiplier={largeType}
      >
        {t(isOn ? 'ON' : 'OFF')}
      </Text>
    </Press>
  );
  return (
    <View style={[styles.pair, upright && styles.upright]}>
      {round(true)}
      {children}
      {round(false)}
    </View>
  );
};

/**
 * `upright` is applied after `pair`, so it replaces direction and alignment but keeps the gap.
 */
const styles = StyleSheet.create({
  pair: {flexDirection: 'row', justifyContent: 'center', alignItems: 'center', gap: space.l},
  // Equally wide, whatever their words are.
  upright: {flexDirection: 'column', alignItems: 'stretch'},
  round: {minWidth: ROUND, height: ROUND, paddingHorizontal: space.s, borderRadius: ROUND / 2, alignItems: 'center'},
  on: {backgroundColor: colors.action},
  off: {backgroundColor: colors.raised, borderWidth: 1, borderColor: colors.edge},
});
