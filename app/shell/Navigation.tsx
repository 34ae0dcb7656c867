import {lazy, Suspense, useDeferredValue, useEffect, useRef, useState} from 'react';
import {StatusBar} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../cloud/actions';
import {config} from '../configs/config';
import {t} from '../configs/t';
import {device} from '../platform/device';
import {toasts} from '../platform/toasts';
import type {MeshRuntime} from '../runtime';
import type {RootState} from '../store/rootReducer';
import {NavigatorSwitch} from './NavigatorSwitch';
import {AlertHost} from './root/AlertHost';
import {hasNetworkInUse, wantsPush} from './root/conditions';
import {ErrorBoundary} from './root/ErrorScreen';
import {exitOnBack} from './root/exitOnBack';
import {LoginAgain} from './root/LoginAgain';
import {preparePanelComputer} from './root/panelScripts';
import {Utils} from './root/Utils';
import {Loading, Screen} from './widgets';

const LATE_MS = 5000;
/** Longer than a phone needs to unlock its storage. */
const VERY_LATE_MS = 20_000;

const Mesh = lazy(async () => {
  const [{Mesh}] = await Promise.all([
    import('./root/controllers'),
    config.ipfsBackend && import('../cloud/peers/HalvaneController'),
  ]);
  return {default: Mesh};
});
const Crenvia = lazy(async () => ({default: (await import('../cloud/peers/Crenvia')).Crenvia}));
const HttpServer = lazy(async () => ({default: (await import('./root/HttpServer')).HttpServer}));
const WebsocketClient = lazy(async () => ({default: (await import('../cloud/push/WebsocketClient')).WebsocketClient}));

function useIsOver(ms: number): boolean {
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setOver(true), ms);
    return () => clearTimeout(timer);
  }, [ms]);
  return isOver;
}

/**
 * The phone opens its protected storage within moments, or when somebody has unlocked it. One that was full from the first
 * start on has none to open.
 */
const StillClosed = () => {
  const isLate = useIsOver(LATE_MS);
  const isVeryLate = useIsOver(VERY_LATE_MS);
  return (
    isLate && (
      <Screen>
        <Loading text={t('WaitingForProtectedStorage')} more={isVeryLate ? t('MakeRoomOnPhone') : undefined} />
      </Screen>
    )
  );
};

/** The root view: the pages, and what keeps the app working whatever page shows. */
export const Navigation = () => {
  const actions = useActions();
  const isLoaded = useSelector(({device}: RootState) => device.gotReducerFromAsyncStorage);
  // Preparing a large mesh takes long, and nobody should wait for the lights meanwhile.
  const isShown = useDeferredValue(isLoaded);
  const isNetworkInUse = useSelector((state: RootState) => hasNetworkInUse(state, config.ipfsBackend));
  const isPushed = useSelector(wantsPush);
  const token = useSelector(({user}: RootState) => user.secret?.token);
  const runtime = useRef<MeshRuntime>(undefined);

  useEffect(() => {
    const stop = exitOnBack(() => config.isCrenviaEnabled && runtime.current?.saveCfg());
    preparePanelComputer();
    return stop;
  }, []);

  useEffect(() => device.onAppState((state) => toasts.setAway(state === 'background')), []);

  return (
    <ErrorBoundary>
      <StatusBar
        translucent={config.statusBarTranslucent}
        barStyle={config.navTextColor === 'white' ? 'light-content' : 'dark-content'}
      />
      {isLoaded ? <NavigatorSwitch /> : <StillClosed />}
      <Suspense>
        {isShown && isNetworkInUse && (
          <Mesh
            actions={actions}
            refThis={(started) => {
              runtime.current = started;
            }}
          />
        )}
        {/* It belongs to one login. */}
        {isPushed && <WebsocketClient key={token} />}
        {isLoaded && config.isCrenviaEnabled && <Crenvia />}
        {isLoaded && config.isIotDevice && <HttpServer />}
      </Suspense>
      <Utils />
      {isLoaded && !config.ipfsBackend && <LoginAgain />}
      <AlertHost />
    </ErrorBoundary>
  );
};
