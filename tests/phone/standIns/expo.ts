// The modules of Expo, as strict as their Kotlin sources where an app may err.

import {aside, pause} from './clock';
import {missing, nothing, system} from './engine';
import {fileSystem} from './files';
import {guardModule} from './guards';
import {type Answer, answer, type Request} from './internet';
import {phoneSystem} from './radio';
import {appWindow} from './reactNative';
import {EventEmitter, NativeModule, SharedObject, SharedRef} from './sharedObjects';
import {keyCount, secureStore, sqlite} from './storage';

/**
 * Answers the app's calls to Expo's native modules with small classes and tables. Each table in
 * `members` passes through `guardModule` and ends up under the global `expo`, where a name without
 * a table is noted and yields undefined. A fetch runs from NativeRequest through `answer` into the
 * NativeResponse it was made with; encrypted bytes go from `sealed` through SealedData to
 * `opened`. Random bytes come from this one state, so their values depend on the order of the
 * calls.
 */
let seed = 1;
/** The same numbers at each run. */
export function fill<T extends ArrayBufferView>(array: T): T {
  const bytes = new Uint8Array(array.buffer, array.byteOffset, array.byteLength);
  for (let i = 0; i < bytes.length; i++) {
    // The modulus is prime, so the state never becomes 0, and the product stays below 2^53 and
    // thus exact. From 1 the first state is 48271, which gives the byte 188. The second is
    // 182605794; shifted it is 713303, of which the array keeps the low eight bits, 87.
    seed = (seed * 48271) % 2147483647;
    bytes[i] = seed >> 8;
  }
  return array;
}

function base64(bytes: Uint8Array): string {
  const pieces: string[] = [];
  // An engine limits how many arguments a call may spread, so the bytes go in runs of 4096. They
  // are joined before btoa, because 4096 is no multiple of 3 and each run would end in padding of
  // its own.
  for (let i = 0; i < bytes.length; i += 4096) pieces.push(String.fromCharCode(...bytes.subarray(i, i + 4096)));
  return btoa(pieces.join(''));
}

// What the cipher is worth is the phone's affair; here it matters what its functions take and give.
class EncryptionKey extends SharedObject {
  constructor(readonly number: number) {
    super();
  }
  static generate = async () => new EncryptionKey(keyCount() + 1);
  /**
   * Reads back what `encoded` writes: key 3 leaves as "Mw==", the base64 of its digit, and comes
   * back as 3.
   */
  static import = async (text: string) => new EncryptionKey(Number(atob(text)));
  async encoded() {
    return btoa(String(this.number));
  }
}
const IV_SIZE = 12;
const TAG_SIZE = 16;
class SealedData extends SharedObject {
  ivSize = IV_SIZE;
  tagSize = TAG_SIZE;
  bytes = new Uint8Array();
  get combinedSize() {
    return this.bytes.length;
  }
  static fromCombined(bytes: Uint8Array) {
    // An empty text already makes 12 + 16 = 28 bytes, so anything shorter cannot have come from
    // `sealed`.
    if (bytes.length < IV_SIZE + TAG_SIZE) throw new Error('Invalid SealedData config');
    return Object.assign(new SealedData(), {bytes});
  }
  async combined(format?: string) {
    return format === 'base64' ? aside(() => base64(this.bytes)) : this.bytes;
  }
}
function sealed(text: Uint8Array, key: EncryptionKey): Uint8Array<ArrayBuffer> {
  // The key's number fills the front and the tag, and the text lies reversed between them: 5 bytes
  // of text make 33. `opened` relies on the tag to tell one key from another.
  const all = new Uint8Array(IV_SIZE + text.length + TAG_SIZE).fill(key.number);
  // `reverse` works in place, so it gets a copy; otherwise the caller's own text would be turned
  // round.
  aside(() => all.set(Uint8Array.from(text).reverse(), IV_SIZE));
  return all;
}
/** The buffer for the text counts the tag before Android 10. */
function opened({bytes}: SealedData, key: EncryptionKey): Uint8Array {
  // The last byte belongs to the tag and holds the number of the key that sealed the data, so
  // another key fails here.
  if (bytes.at(-1) !== key.number) throw new Error('AEADBadTagException');
  const text = aside(() => bytes.slice(IV_SIZE, -TAG_SIZE).reverse());
  if (system.apiLevel > 28) return text;
  // A text of 5 bytes comes back as 21, the last 16 of them zero, so the caller has to know where
  // its text ends.
  const buffer = new Uint8Array(text.length + TAG_SIZE);
  buffer.set(text);
  return buffer;
}

/**
 * Made empty and handed to a NativeRequest, which fills in `asked` at the start and `given` once
 * the server has answered. Until then the status is 0 and the body is empty.
 */
