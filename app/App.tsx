import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {SafeAreaProvider, SafeAreaView} from 'react-native-safe-area-context';
import {Provider} from 'react-redux';
import {GestureRoot} from './platform/gestureRoot';
import {screens} from './screens';
import {Navigation} from './shell/Navigation';
import {provideScreens} from './shell/routeTable';
import {ToastHost} from './shell/toasts/ToastHost';
import {configureStore} from './store/configureStore';
import {startApp} from './store/startUp/startApp';

provideScreens(screens);
const store = configureStore();

export const App = () => {
  const [prepared, setPrepared] = useState(false);
  useEffect(() => void startApp().then(setPrepared), []);

  if (!prepared) return <View />;
  return (
    <SafeAreaProvider>
      <SafeAreaView style={styles.root} edges={['right', 'bottom', 'left']}>
        <Provider store={store}>
          <GestureRoot style={styles.fill}>
            <Navigation />
            <ToastHost isOnPages />
          </GestureRoot>
        </Provider>
      </SafeAreaView>
    </SafeAreaProvider>
  );
};

const styles = StyleSheet.create({
  /** seen below the buttons of the system */
  root: {flex: 1, backgroundColor: 'black'},
  fill: {flex: 1},
});
