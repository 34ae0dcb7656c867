import {lazy, Suspense, useEffect, useRef} from 'react';
import {StatusBar} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../cloud/actions';
import {config} from '../configs/config';
import type {MeshRuntime} from '../mesh/runtime';
import {cloudFlags} from '../store/cloudFlags';
import type {RootState} from '../store/rootReducer';
import {NavigatorSwitch} from './NavigatorSwitch';
import {AlertHost} from './root/AlertHost';
import {ErrorBoundary} from './root/ErrorScreen';
import {exitOnBack} from './root/exitOnBack';
import {HttpServer} from './root/HttpServer';
import {preparePanelComputer} from './root/panelScripts';
import {Utils} from './root/Utils';

// What works in the background is loaded behind the first page.
const Mesh = lazy(async () => ({default: (await import('../mesh/runtime/Mesh')).Mesh}));
const WebsocketClient = lazy(async () => ({default: (await import('../cloud/push/WebsocketClient')).WebsocketClient}));

/** Whether the server's reports are wanted: they tell of lamps that it controls, in the projects of this account. */
export function wantsPush(state: Pick<RootState, 'device' | 'user' | 'localPersistence'>): boolean {
  const {gotDataFromServer, pids} = state.device;
  return (
    gotDataFromServer &&
    config.isWebsocketClientEnabled &&
    !!state.user.secret &&
    cloudFlags(state).isCloudCtrl &&
    pids.length > 0
  );
}

/** The root view: the pages, and what keeps the app working whatever page shows. */
export const Navigation = () => {
  const actions = useActions();
  const isLoaded = useSelector(({device}: RootState) => device.gotReducerFromAsyncStorage);
  const isPushed = useSelector(wantsPush);
  const runtime = useRef<MeshRuntime>(undefined);

  useEffect(() => {
    const stop = exitOnBack(() => config.isCrenviaEnabled && runtime.current?.saveCfg());
    preparePanelComputer();
    return stop;
  }, []);

  return (
    <ErrorBoundary>
      <StatusBar
        translucent={config.statusBarTranslucent}
        barStyle={config.navTextColor === 'white' ? 'light-content' : 'dark-content'}
      />
      {isLoaded && <NavigatorSwitch />}
      <Suspense>
        <Mesh
          actions={actions}
          refThis={(started) => {
            runtime.current = started;
          }}
        />
        {isPushed && <WebsocketClient />}
      </Suspense>
      <Utils />
      {isLoaded && <HttpServer />}
      <AlertHost />
    </ErrorBoundary>
  );
};
