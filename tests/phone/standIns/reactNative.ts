// The native modules that React Native and its packages bring, as far as the app asks for them.

import {later, pause} from './clock';
import {fail, missing, mostlySilent, nothing, system} from './engine';
import {guardTurboModule} from './guards';
import {answer} from './internet';
import {radio} from './radio';
import {frame, insets} from './screen';

type Callable = Record<string, (...args: unknown[]) => void>;
interface Alert {
  config: Record<string, string>;
  chosen: (action: string, button?: number) => void;
}

const callable = new Map<string, () => Callable>();

// React Native looks up these globals while it loads, so they have to be set before its own code
// runs. What the app registers here fills `callable`, the only way by which `call` and `emit`
// reach it.
Object.assign(globalThis, {
  RN$Bridgeless: true,
  RN$registerCallableModule: (name: string, make: () => Callable) => callable.set(name, make),
  logged(text: string, level: number) {
    // Levels up to 2 are dropped without a trace; anything above counts as a failure of the run.
    if (level > 2) fail('console.error', text);
  },
});

/** Calls the app as the native side does. */
export const call = (name: string, method: string, ...args: unknown[]) =>
  callable
    .get(name)?.()
    [method]?.(...args);
/**
 * An event sent before the app has registered its emitter is lost silently, because `call` passes
 * over unknown names.
 */
export const emit = (event: string, ...args: unknown[]) => call('RCTDeviceEventEmitter', 'emit', event, ...args);

/** The colour of the system's buttons at its lower edge belongs to the window. */
export const appWindow = {buttons: 'dark'};
let rootTag = 0;
/**
 * Opens the app's window. Who changes the size of type or the language of the phone, or folds it, gets a new one from the
 * system: it begins before the old one ends, and everything else of the app goes on.
 */
export function openWindow(endsAfterMs = 200): void {
  // Zero means that no window was open yet, so the first call has nothing to stop. The tags run 1,
  // 11, 21: the third call starts 21 and later stops 11, the tag remembered here before it is
  // raised.
  const before = rootTag;
  appWindow.buttons = 'dark';
  // As the phone counts them.
  rootTag += rootTag ? 10 : 1;
  call('AppRegistry', 'runApplication', 'main', {rootTag, initialProps: {}, fabric: true});
  if (before) later(() => Reflect.get(globalThis, 'RN$stopSurface')(before), endsAfterMs);
}

export const alerts: Alert[] = [];
/**
 * The numbers Android itself uses for dialog buttons. DialogManagerAndroid hands the same ones to
 * the app as constants, so what `choose` reports and what the app compares with cannot drift
 * apart.
 */
const BUTTONS = {buttonPositive: -1, buttonNegative: -2, buttonNeutral: -3};

/** Presses a button of the alert, or its only one. */
export function choose(button: keyof typeof BUTTONS): void {
  // The alert leaves the list before its callback runs, so a callback that shows another alert
  // finds the place empty. Without an open alert nothing happens at all.
  const {config, chosen} = alerts.pop() ?? {};
  // A button the alert does not have falls back to the positive one: with only `buttonPositive` in
  // the config, choosing `buttonNegative` reports -1, not -2.
  chosen?.('buttonClicked', BUTTONS[config?.[button] ? button : 'buttonPositive']);
}

const granted = new Set<string>();
const ANSWER_MS = 1500;
let isQuestionOpen = false;

/** The question lies in front of the app, and there is room for one: who asks meanwhile is refused, or never hears an answer. */
async function ask(names: string[]): Promise<Record<string, string>> {
  // One name not yet granted is enough to open the question for the whole list. When all are
  // granted, the answer comes without a pause and without a change of the app's state.
  if (names.some((name) => !granted.has(name))) {
    if (isQuestionOpen) fail('a permission', `The phone was asked for ${names.join()} while it asked for another one.`);
    isQuestionOpen = true;
    emit('appStateDidChange', {app_state: 'background'});
    await pause(ANSWER_MS);
    emit('appStateDidChange', {app_state: 'active'});
    isQuestionOpen = false;
    for (const name of names) granted.add(name);
  }
  return Object.fromEntries(names.map((name) => [name, 'granted']));
}

const constants = (values: object) => ({getConstants: () => values});
const subscribe = () => ({remove: nothing});
const listeners = {addListener: nothing, removeListeners: nothing};
/**
 * These must fit the size in points that the screen uses: 1082 / 2.625 is about 412 and 2402 /
 * 2.625 about 915. The density follows from the scale too, 2.625 * 160 = 420.
 */
