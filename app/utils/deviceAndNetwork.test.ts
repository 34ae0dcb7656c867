import {setMaxListeners} from 'node:events';
import {afterEach, describe, expect, it, vi} from 'vitest';
import {settings} from '../configs/settings';
import {provide, type StandIns} from '../platform/backing';
import type {Permission} from '../platform/permissions/types';
import {handleAndroidBtPermissions} from './bluetoothPermissions';
import {listFirmware} from './firmwareListing';
import {getLocalServerIp} from './localServer';
import {isNfcRwReadyForPhone} from './nfcReadiness';
import {quickCrypto, quickDerypto} from './quickCrypto';

let takeBack = () => {};
const standIns = (doors: StandIns) => {
  takeBack = provide({files: {append: async () => {}}, ...doors});
};
afterEach(() => {
  takeBack();
  vi.useRealTimers();
});

describe('ciphers', () => {
  const key = 'E0040150AABBCCDD';

  it.each([
    ['aes-128-gcm', undefined],
    ['aes-128-ccm', [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13]],
  ] as const)('%s opens what it sealed, and nothing else', async (algorithm, iv) => {
    const {ciphertext, authTag} = await quickCrypto({utf8text: 'sealed', algorithm, key, iv, aad: [7]});
    expect(authTag).toHaveLength(4);
    const open = (tag?: number[]) => quickDerypto({ciphertext, authTag: tag, algorithm, key, iv, aad: [7]});
    expect(String.fromCharCode(...(await open(authTag)))).toBe('sealed');
    await expect(open(authTag?.map((byte) => byte ^ 1))).rejects.toThrow();
    await expect(open()).rejects.toThrow();
  });

  it('keep the last block of a block cipher', async () => {
    const request = {algorithm: 'aes-128-cbc', key, iv: new Array(16).fill(5), options: {authTagLength: 0}} as const;
    const text = Array.from({length: 40}, (_, i) => i);
    const sealed = await quickCrypto({...request, utf8text: text});
    expect(Object.keys(sealed)).toEqual(['ciphertext']);
    expect(sealed.ciphertext).toHaveLength(48);
    expect(await quickDerypto({...request, ...sealed})).toEqual(text);
  });

  it('refuse to work without a key', async () => {
    await expect(quickCrypto({utf8text: 'text', key: ''})).rejects.toThrow();
  });
});

it.each([
  ['free at once', [[0]], true],
  ['free at the third read', [[1], [3], [2]], true],
  ['busy three times', [[1], [1], [1], [0]], false],
  ['lost', [], false],
])('the phone may write a tag that is %s', async (_, states, ready) => {
  vi.useFakeTimers();
  const reads = states.map((state) => Uint8Array.from(state));
  standIns({
    nfc: {
      readRegister: async () => reads.shift() ?? Promise.reject(new Error('lost')),
      select: async () => true,
    },
  });
  const answer = isNfcRwReadyForPhone({id: ''});
  await vi.runAllTimersAsync();
  expect(await answer).toBe(ready);
});

it.each<[string, Partial<Record<Permission, boolean | 'throws'>>, boolean]>([
  ['everything', {bluetoothScan: true, bluetoothConnect: true, bluetoothAdvertise: true}, true],
  ['all but advertising', {bluetoothScan: true, bluetoothConnect: true}, true],
  ['no connection', {bluetoothScan: true}, false],
  ['nothing', {}, false],
  ['scanning, then fails', {bluetoothScan: true, bluetoothConnect: 'throws'}, true],
  ['nothing and fails', {bluetoothScan: 'throws'}, false],
])('uses Bluetooth when the user grants %s: %o', async (_, granted, mayUse) => {
  standIns({
    permissions: {
      async request(permission) {
        if (granted[permission] === 'throws') throw new Error('no answer');
        return !!granted[permission];
      },
    },
  });
  const rejectTip = vi.fn();
  expect(await handleAndroidBtPermissions({rejectTip})).toBe(mayUse);
  expect(rejectTip).toHaveBeenCalledTimes(mayUse ? 0 : 1);
});

describe('the server in the own network', () => {
  const config = {locale: 'en-US', localeGet: (_: string, key: string) => key};
  const actions = {toast: vi.fn()};
  /** Servers by the last number of their address; every other address stays silent. */
  const search = (servers: Record<number, unknown>, serverAddress = settings.localServerAddress, connected = true) => {
    vi.useFakeTimers();
    actions.toast.mockClear();
    const signals: AbortSignal[] = [];
    standIns({
      network: {wifi: async () => ({connected, ipAddress: '192.168.7.20'})},
      http: (url, {signal} = {}) => {
        if (signal) signals.push(signal);
        if (signal) setMaxListeners(0, signal);
        const body = servers[Number(/^http:\/\/192\.168\.7\.(\d+)\/api\/v1\/sysCfg$/.exec(url)?.[1])];
        if (body) return Promise.resolve({status: 200, json: async () => body} as never);
        return new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new Error('aborted'))));
      },
    });
    const found = getLocalServerIp({serverAddress, actions, config});
    return {found, signals};
  };
  const server = {data: {sysName: 'panel'}};

  it('is the one that tells its name', async () => {
    const {found, signals} = search({3: {data: {}}, 4: null, 9: server});
    expect(await found).toBe('192.168.7.9');
    expect(signals).toHaveLength(255);
    // The login that follows would wait behind them.
    await vi.advanceTimersByTimeAsync(500);
    expect(signals[0].aborted).toBe(true);
    expect(actions.toast).not.toHaveBeenCalled();
  });

  it('is told of when it is not alone', async () => {
    const {found, signals} = search({9: server, 200: server, 201: server});
    expect(await found).toBe('192.168.7.9');
    await vi.advanceTimersByTimeAsync(0);
    expect(actions.toast.mock.calls).toEqual([['ThereAreMultipleIndustrialComputers', 7000]]);
    expect(signals[0].aborted).toBe(true);
  });

  it('is given up after 20 seconds', async () => {
    const {found, signals} = search({});
    const refused = expect(found).rejects.toThrow('getLocalServerIp timeout');
    await vi.advanceTimersByTimeAsync(19_999);
    expect(signals[0].aborted).toBe(false);
    await vi.advanceTimersByTimeAsync(1);
    await refused;
  });

  it('is not looked for without Wi-Fi or under another name', async () => {
    await expect(search({}, undefined, false).found).rejects.toThrow('WiFiIsNotConnectedYet');
    const other = search({}, 'https://a.example');
    await expect(other.found).rejects.toThrow('https://a.example is not a local Server, should be OK');
    expect(other.signals).toEqual([]);
  });
});

it('sorts firmware images by their names', () => {
  const plain = 'lamp/LAMP_V1.9.bin';
  const signed = 'lamp/sign/LAMP_V1.10_SIGN.bin';
  const diff = 'lamp/diff/1.9_1.10.bin';
  const odd = 'lamp/readme.bin';
  expect(listFirmware([plain, odd, signed, diff, 'lamp/notes.txt'])).toEqual({
    versions: [
      {version: 'readme', fullPath: odd},
      {version: '1.10', fullPath: signed},
      {version: '1.9', fullPath: plain},
    ],
    diff: [{diffVer: '1.9_1.10', fullPath: diff}],
    latestVersion: '1.10',
  });
});
