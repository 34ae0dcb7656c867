// In the browser most of a phone is missing. Whoever can stand in for it (the simulated building, a test) provides
// that here; the browser halves of the doors look it up at each use. Without one they use what the browser has, or
// answer that the facility is missing. The phone halves never ask.

import type {Advertiser} from './advertiser/types';
import type {Alerts} from './alerts/types';
import type {BleCentral} from './bleCentral/types';
import type {Ciphers} from './ciphers/types';
import type {Clipboard} from './clipboard/types';
import type {CodeCamera, CodeSource} from './codeCamera/types';
import type {DaliBus} from './daliBus/types';
import type {Device} from './device/types';
import type {Files} from './files/types';
import type {Http} from './http/types';
import type {KeepAwake} from './keepAwake/types';
import type {KeyStore} from './keyStore/types';
import type {KeyValueStore} from './keyValueStore/types';
import type {MeshStack} from './meshStack/types';
import type {Network} from './network/types';
import type {Nfc} from './nfc/types';
import type {PackageReader} from './packageReader/types';
import type {PeerNode} from './peerNode/types';
import type {Permissions} from './permissions/types';
import type {Pickers} from './pickers/types';
import type {Random} from './random/types';
import type {Recorder} from './recorder/types';
import type {Share} from './share/types';
import type {Shell} from './shell/types';
import type {SoftKeyboard} from './softKeyboard/types';
import type {TcpServer} from './tcpServer/types';

/** The doors that differ between phone and browser. */
export interface Doors {
  advertiser: Advertiser;
  alerts: Alerts;
  bleCentral: BleCentral;
  ciphers: Ciphers;
  clipboard: Clipboard;
  codeCamera: CodeCamera;
  daliBus: DaliBus;
  device: Device;
  files: Files;
  http: Http;
  keepAwake: KeepAwake;
  keyStore: KeyStore;
  keyValueStore: KeyValueStore;
  meshStack: MeshStack;
  network: Network;
  nfc: Nfc;
  packageReader: PackageReader;
  peerNode: PeerNode;
  permissions: Permissions;
  pickers: Pickers;
  random: Random;
  recorder: Recorder;
  share: Share;
  shell: Shell;
  softKeyboard: SoftKeyboard;
  tcpServer: TcpServer;
}

type AnyFunction = (...args: never[]) => unknown;

/** Members of a door that are not given stay what they were. */
export type StandIns = {[D in keyof Doors]?: Doors[D] extends AnyFunction ? Doors[D] : Partial<Doors[D]>} & {
  /** what the camera of `codeCamera` sees */
  codeSource?: CodeSource;
};

const provided: StandIns = {};

/** Puts stand-ins in the place of the browser's own. Returns how to take them back. */
export function provide(standIns: StandIns): () => void {
  const names = Object.keys(standIns) as (keyof StandIns)[];
  const before = Object.fromEntries(names.map((name) => [name, provided[name]]));
  Object.assign(provided, standIns);
  return () => Object.assign(provided, before);
}

export const standIn = <N extends keyof StandIns>(name: N): StandIns[N] => provided[name];

/**
 * The door as the app sees it: each member comes from the stand-in, else from `own`. Members run with the door as
 * `this`, so a stand-in may be any object without #private members.
 */
export function door<D extends keyof Doors>(name: D, own: Doors[D]): Doors[D] {
  const holder = (member: PropertyKey): object => {
    const other = provided[name] as object | undefined;
    return other && member in other ? other : own;
  };
  return new Proxy(own as object, {
    get: (_, member) => Reflect.get(holder(member), member),
    set: (_, member, value) => Reflect.set(holder(member), member, value),
    has: (_, member) => member in holder(member),
    getOwnPropertyDescriptor: (_, member) => Reflect.getOwnPropertyDescriptor(holder(member), member),
    defineProperty: (_, member, descriptor) => Reflect.defineProperty(holder(member), member, descriptor),
    apply: (_, self, args) => Reflect.apply((provided[name] ?? own) as () => unknown, self, args),
  }) as Doors[D];
}