const pixels = {width: 1082, height: 2402, scale: 2.625, fontScale: 1, densityDpi: 420};
/** Flags that a release has on. */
const switchedOn =
  /^(use(Fabric|TurboModule|NativeViewConfigs)|enable(Bridgeless|Fabric|ViewRecycling|NetworkEvent)|defaultText)/;

const modules: Record<string, object> = {
  PlatformConstants: constants({
    reactNativeVersion: {major: 0, minor: 86, patch: 3},
    isTesting: false,
    Version: system.apiLevel,
    Release: '14',
    Model: 'Phone',
    uiMode: 'normal',
  }),
  DeviceInfo: constants({
    Dimensions: {windowPhysicalPixels: pixels, screenPhysicalPixels: pixels},
    isEdgeToEdge: true,
  }),
  SourceCode: constants({scriptURL: 'file:///data/app/index.android.bundle'}),
  StatusBarManager: mostlySilent(constants({HEIGHT: 24, DEFAULT_BACKGROUND_COLOR: 0})),
  I18nManager: mostlySilent(constants({isRTL: false, doLeftAndRightSwapInRTL: true, localeIdentifier: 'en_US'})),
  AppState: {
    ...constants({initialAppState: 'active'}),
    ...listeners,
    getCurrentAppState: (told: (state: object) => void) => told({app_state: 'active'}),
  },
  Appearance: {...listeners, getColorScheme: () => 'light', setColorScheme: nothing},
  NativeReactNativeFeatureFlagsCxx: new Proxy({}, {get: (_, name) => () => switchedOn.test(String(name))}),
  NativeMicrotasksCxx: {
    // Going through a promise lets the work run after the current code has finished, and turns an
    // error in it into a reported failure instead of an unhandled rejection.
    queueMicrotask: (work: () => void) =>
      void Promise.resolve()
        .then(work)
        .catch((error) => fail('a microtask', error)),
  },
  NativeIdleCallbacksCxx: {
    requestIdleCallback: (work: (deadline: object) => void) =>
      later(() => work({didTimeout: false, timeRemaining: () => 10}), 1),
    cancelIdleCallback: nothing,
  },
  NativeDOMCxx: mostlySilent({getBoundingClientRect: () => [0, 0, 100, 40]}, () => null),
  ExceptionsManager: {
    reportException: ({message, stack = []}: {message: string; stack?: {methodName: string; lineNumber: number}[]}) =>
      fail('an exception', {
        message,
        stack: stack.map(({methodName, lineNumber}) => `  at ${methodName} (${lineNumber})`).join('\n'),
      }),
    dismissRedbox: nothing,
  },
  DeviceEventManager: {invokeDefaultBackPressHandler: nothing},
  AccessibilityInfo: mostlySilent({}, (...args: unknown[]) => {
    // The callback is looked for among all arguments, so its position does not matter. Whatever is
    // asked, the answer is false.
    const told = args.find((arg) => typeof arg === 'function') as ((is: boolean) => void) | undefined;
    told?.(false);
  }),
  // Every animation takes a while, and then stands where it was to end.
  NativeAnimatedModule: mostlySilent({
    queueAndExecuteBatchedOperations: null,
    getValue: (_: number, told: (value: number) => void) => told(0),
    // The end comes after 300 ms whatever duration the animation was given, and reports `toValue`,
    // or 0 where the config has none.
    startAnimatingNode: (_id: number, _tag: number, {toValue = 0}, ended: (end: object) => void) =>
      later(() => ended({finished: true, value: toValue}), 300),
  }),
  KeyboardObserver: listeners,
  IntentAndroid: {
    getInitialURL: async () => null,
    openURL: async () => true,
    canOpenURL: async () => true,
    openSettings: async () => undefined,
  },
  TcpSockets: {
    ...listeners,
    // The event is put off, so that `listen` has returned before the app hears of it. The port
    // asked for is reported as the one in use.
    listen: (id: number, {port}: {port: number}) =>
      later(() => emit('listening', {id, connection: {localAddress: '0.0.0.0', localPort: port, localFamily: 'IPv4'}})),
    close: nothing,
  },
  SoundManager: {playTouchSound: nothing},
  Vibration: {vibrate: nothing, cancel: nothing},
  ImageLoader: {getSize: async () => [1, 1], prefetchImage: async () => true, queryCache: async () => ({})},
  PermissionsAndroid: {
    // Reads the set that `ask` fills, so a permission counts as missing until its question has
    // been answered once.
    checkPermission: async (name: string) => granted.has(name),
    requestPermission: async (name: string) => (await ask([name]))[name],
    requestMultiplePermissions: ask,
  },
  DialogManagerAndroid: {
    ...constants({buttonClicked: 'buttonClicked', dismissed: 'dismissed', ...BUTTONS}),
    showAlert(config: Alert['config'], _failed: unknown, chosen: Alert['chosen']) {
      // The phone has room for one.
      const before = alerts.pop();
      // The new alert is in place before the old one hears of its dismissal. `alerts` thus holds
      // one entry when that callback starts, even though the callback may itself show something.
      alerts.push({config, chosen});
      before?.chosen('dismissed');
    },
  },
  ShareModule: {share: async () => ({action: 'sharedAction'})},
  BlobModule: mostlySilent(constants({BLOB_URI_SCHEME: 'content', BLOB_URI_HOST: 'app'})),
  // Forms alone take this way.
  Networking: {
    ...listeners,
    abortRequest: nothing,
    clearCookies: nothing,
    // The app puts a response together from these three events by their id, so the order has to
    // stay: status first, then the body, then the completion that closes the request.
    async sendRequest(method: string, url: string, id: number, headers: [string, string][]) {
      const {status, body} = await answer({method, url, headers, body: ''});
      emit('didReceiveNetworkResponse', [id, status, {}, url]);
      emit('didReceiveNetworkData', [id, body]);
      emit('didCompleteNetworkResponse', [id, '', false]);
    },
  },
  // A push server that greets and then has no news.
  WebSocketModule: {
    ...mostlySilent({}),
    ...listeners,
    connect(_url: string, _protocols: unknown, _options: unknown, id: number) {
      // Both events come after `connect` has returned, the opening before the greeting. The text
      // is an Engine.IO handshake: the leading 0 marks the open packet, and the JSON tells the
      // client its session and ping times.
      later(() => {
        emit('websocketOpen', {id, protocol: ''});
        emit('websocketMessage', {
          id,
          type: 'text',
          data: '0{"sid":"s","upgrades":[],"pingInterval":25000,"pingTimeout":20000}',
        });
      }, 20);
    },
    send(text: string, id: number) {
      // Only the Socket.IO request to connect, which begins with 40, is answered. Other texts are
      // taken without a reply.
      if (text.startsWith('40')) later(() => emit('websocketMessage', {id, type: 'text', data: '40{"sid":"t"}'}), 5);
    },
    close: nothing,
    ping: nothing,
    sendBinary: nothing,
  },
  RNCSafeAreaContext: constants({initialWindowMetrics: {insets, frame}}),
  RNGestureHandlerModule: mostlySilent({install: () => true}),
  RNSModule: constants({}),
  RNCWebViewModule: {isFileUploadSupported: async () => true, shouldStartLoadWithLockIdentifier: nothing},
  RNSVGSvgViewModule: {},
  RNSVGRenderableModule: {},
  BlePlx: radio(emit),
  NfcManager: mostlySilent(
    {
      onDiscoverTag: subscribe,
      onSessionClosed: subscribe,
      onStateChanged: subscribe,
      onDiscoverBackgroundTag: subscribe,
    },
    (...args: unknown[]) => (args.at(-1) as (error: null, result: boolean) => void)(null, true),
  ),
};

/**
 * Keeps the guarded form of each module, so the app gets the same object however often and by
 * whichever of the two ways it asks.
 */
const guarded = new Map<string, object>();
function find(name: string): object | null {
  if (!(name in modules)) {
    // The name is noted for the run, while the app gets null, as for a module that the phone does
    // not have.
    missing.add(name);
    return null;
  }
  const module = guarded.get(name) ?? guardTurboModule(name, modules[name]);
  guarded.set(name, module);
  return module;
}
// Both ways of React Native to its native modules end in `find`. Symbols, which JavaScript itself
// may look up on a proxy, give undefined and so do not land in `missing`.
Object.assign(globalThis, {
  __turboModuleProxy: find,
  nativeModuleProxy: new Proxy({}, {get: (_, name) => (typeof name === 'string' ? find(name) : undefined)}),
});
