import {ScrollView, StyleSheet, View} from 'react-native';
import {colors, margin, radius, size, space} from '../theme';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {Press} from './Press';
import {type DeviceStatus, StatusDot} from './StatusDot';
import {Text} from './Text';
import {useCentred} from './useCentred';

export interface ProgramStripItem {
  key: string;
  name: string;
  chosen?: boolean;
  icon?: IconName;
  /** of a device, with what a screen reader says of it */
  status?: {dot: DeviceStatus; label: string};
  onPress(): void;
  onLongPress?: () => void;
}

export interface ProgramStripProps {
  items: readonly ProgramStripItem[];
  /** one below the other */
  upright?: boolean;
  /** a bead before each name, its colour by its place */
  beads?: boolean;
}

const BEADS = ['#83B5F7', '#F6AF00', '#7FD796', '#C3A1DD'] as const;

/** Scenes, or devices, side by side. They scroll sideways, and the chosen one comes to the middle. */
export const ProgramStrip = ({items, upright, beads}: ProgramStripProps) => {
  const chosen = items.find((item) => item.chosen)?.key;
  const {strip, placeOf} = useCentred(chosen, upright);
  return (
    <ScrollView
      {...strip}
      horizontal={!upright}
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={styles.strip}
      contentContainerStyle={[styles.items, upright ? styles.upright : styles.lying]}
    >
      {items.map(({key, name, chosen, icon, status, onPress, onLongPress}, index) => (
        <Press
          key={key}
          label={status ? `${name}, ${status.label}` : name}
          aria-pressed={!!chosen}
          onPress={onPress}
          onLongPress={onLongPress}
          onLayout={placeOf(key)}
          style={[styles.item, chosen && styles.chosen]}
        >
          {beads && <View style={[styles.bead, {backgroundColor: BEADS[index % BEADS.length]}]} />}
          {icon && <Icon name={icon} size={size.iconSmall} color={chosen ? 'surface' : 'ink'} />}
          {status && <StatusDot status={status.dot} />}
          <Text kind="strong" color={chosen ? 'surface' : status || icon ? 'ink' : 'program'} numberOfLines={1}>
            {name}
          </Text>
        </Press>
      ))}
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  strip: {flexGrow: 0},
  items: {gap: space.s},
  lying: {paddingHorizontal: margin.page},
  upright: {paddingVertical: margin.page},
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    minHeight: size.touch,
    maxWidth: 240,
    paddingHorizontal: space.l,
    borderRadius: radius.pill,
    backgroundColor: colors.raised,
  },
  chosen: {backgroundColor: colors.ink},
  bead: {width: 10, height: 10, borderRadius: 5},
});
