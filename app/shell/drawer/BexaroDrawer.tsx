/*
 * Draws the side panel under a logo: the first route, a device row that leads nowhere, then the
 * other routes. Logo, width and power button are chosen once by project. Taps on the logo are
 * counted here and can bring out the upgrade entry, while `DrawerItems` draws the routes and does
 * the navigating.
 */
import {type DrawerContentComponentProps, DrawerItem, useDrawerStatus} from '@react-navigation/drawer';
import {useState} from 'react';
import {Pressable, ScrollView, StyleSheet, View} from 'react-native';
import {config} from '../../configs/config';
import {isVorenta} from '../../configs/project';
import {t} from '../../configs/t';
import {colors} from '../theme';
import {Icon, Picture} from '../widgets';
import {DrawerItems} from './DrawerItems';
import {PowerButton} from './PowerButton';

/**
 * Read at module load, since the project does not change while the app runs.
 */
const look = isVorenta()
  ? {logo: 'logo', width: 280, hasPower: false}
  : ({logo: 'orvik-logo', width: 314, hasPower: true} as const);

/**
 * With six taps the entry is still hidden; the seventh shows it.
 */
const TAPS_FOR_UPGRADE = 7;

export const BexaroDrawer = (props: DrawerContentComponentProps) => {
  // Closing the drawer does not reset the count; it lasts as long as this component stays mounted.
  const [taps, setTaps] = useState(0);
  // The routes below the device row are drawn only while the drawer is open.
  const isOpen = useDrawerStatus() === 'open';
  const [first, ...others] = props.state.routes;
  // The device row is no route and has no options, so it borrows the looks of the first route.
  // Without routes it gets none.
  const options = (first && props.descriptors[first.key]?.options) ?? {};
  // Where the config does not ask for taps, the upgrade entry shows from the start.
  const hidesUpgrade = config.tap7ToShowUpgradeFw && taps < TAPS_FOR_UPGRADE;
  const {width} = look;

  return (
    <View style={[styles.panel, {width}]}>
      <Pressable accessible={false} onPress={() => setTaps(taps + 1)} style={styles.logo}>
        <Picture name={look.logo as 'logo'} width={width} height={width / 2} />
      </Pressable>
      <ScrollView style={{width}}>
        <DrawerItems {...props} items={first ? [first] : []} />
        <DrawerItem
          label={t('DEVICE')}
          icon={() => (
            <View style={styles.device}>
              <Icon name="router-wireless" color="white" />
            </View>
          )}
          inactiveTintColor={options.drawerInactiveTintColor}
          labelStyle={options.drawerLabelStyle}
          style={options.drawerItemStyle}
          allowFontScaling={options.drawerAllowFontScaling}
          onPress={() => undefined}
        />
        {isOpen && (
          <DrawerItems
            {...props}
            items={others.filter(({name}) => !hidesUpgrade || name !== 'DrawerUpgrade')}
            itemIndexOffset={1}
          />
        )}
      </ScrollView>
      {look.hasPower && <PowerButton />}
    </View>
  );
};

const styles = StyleSheet.create({
  panel: {flex: 1, backgroundColor: colors.drawer},
  /** the ink of the logo stands on the ground that it was drawn for */
  logo: {backgroundColor: isVorenta() ? colors.wall : undefined},
  device: {opacity: 0.62},
});
