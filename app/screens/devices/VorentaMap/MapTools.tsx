/*
 * Draws the card of controls for the map. In edit mode it shows the tools it is given, with a way
 * back to the demo mode and a save button below them; in the other modes it shows one tab for each
 * map mode. It holds no state of its own: the mode and the tools come in as props, and presses
 * leave through onMode, onSave and the onPress of the tool.
 */
import {StyleSheet, View} from 'react-native';
import {nodesLocationMapModes} from '../../../common/locationMap';
import {t} from '../../../configs/t';
import {colors, margin, radius, shadow, size, space} from '../../../shell/theme';
import {Button, Icon, IconButton, type IconName, Press, Text} from '../../../shell/widgets';

/**
 * The union of the values in nodesLocationMapModes. The tabs are drawn from the same object, so a
 * mode added there gets a tab without a change here.
 */
export type MapMode = (typeof nodesLocationMapModes)[keyof typeof nodesLocationMapModes];

export interface MapTool {
  icon: IconName;
  /**
   * Also the React key of the tool in its row, so tools shown together need different labels.
   */
  label: string;
  onPress(): void;
}

interface MapToolsProps {
  mode: MapMode;
  onMode(mode: MapMode): void;
  /** for what is chosen while the map is edited */
  tools: readonly MapTool[];
  onSave(): void;
}

const {demo, edit} = nodesLocationMapModes;

/** The ways to look at the map, or the tools to edit it. */
export const MapTools = ({mode, onMode, tools, onSave}: MapToolsProps) => (
  <View style={styles.card}>
    {mode === edit ? (
      <>
        <View style={styles.row}>
          {tools.map(({icon, label, onPress}) => (
            <Press key={label} label={label} onPress={onPress} style={styles.tool}>
              <Icon name={icon} />
              <Text kind="second" align="center" numberOfLines={2}>
                {label}
              </Text>
            </Press>
          ))}
        </View>
        <View style={styles.row}>
          <IconButton kind="outlined" icon="arrow-left" label={t('Demo')} onPress={() => onMode(demo)} />
          <View style={styles.save}>
            <Button wide label={t('Save')} onPress={onSave} />
          </View>
        </View>
      </>
    ) : (
      <View role="tablist" style={styles.modes}>
        {Object.values(nodesLocationMapModes).map((each) => (
          <Press
            key={each}
            role="tab"
            label={t(each)}
            aria-selected={each === mode}
            onPress={() => onMode(each)}
            style={[styles.mode, each === mode && styles.present]}
          >
            <Text kind="smallStrong" color={each === mode ? 'white' : 'knobText'} align="center" numberOfLines={1}>
              {t(each)}
            </Text>
          </Press>
        ))}
      </View>
    )}
  </View>
);

/**
 * Later styles in an array win, so "present" replaces the background of "mode" on the chosen tab.
 */
const styles = StyleSheet.create({
  card: {
    margin: margin.page,
    padding: space.m,
    gap: space.s,
    borderRadius: radius.card,
    backgroundColor: colors.surface,
    boxShadow: shadow.card,
  },
  row: {flexDirection: 'row', gap: space.s},
  modes: {flexDirection: 'row', flexWrap: 'wrap', gap: space.xs},
  tool: {flex: 1, alignItems: 'center', gap: space.xs, paddingVertical: space.s},
  save: {flex: 1},
  mode: {
    flexGrow: 1,
    flexShrink: 1,
    paddingHorizontal: space.xs,
    minHeight: size.field,
    borderRadius: radius.pill,
    backgroundColor: '#28A655',
  },
  present: {backgroundColor: 'blue'},
});