class NativeResponse extends SharedObject {
  given: Answer = {status: 0, body: ''};
  asked = '';
  get url() {
    return this.asked;
  }
  get _rawHeaders() {
    return Object.entries(this.given.headers ?? {});
  }
  get status() {
    return this.given.status;
  }
  get statusText() {
    return '';
  }
  get redirected() {
    return false;
  }
  async text() {
    // This goes through a timer of the phone's clock, so the text arrives only while the phone is
    // let live.
    await pause(1);
    return this.given.body;
  }
  async arrayBuffer() {
    return new TextEncoder().encode(this.given.body).buffer;
  }
  async startStreaming() {
    return new TextEncoder().encode(this.given.body);
  }
  cancelStreaming() {}
}
class NativeRequest extends SharedObject {
  private end: (reason: Error) => void = nothing;
  constructor(private readonly response: NativeResponse) {
    super();
  }
  async start(url: string, {method, headers}: Pick<Request, 'method' | 'headers'>, body: Uint8Array | null) {
    // This promise can only reject, and `cancel` does it through `end`. Before `start` has run,
    // `end` is still the function that does nothing.
    const ended = new Promise<never>((_, reject) => {
      this.end = reject;
    });
    const text = new TextDecoder().decode(body ?? new Uint8Array());
    this.response.asked = url;
    // Whichever settles first counts. After a cancel the server still finishes its work, but its
    // answer is dropped and `given` stays as it was. A cancel that comes after the answer changes
    // nothing.
    this.response.given = await Promise.race([ended, answer({method, url, headers, body: text})]);
  }
  async cancel() {
    this.end(new Error('Fetch request has been canceled'));
  }
}

class AudioStream extends SharedObject {
  isStreaming = false;
  async start() {
    this.isStreaming = true;
  }
  stop() {
    this.isStreaming = false;
  }
}

const nobody = async () => ({canceled: true, assets: null});

/**
 * The key is the name under which a package asks for the module, and also the one under which
 * `guardModule` finds its declaration.
 */
const members: Record<string, object> = {
  ExpoSQLite: sqlite,
  ExpoSecureStore: secureStore,
  ExpoCrypto: {
    getRandomValues: fill,
    randomUUID: () => '',
  },
  ExpoCryptoAES: {
    EncryptionKey,
    SealedData,
    encryptAsync: async (bytes: Uint8Array, key: EncryptionKey) => SealedData.fromCombined(sealed(bytes, key)),
    decryptAsync: async (data: SealedData, key: EncryptionKey) => opened(data, key),
  },
  FileSystem: fileSystem,
  ExpoApplication: {applicationId: 'net.example.vorenta', nativeApplicationVersion: '1.0.0', nativeBuildVersion: '1'},
  ExpoDevice: {
    deviceName: 'Phone',
    platformApiLevel: system.apiLevel,
    isDevice: true,
    osName: 'Android',
    osVersion: '14',
  },
  ExpoLocalization: {getLocales: () => [{languageTag: 'en-US', languageCode: 'en'}], getCalendars: () => []},
  ExpoNetwork: {
    getNetworkStateAsync: async () => ({type: 'WIFI', isConnected: true, isInternetReachable: true}),
    getIpAddressAsync: async () => '192.168.1.5',
  },
  ExpoNavigationBar: {
    async setStyle(shade: string) {
      appWindow.buttons = shade;
    },
    setHidden: nothing,
  },
  ExpoKeepAwake: {activate: async () => undefined, deactivate: async () => undefined},
  ExpoClipboard: {setStringAsync: async () => true},
  ExpoFetchModule: {NativeRequest, NativeResponse},
  ExpoAsset: {downloadAsync: async (url: string) => url},
  ExponentConstants: {
    manifest: '{"name":"Vorenta","slug":"vorenta","version":"1.0.0"}',
    executionEnvironment: 'bare',
    appOwnership: null,
    statusBarHeight: 24,
    systemFonts: [],
  },
  ExpoFontLoader: {getLoadedFonts: () => [], loadAsync: async () => undefined},
  ExpoAudio: {
    AudioStream,
    AudioPlayer: SharedObject,
    AudioRecorder: SharedObject,
    AudioPlaylist: SharedObject,
  },
  ExpoGL: {},
  ExpoCamera: {},
  ExponentImagePicker: {launchImageLibraryAsync: nobody},
  ExpoDocumentPicker: {getDocumentAsync: nobody},
  PhoneSystem: phoneSystem,
};
const modules = Object.fromEntries(Object.entries(members).map(([name, given]) => [name, guardModule(name, given)]));

Object.assign(globalThis, {
  expo: {
    EventEmitter,
    NativeModule,
    SharedObject,
    SharedRef,
    uuidv4: () => '',
    uuidv5: () => '',
    getViewConfig: () => ({validAttributes: {}, directEventTypes: {}}),
    reloadAppAsync: async () => undefined,
    cacheDir: fileSystem.cacheDirectory,
    documentsDir: fileSystem.documentDirectory,
    modules: new Proxy(modules, {
      get(all, name) {
        if (typeof name === 'string' && !(name in all)) missing.add(name);
        return Reflect.get(all, name);
      },
    }),
  },
});
