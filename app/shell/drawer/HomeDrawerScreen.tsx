/*
 * Builds a drawer navigator from one table of entries. As the module loads, the table is cut down
 * to the edition in use and lone pages are wrapped into stacks; the component then only turns what
 * is left into screens. The edition also picks the panel: `BexaroDrawer` or `OrvikDrawer`, which
 * get labels, icons and colours through the screen options.
 */
import {createDrawerNavigator} from '@react-navigation/drawer';
import type {ComponentType} from 'react';
import {config} from '../../configs/config';
import {isVorenta} from '../../configs/project';
import {t} from '../../configs/t';
import type {TextKey} from '../../i18n';
import {CrenviaGatewaysStackScreen, GroupsStackScreen, HomeStackScreen, stackScreen} from '../navigators';
import type {RouteName} from '../routeNames';
import {colors} from '../theme';
import {Icon, type IconName} from '../widgets';
import {BexaroDrawer} from './BexaroDrawer';
import {OrvikDrawer} from './OrvikDrawer';

/**
 * Made once outside the component; made anew at each drawing, it would throw away the state of the
 * pages.
 */
const Drawer = createDrawerNavigator();

type Edition = 'Orvik' | 'Dravel' | 'Halvane' | 'Vorenta';
/**
 * `isVorenta` is asked first. The cast checks nothing at run time, so otherwise `config.project`
 * has to be one of the other three names, as `about` is looked up by it.
 */
const edition: Edition = isVorenta() ? 'Vorenta' : (config.project as Edition);
/**
 * These editions claim devices through the gateway stack and show no logo in their panel.
 */
const isPeerToPeer = edition === 'Dravel' || edition === 'Halvane';

/**
 * As a full `Record` it makes the type checker ask for a page when an edition is added.
 */
const about: Record<Edition, RouteName> = {
  Orvik: 'About',
  Dravel: 'DravelAbout',
  Halvane: 'HalvaneAbout',
  Vorenta: 'VorentaAbout',
};

interface Item {
  /**
   * Name of the route, which has to be unique. `BexaroDrawer` finds the upgrade entry by it, and
   * the navigator its first page, so a new name has to be changed there too.
   */
  name: string;
  /**
   * Kept as a key and translated when the drawer is drawn, so the label is not bound to the
   * language at loading.
   */
  key: TextKey;
  icon: IconName;
  /** a stack, or the first page of one */
  screen: ComponentType | RouteName;
  /**
   * Absent means that every edition has the entry.
   */
  editions?: readonly Edition[];
}

/**
 * The order here is the order in the panel, and `BexaroDrawer` sets the first entry apart. Orvik
 * keeps all ten, while Vorenta keeps six: home, groups, claim, delete, gateway and about.
 * `satisfies` checks each entry, and the cast then widens them so that the filter may ask for any
 * edition. Stacks are made here and not while drawing, where each new component type would mount
 * its pages afresh.
 */
const drawerItems = (
  [
    {name: 'DrawerHome', key: 'Home', icon: 'home', screen: HomeStackScreen},
    {name: 'DrawerGroup', key: 'DeviceGroup', icon: 'lightbulb-outline', screen: GroupsStackScreen},
    {
      name: 'DrawerNodesClaim',
      key: 'DeviceClaim',
      icon: 'plus',
      screen: isPeerToPeer ? CrenviaGatewaysStackScreen : 'NodesClaim',
    },
    {
      name: 'DrawerNodes',
      key: 'DeviceDelete',
      icon: 'trash-can-outline',
      screen: 'Nodes',
      editions: ['Orvik', 'Dravel', 'Vorenta'],
    },
    {
      name: 'DrawerConfig',
      key: 'DeviceConfig',
      icon: 'cog-outline',
      screen: 'NodesConfigByUser',
      editions: ['Orvik', 'Dravel'],
    },
    {
      name: 'DrawerUpgrade',
      key: 'DeviceUpgrade',
      icon: 'refresh',
      screen: 'DeviceVersionUpdate',
      editions: ['Orvik', 'Dravel'],
    },
    {
      name: 'DrawerIpfsSetting',
      key: 'IpfsSetting',
      icon: 'server',
      screen: 'IpfsRelaysManual',
      editions: ['Orvik', 'Dravel', 'Halvane'],
    },
    {name: 'DrawerGatewaySn', key: 'GatewaySn', icon: 'router-wireless', screen: 'GatewaySns'},
    {
      name: 'DrawerHelp',
      key: 'Help',
      icon: 'text-search',
      screen: about[edition],
      editions: ['Orvik', 'Dravel', 'Halvane'],
    },
    {name: 'DrawerAbout', key: 'About', icon: 'information-outline', screen: about[edition]},
  ] satisfies Item[] as Item[]
)
  .filter(({editions}) => !editions || editions.includes(edition))
  // A page alone could open no other one.
  .map(({screen, ...item}) => ({...item, screen: typeof screen === 'string' ? stackScreen(screen) : screen}));

/** in points */
const WIDTH = edition === 'Vorenta' ? 280 : 252;

/** The pages behind a side panel. No edition starts with it; it works wherever it is mounted. */
export const HomeDrawerScreen = ({defaultStatus}: {defaultStatus?: 'open' | 'closed'}) => (
  <Drawer.Navigator
    defaultStatus={defaultStatus}
    initialRouteName="DrawerHome"
    drawerContent={(props) =>
      edition === 'Vorenta' ? <BexaroDrawer {...props} /> : <OrvikDrawer {...props} hasLogo={!isPeerToPeer} />
    }
    screenOptions={{
      headerShown: false,
      swipeEnabled: false,
      drawerActiveTintColor: colors.drawerTint,
      drawerInactiveTintColor: colors.white,
      drawerItemStyle: {paddingLeft: WIDTH * 0.2},
      drawerStyle: {backgroundColor: colors.drawer, width: WIDTH},
    }}
  >
    {drawerItems.map(({name, key, icon, screen}) => (
      <Drawer.Screen
        key={name}
        name={name}
        component={screen}
        options={{
          drawerLabel: t(key),
          // `Icon` takes names of colours, so focus is matched here by hand to the two tints set
          // in `screenOptions`.
          drawerIcon: ({size, focused}) => <Icon name={icon} size={size} color={focused ? 'drawerTint' : 'white'} />,
        }}
      />
    ))}
  </Drawer.Navigator>
);
