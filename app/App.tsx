import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {SafeAreaProvider, SafeAreaView} from 'react-native-safe-area-context';
import {Provider} from 'react-redux';
import {device} from './platform/device';
import {GestureRoot} from './platform/gestureRoot';
import {screens} from './screens';
import {Navigation} from './shell/Navigation';
import {useOnlyWindow} from './shell/root/onlyWindow';
import {provideScreens} from './shell/routeTable';
import {ToastHost} from './shell/toasts/ToastHost';
import {configureStore} from './store/configureStore';
import {startApp} from './store/startUp/startApp';

provideScreens(screens);
const store = configureStore();
/** Phones may give the app a new window while it goes on. What is stored by then is its own, and nothing to prepare. */
let started: Promise<boolean> | undefined;

export const App = () => {
  const [prepared, setPrepared] = useState(false);
  const isOnly = useOnlyWindow();
  useEffect(() => {
    device.setNavigationButtons('light');
    started ??= startApp();
    void started.then(setPrepared);
  }, []);

  if (!prepared || !isOnly) return <View />;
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
