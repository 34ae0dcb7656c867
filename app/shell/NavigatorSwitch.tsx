import {
  createNavigationContainerRef,
  DefaultTheme,
  NavigationContainer,
  type NavigationState,
  StackActions,
} from '@react-navigation/native';
import {useEffect} from 'react';
import {StatusBar, StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {config} from '../configs/config';
import {assistance} from '../platform/assistance';
import {device} from '../platform/device';
import type {RootState} from '../store/rootReducer';
import {eventEmitter} from '../utils/eventEmitter';
import {HomeStackScreen, HomeTabScreen, LoginPleaseStackScreen} from './navigators';
import {navigatorMode} from './root/conditions';

const theme = {...DefaultTheme, colors: {...DefaultTheme.colors, background: config.backgroundColor}};

const navigation = createNavigationContainerRef();

type Pages = Partial<NavigationState> | undefined;

/** What lies above a first page is about something of the network that was open. */
function toFirstPages(pages: Pages): void {
  const {type, index, key, routes = []} = pages ?? {};
  const isStack = type === 'stack';
  if (isStack && index) navigation.dispatch({...StackActions.popToTop(), target: key});
  for (const {state} of isStack ? routes.slice(0, 1) : routes) toFirstPages(state as Pages);
}

const leaveNetwork = () => navigation.isReady() && toFirstPages(navigation.getRootState());

const Home = config.project === 'tTemberVorenta' ? HomeStackScreen : HomeTabScreen;

export const NavigatorSwitch = () => {
  const mode = useSelector((state: RootState) => navigatorMode(state, config.ipfsBackend));
  // A new language draws the tree anew, and with it the labels of the tabs.
  const locale = useSelector(({localPersistence}: RootState) => localPersistence.locale);
  useEffect(() => assistance.setLanguage(locale), [locale]);

  // The navigation kit does this by itself on phones alone.
  useEffect(
    () =>
      device.onBackButton(() => {
        const canGoBack = navigation.isReady() && navigation.canGoBack();
        if (canGoBack) navigation.goBack();
        return canGoBack;
      }),
    [],
  );

  useEffect(() => {
    eventEmitter.on('NetworkGone', leaveNetwork);
    return () => eventEmitter.off('NetworkGone', leaveNetwork);
  }, []);

  if (mode === 'Blank') {
    return (
      <View style={styles.fill}>
        <StatusBar hidden />
      </View>
    );
  }
  return (
    // With the mode as its key, a login or logout leaves nothing of the pages before.
    <NavigationContainer ref={navigation} key={mode} theme={theme} documentTitle={{enabled: false}}>
      {mode === 'Auth' ? <LoginPleaseStackScreen /> : <Home />}
    </NavigationContainer>
  );
};

const styles = StyleSheet.create({fill: {flex: 1}});
