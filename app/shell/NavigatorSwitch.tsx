import {createNavigationContainerRef, DefaultTheme, NavigationContainer} from '@react-navigation/native';
import {useEffect} from 'react';
import {StatusBar, StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {config} from '../configs/config';
import {assistance} from '../platform/assistance';
import {device} from '../platform/device';
import type {RootState} from '../store/rootReducer';
import {HomeStackScreen, HomeTabScreen, LoginPleaseStackScreen} from './navigators';
import {navigatorMode} from './root/conditions';

const theme = {...DefaultTheme, colors: {...DefaultTheme.colors, background: config.backgroundColor}};

const navigation = createNavigationContainerRef();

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
