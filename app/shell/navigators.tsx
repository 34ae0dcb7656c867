import {type BottomTabBarButtonProps, createBottomTabNavigator} from '@react-navigation/bottom-tabs';
import type {ParamListBase, StackNavigationState} from '@react-navigation/native';
import {createStackNavigator, type StackNavigationOptions} from '@react-navigation/stack';
import type {ReactNode} from 'react';
import {type GestureResponderEvent, type StyleProp, StyleSheet, View, type ViewStyle} from 'react-native';
import {config} from '../configs/config';
import {isVorenta} from '../configs/project';
import {t} from '../configs/t';
import type {RouteName} from './routeNames';
import {type RouteEntry, routeTable} from './routeTable';
import {colors, largeType, radius} from './theme';
import {forgetTouch, noteTouch} from './toasts/place';
import {Icon, type IconName, Press, Shield, Text, useTypeScale} from './widgets';

const Stack = createStackNavigator();
const Tab = createBottomTabNavigator();

const screenOptions: StackNavigationOptions = {
  headerShown: false,
  animation: 'fade',
  // It would shade the page that is left, before the next one can be seen.
  cardOverlayEnabled: false,
  // With `flex` a page is as high as the window also in a browser, and its lists scroll in themselves.
  cardStyle: {flex: 1, backgroundColor: config.backgroundColor},
};

export const renderStackScreen = ({name, component}: RouteEntry) => (
  <Stack.Screen key={name} name={name} component={component as never} />
);

const takeNote = ({nativeEvent}: GestureResponderEvent) => {
  noteTouch(nativeEvent.pageY);
  return false;
};

/** Around the pages of a stack: toasts keep off what is pressed there. */
export const StackLayout = ({state, children}: {state: StackNavigationState<ParamListBase>; children: ReactNode}) => (
  <View style={styles.stack} onStartShouldSetResponderCapture={takeNote} onTouchCancel={forgetTouch}>
    {children}
    <Shield key={state.routes[state.index]?.key} />
  </View>
);

/** Every stack holds every page, so a page opens any other by its name and stays under its own tab. */
export const stackScreen = (initialRouteName: RouteName) => () => (
  <Stack.Navigator initialRouteName={initialRouteName} screenOptions={screenOptions} layout={StackLayout}>
    {routeTable.map(renderStackScreen)}
  </Stack.Navigator>
);

interface StartRoutes {
  login: RouteName;
  home: RouteName;
  groups: RouteName;
}

const startRoutes: Record<typeof config.project, StartRoutes> = {
  TemberVorenta: {login: 'VorentaLogin', home: 'Vorenta', groups: 'Groups'},
  tTemberVorenta: {login: 'VorentaLogin', home: 'VorentaMine', groups: 'Groups'},
  Dravel: {login: 'DravelLoginPlease', home: 'HalvaneHome', groups: 'CrenviaGroups'},
  Halvane: {login: 'HalvaneLoginPlease', home: 'HalvaneHome', groups: 'CrenviaGroups'},
  Orvik: {login: 'OrvikLoginPlease', home: 'HalvaneHome', groups: 'Groups'},
};
const start = startRoutes[config.project];

export const LoginPleaseStackScreen = stackScreen(start.login);
export const HomeStackScreen = stackScreen(start.home);
export const GroupsStackScreen = stackScreen(start.groups);
export const CrenviaGatewaysStackScreen = stackScreen('CrenviaGateways');
const NodesStackScreen = stackScreen('VorentaNodes');
const MineStackScreen = stackScreen('VorentaManage');

/** Like all that is pressed here, by the space key too. */
const TabButton = ({style, children, onPress, ...tab}: BottomTabBarButtonProps) => (
  <Press
    role="tab"
    label={tab['aria-label'] ?? ''}
    aria-selected={tab['aria-selected']}
    onPress={() => onPress?.(undefined as never)}
    style={style as StyleProp<ViewStyle>}
  >
    {children}
  </Press>
);

const PILL = 86;
const WIDEST_PILL = 112;

interface TabFace {
  iconTabSelected: IconName;
  iconTab: IconName;
  label: string;
}

const TabPill = ({iconTabSelected, iconTab, label, focused}: TabFace & {focused: boolean}) => {
  const scale = Math.min(Math.max(1, useTypeScale()), largeType);
  const color = focused ? 'tabSelectedText' : 'white';
  return (
    // Long labels in large type need more room, and three pills have it on the narrowest phone.
    <View style={[styles.pill, {width: Math.min(PILL * scale, WIDEST_PILL)}, focused && styles.focused]}>
      <Icon name={focused ? iconTabSelected : iconTab} size={21} color={color} />
      <Text kind="tab" color={color} numberOfLines={1} style={styles.label}>
        {label}
      </Text>
    </View>
  );
};

/** Draws a tab as a pill with icon and label. */
export const tabBarVorenta =
  (face: TabFace) =>
  ({focused}: {focused: boolean}) => <TabPill {...face} focused={focused} />;

const homeIcons: [IconName, IconName] = isVorenta() ? ['lightbulb', 'lightbulb-outline'] : ['home', 'home-outline'];

const tabs = [
  {name: 'TabHome', component: HomeStackScreen, key: 'Dimming', icons: homeIcons},
  {name: 'TabNodes', component: NodesStackScreen, key: 'Device', icons: ['router-wireless', 'router-wireless']},
  {name: 'TabMine', component: MineStackScreen, key: 'Set', icons: ['account', 'account-outline']},
] as const;

export const HomeTabScreen = () => (
  <Tab.Navigator
    initialRouteName="TabHome"
    // The root of the app already keeps clear of the system's own bar.
    safeAreaInsets={{bottom: 0}}
    screenOptions={{
      headerShown: false,
      tabBarActiveTintColor: '#2562b4',
      tabBarButton: TabButton,
      tabBarShowLabel: false,
      tabBarLabelPosition: 'below-icon',
      tabBarStyle: config.tabBarStyle,
      lazy: true,
    }}
  >
    {tabs.map(({name, component, key, icons: [iconTabSelected, iconTab]}) => (
      <Tab.Screen
        key={name}
        name={name}
        component={component}
        options={{
          tabBarAccessibilityLabel: t(key),
          tabBarIcon: tabBarVorenta({iconTabSelected, iconTab, label: t(key)}),
        }}
      />
    ))}
  </Tab.Navigator>
);

const styles = StyleSheet.create({
  stack: {flex: 1},
  pill: {
    height: 49,
    marginTop: 30,
    borderRadius: radius.pill,
    backgroundColor: colors.tabBar,
    alignItems: 'center',
    justifyContent: 'center',
  },
  focused: {backgroundColor: colors.white},
  // Room inside the label, which cuts off what is higher than its line: accents of capitals.
  label: {paddingTop: 3},
});
