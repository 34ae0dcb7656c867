import {DefaultTheme, NavigationContainer} from '@react-navigation/native';
import {StatusBar, StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {config} from '../configs/config';
import type {RootState} from '../store/rootReducer';
import {HomeStackScreen, HomeTabScreen, LoginPleaseStackScreen} from './navigators';

export type NavigatorMode = 'Blank' | 'Auth' | 'App';

/** What to show: nothing while the stored state is unknown, the start pages without a login, the home with one. */
export function navigatorMode({device, user}: Pick<RootState, 'device' | 'user'>, ipfsBackend: boolean): NavigatorMode {
  // Peers know no login: who holds the key of the first mesh is in.
  const [isKnown, isIn] = ipfsBackend
    ? [device.gotReducerFromAsyncStorage, device.ndata[0]?.c_client_config?.user_mesh_pwd]
    : [user.gotReducerFromAsyncStorage, user.secret];
  return isKnown ? (isIn ? 'App' : 'Auth') : 'Blank';
}

const theme = {...DefaultTheme, colors: {...DefaultTheme.colors, background: config.backgroundColor}};

const Home = config.project === 'tTemberVorenta' ? HomeStackScreen : HomeTabScreen;

export const NavigatorSwitch = () => {
  const mode = useSelector((state: RootState) => navigatorMode(state, config.ipfsBackend));
  // A new language draws the tree anew, and with it the labels of the tabs.
  useSelector(({localPersistence}: RootState) => localPersistence.locale);

  if (mode === 'Blank') {
    return (
      <View style={styles.fill}>
        <StatusBar hidden />
      </View>
    );
  }
  return (
    // With the mode as its key, a login or logout leaves nothing of the pages before.
    <NavigationContainer key={mode} theme={theme} documentTitle={{enabled: false}}>
      {mode === 'Auth' ? <LoginPleaseStackScreen /> : <Home />}
    </NavigationContainer>
  );
};

const styles = StyleSheet.create({fill: {flex: 1}});
