/*
 * Draws the pages and, beside them, the parts without which the app would not work in the
 * background: mesh, push, servers and alerts. What the store and the config say decides which of
 * them are mounted. Most wait until the saved state is loaded, and the heavy ones are fetched only
 * when first drawn. The running mesh is kept in a ref, so that leaving the app can save its
 * settings.
 */
import {lazy, Suspense, useDeferredValue, useEffect, useRef} from 'react';
import {StatusBar} from 'react-native';
import {useSelector} from 'react-redux';
import {useActions} from '../cloud/actions';
import {config} from '../configs/config';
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
import {StillClosed} from './root/StillClosed';
import {Utils} from './root/Utils';

/**
 * Both modules are awaited, so the peer controller has been loaded before the mesh is first drawn.
 * Without `ipfsBackend` the second entry is just a falsy value and nothing more is fetched.
 */
const Mesh = lazy(async () => {
  const [{Mesh}] = await Promise.all([
    import('./root/controllers'),
    config.ipfsBackend && import('../cloud/peers/HalvaneController'),
  ]);
  return {default: Mesh};
});
/**
 * `lazy` wants a default export, so the named one is wrapped.
 */
const Crenvia = lazy(async () => ({default: (await import('../cloud/peers/Crenvia')).Crenvia}));
const HttpServer = lazy(async () => ({default: (await import('./root/HttpServer')).HttpServer}));
const WebsocketClient = lazy(async () => ({default: (await import('../cloud/push/WebsocketClient')).WebsocketClient}));

/** The root view: the pages, and what keeps the app working whatever page shows. */
export const Navigation = () => {
  const actions = useActions();
  const isLoaded = useSelector(({device}: RootState) => device.gotReducerFromAsyncStorage);
  // Preparing a large mesh takes long, and nobody should wait for the lights meanwhile.
  const isShown = useDeferredValue(isLoaded);
  // Deferred loading alone does not mount the mesh; this has to be true as well, and once it turns
  // false the mesh is unmounted.
  const isNetworkInUse = useSelector((state: RootState) => hasNetworkInUse(state, config.ipfsBackend));
  const isPushed = useSelector(wantsPush);
  // Serves as the key of the push client: a new token mounts a new client instead of changing the
  // old one.
  const token = useSelector(({user}: RootState) => user.secret?.token);
  // A ref rather than state, as nothing drawn depends on it. It is empty until the mesh has
  // started.
  const runtime = useRef<MeshRuntime>(undefined);

  useEffect(() => {
    // The ref is read when the user leaves, not now, when no mesh has started yet. `stop` takes
    // the handler away on unmount.
    const stop = exitOnBack(() => config.isCrenviaEnabled && runtime.current?.saveCfg());
    preparePanelComputer();
    return stop;
  }, []);

  // Only the background counts as away; any other state, such as inactive, does not.
  useEffect(() => device.onAppState((state) => toasts.setAway(state === 'background')), []);

  // `Suspense` has no fallback and does not hold the pages, so they stay in view while a lazy part
  // is fetched.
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
