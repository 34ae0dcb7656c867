import {StyleSheet, View} from 'react-native';
import {colors, radius, size, space} from '../theme';
import type {IconName} from './glyphs';
import {Icon} from './Icon';
import {type DeviceStatus, StatusDot} from './StatusDot';
import {Strip, type StripItem} from './Strip';
import {breakable, Text} from './Text';

interface ProgramStripItem extends Omit<StripItem, 'label'> {
  chosen?: boolean;
  icon?: IconName;
  /** of a device, with what a screen reader says of it */
  status?: {dot: DeviceStatus; label: string};
}

interface ProgramStripProps {
  items: readonly ProgramStripItem[];
  /** one below the other */
  upright?: boolean;
  /** any number of them can be chosen */
  isMulti?: boolean;
  /** a bead before each name, its colour by its place */
  beads?: boolean;
}

const BEADS = ['#83B5F7', '#F6AF00', '#7FD796', '#C3A1DD'] as const;

/** Scenes, or devices, side by side. They scroll sideways, and the chosen one comes to the middle. */
export const ProgramStrip = ({items, upright, isMulti, beads}: ProgramStripProps) => (
  <Strip
    items={items.map((item) => ({...item, label: item.status && `${item.name}, ${item.status.label}`}))}
    upright={upright}
    isMulti={isMulti}
    gap={space.s}
    styleOf={({chosen}) => [styles.item, chosen && styles.chosen]}
    draw={({name, chosen, icon, status}, index) => (
      <>
        {beads && <View style={[styles.bead, {backgroundColor: BEADS[index % BEADS.length]}]} />}
        {icon && <Icon name={icon} size={size.iconSmall} color={chosen ? 'surface' : 'ink'} />}
        {status && <StatusDot status={status.dot} />}
        <Text kind="strong" color={chosen ? 'surface' : status || icon ? 'ink' : 'program'} numberOfLines={2}>
          {breakable(name)}
        </Text>
      </>
    )}
  />
);

const styles = StyleSheet.create({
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
