// Every page of the app by its route, whether anything leads to it or not: "?gallery=routes". With "&scenario=fresh", say,
// there are lamps in reach; "&type=1.5" draws them in large type.

import {CommonActions, createNavigationContainerRef, NavigationContainer, StackActions} from '@react-navigation/native';
import {createStackNavigator} from '@react-navigation/stack';
import {createContext, lazy, type ReactNode, Suspense, useContext, useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {Provider, useSelector} from 'react-redux';
import {useActions} from '../../app/cloud/actions';
import {config} from '../../app/configs/config';
import {type LocaleCode, localeCodes} from '../../app/i18n';
import {screens} from '../../app/screens';
import {HomeDrawerScreen} from '../../app/shell/drawer/HomeDrawerScreen';
import {renderStackScreen, StackLayout} from '../../app/shell/navigators';
import {AlertHost} from '../../app/shell/root/AlertHost';
import {Utils} from '../../app/shell/root/Utils';
import {provideScreens, routeTable} from '../../app/shell/routeTable';
import {ToastHost} from '../../app/shell/toasts/ToastHost';
import {Button, Screen, TypeScale, useTypeScale} from '../../app/shell/widgets';
import {configureStore} from '../../app/store/configureStore';
import type {RootState} from '../../app/store/rootReducer';

provideScreens(screens);
const store = configureStore();
const navigation = createNavigationContainerRef();
const Stack = createStackNavigator();
const scales = [1, 1.3, 1.5, 2];
const firstScale = Number(new URLSearchParams(globalThis.location?.search).get('type')) || 1;

/** Pages switch lamps here as they do in the app. */
const Runtime = lazy(async () => {
  const [{Mesh}, {Crenvia}] = await Promise.all([
    import('../../app/runtime/Mesh'),
    import('../../app/cloud/peers/Crenvia'),
    import('../../app/cloud/vorenta'),
  ]);
  return {
    default: () => (
      <>
        <Mesh actions={useActions()} />
        {useStored() && config.isCrenviaEnabled && <Crenvia />}
      </>
    ),
  };
});

/** Some pages look at what is stored only as they open. */
const useStored = () =>
  useSelector(({device, user}: RootState) => device.gotReducerFromAsyncStorage && user.gotReducerFromAsyncStorage);

const Routes = () => (
  // In large type the longest names would not fit.
  <TypeScale.Provider value={1}>
    <Screen>
      <ScrollView contentContainerStyle={styles.list}>
        {useStored() &&
          routeTable.map(({name}) => (
            <Button
              key={name}
              kind="smallOnWall"
              label={name}
              onPress={() => navigation.dispatch(CommonActions.navigate(name))}
            />
          ))}
      </ScrollView>
    </Screen>
  </TypeScale.Provider>
);

/** Shows the open page in the next language. */
const NextLanguage = () => {
  const locale = useSelector(({localPersistence}: RootState) => localPersistence.locale);
  const actions = useActions();
  const next = localeCodes[(localeCodes.indexOf(locale as LocaleCode) + 1) % localeCodes.length];
  return <Button kind="smallOnWall" label={locale} onPress={() => actions.saveLocale(next)} />;
};

const Grow = createContext<() => void>(() => undefined);

/** Shows the open page in larger type. */
const LargerType = () => <Button kind="smallOnWall" label={`× ${useTypeScale()}`} onPress={useContext(Grow)} />;

/** What works in the background, and what shows over all pages. */
const Surroundings = ({children}: {children: ReactNode}) => {
  const [scale, setScale] = useState(firstScale);
  const grow = () => setScale(scales[(scales.indexOf(scale) + 1) % scales.length]);
  return (
    <Provider store={store}>
      <TypeScale.Provider value={scale}>
        <Grow value={grow}>{children}</Grow>
        <Suspense>
          <Runtime />
        </Suspense>
        <Utils />
        <ToastHost isOnPages />
        <AlertHost />
      </TypeScale.Provider>
    </Provider>
  );
};

const Drawer = () =>
  useStored() && (
    <NavigationContainer documentTitle={{enabled: false}}>
      <HomeDrawerScreen defaultStatus="open" />
    </NavigationContainer>
  );

/** The side panel, which no edition mounts: "?gallery=drawer". */
export const DrawerGallery = () => (
  <Surroundings>
    <Drawer />
  </Surroundings>
);

export const RouteGallery = () => (
  <Surroundings>
    <NavigationContainer ref={navigation} documentTitle={{enabled: false}}>
      <Stack.Navigator
        layout={StackLayout}
        screenOptions={{headerShown: false, animation: 'none', cardStyle: styles.page}}
      >
        <Stack.Screen name="Routes" component={Routes} />
        {routeTable.map(renderStackScreen)}
      </Stack.Navigator>
    </NavigationContainer>
    <View testID="gallery" style={styles.back}>
      <NextLanguage />
      <LargerType />
      <Button kind="smallOnWall" label="All routes" onPress={() => navigation.dispatch(StackActions.popToTop())} />
    </View>
  </Surroundings>
);

const styles = StyleSheet.create({
  // as high as the window, as in the app
  page: {flex: 1},
  list: {flexDirection: 'row', flexWrap: 'wrap', gap: 4, padding: 12, paddingBottom: 80},
  // Clear of the middle, where buttons of pages are pressed.
  back: {position: 'absolute', right: 0, bottom: 12, flexDirection: 'row', gap: 2},
});
