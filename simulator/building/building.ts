import {uptime} from '../../app/platform/uptime';
import {type Device, isNear, isThere, leaveNetwork, restart, setPower} from './device';
import type {firmwareWorks} from './firmware';
import {nextRandom} from './random';
import type {UplinkWork} from './uplinks';

/** messages over a direct connection */
export type LinkWork =
  'FactoryReset' | 'SetServerDomain' | 'MeshAddrGet' | 'DebugSwitch' | keyof typeof firmwareWorks | UplinkWork;
/** what the phone does with the tag of a device; refused when asked, the tag is busy */
export type TagWork = 'tagAsk' | 'tagSelect' | 'tagRead' | 'tagWrite' | 'tagSignal';

type RadioWork =
  | 'air'
  | 'scanning'
  | 'pdu'
  | 'mtu'
  | 'discover'
  | 'filter'
  | 'beacon'
  | 'sender'
  | 'elements'
  | 'leaving'
  | 'secondClaim';

/** What a test or a journey can order to go wrong. */
export interface Fault {
  /**
   * lost: the message never arrives. delayed: it arrives after `ms`. unanswered: the device acts, its answer is lost. late: the answer comes after
   * `ms`. twice: it comes twice. wrongSender: it names another device. refused: the device declines. split: the answer
   * comes in pieces of so many `bytes`. dropped: the link breaks after the first piece.
   *
   * On the radio of the mesh: what goes through the `air` can be lost, late or there twice for a device, and so can a
   * `pdu` between phone and proxy, which can also be the last one before the link is dropped, and one of a `claim`;
   * whoever refuses what comes through the `air` has no room for a long message; a refused `mtu` stays at 23, a
   * refused `filter` holds one address; the first of two `beacon`s tells an old IV index when the right one is late, and
   * a delayed one is the first; a connection that is refused while the phone is `scanning` fails then alone;
   * a lost `discover` never ends, and a dropped one ends with the link; a refused `sender` finds no room in the list of those whose numbers the device
   * remembers; of lost `elements` it announces the first alone; who refuses `leaving` answers a reset that comes over
   * its own link, and stays a member; who refuses a `secondClaim` says nothing on any link to join but the first since
   * it has power.
   */
  kind: 'lost' | 'delayed' | 'unanswered' | 'late' | 'twice' | 'wrongSender' | 'refused' | 'split' | 'dropped';
  /** every device where absent */
  mac?: string;
  /** opcode of the message, or the work; everything where absent */
  of?: number | 'claim' | 'connect' | 'firmware' | RadioWork | LinkWork | TagWork;
  /** 0..1, always where absent */
  chance?: number;
  /** how often it strikes before it is over */
  times?: number;
  /** how often it could strike before it does */
  skip?: number;
  ms?: number;
  bytes?: number;
}

export interface Phone {
  bluetooth: boolean;
  location: boolean;
  /** to use Bluetooth and location */
  permission: boolean;
  /** The user agrees when the system asks for something. */
  consents: boolean;
  /** on where absent */
  nfc?: 'off' | 'missing';
  /** where it is, as for devices; absent: near to all of them */
  place?: number;
  /** ms that a connection takes, at least and at most; absent: as no real phone can */
  connectMs?: [number, number];
  /** ms that each packet to a device takes, which is long at the edge of reach */
  writeMs?: number;
}

export interface BuildingState {
  seed: number;
  phone: Phone;
  devices: Device[];
  faults: Fault[];
  /** ms for which a node is busy when it passes a message on; about 100 where absent, and more with old radios */
  relayMs?: number;
  /** what somebody in the street advertises, of any shape */
  strangers?: unknown[];
  /** AES-128 key of the laser lights, as the app's settings hold it */
  laserKey?: number[];
}

/** Name of the beacon that wakes every device; one that names a MAC wakes that device alone. */
const EVERYBODY = 'BLE_DEVICE_ADV_ALL';
/** how long a woken device stays ready to be connected after the beacon has ended */
const AWAKE_MS = 30_000;

export type Building = ReturnType<typeof createBuilding>;

export function createBuilding(state: BuildingState) {
  const listeners = new Set<() => void>();
  const wokenUntil = new Map<string, number>();

  /** To be called after every change of the state. */
  const touch = () => {
    for (const listener of listeners) listener();
  };

  /** By MAC, or by an address in the network of the first device that has it. */
  function find(key: string | number): Device | undefined {
    return state.devices.find(({mac, membership}) =>
      typeof key === 'string'
        ? mac === key.toUpperCase()
        : membership && key >= membership.address && key < membership.address + membership.elementCnt,
    );
  }
  function device(key: string | number): Device {
    const found = find(key);
    if (!found) throw new Error(`The building has no device ${key}.`);
    return found;
  }

  const isPhoneNear = (target: Device) => state.phone.place === undefined || isNear(state.phone, target);

  return {
    state,
    /** of all phones, by MAC: a device takes one */
    connections: new Map<string, object>(),
    touch,
    find,
    device,
    random: () => nextRandom(state),

    /** Reports every change. Returns how to end it. */
    listen(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },

    /** Changes a device from outside, as its surroundings would. */
    change(key: string | number, {isPowered, ...rest}: Partial<Device>) {
      const changed = device(key);
      Object.assign(changed, rest);
      if (isPowered !== undefined) setPower(changed, isPowered);
      touch();
    },
    setPhone(phone: Partial<Phone>) {
      Object.assign(state.phone, phone);
      touch();
    },
    /** The button on the device: it forgets its network. */
    factoryReset(key: string | number) {
      leaveNetwork(device(key));
      restart(device(key));
      touch();
    },

    order(fault: Fault) {
      state.faults.push({...fault});
      touch();
    },
    endFaults() {
      state.faults.length = 0;
      touch();
    },
    /** The fault that strikes now, if one does. */
    strike(kind: Fault['kind'], {mac}: Device, of: Fault['of']): Fault | undefined {
      const fault = state.faults.find(
        (each) => each.kind === kind && (each.mac ?? mac) === mac && (each.of ?? of) === of && each.times !== 0,
      );
      if (!fault || (fault.chance !== undefined && nextRandom(state) >= fault.chance)) return undefined;
      if (fault.skip) {
        fault.skip--;
        return undefined;
      }
      if (fault.times) fault.times--;
      return fault;
    },

    startBeacon(name: string) {
      wokenUntil.set(name, Number.POSITIVE_INFINITY);
      touch();
    },
    endBeacon(name: string) {
      wokenUntil.set(name, uptime() + AWAKE_MS);
    },
    /** Asleep, a device takes no connection. */
    isAwake: ({mac}: Device) => [EVERYBODY, mac].some((name) => (wokenUntil.get(name) ?? 0) > uptime()),

    isReachable: (target: Device) =>
      state.phone.bluetooth && state.phone.permission && isThere(target) && isPhoneNear(target),
    isPhoneNear,
    snapshot: (): BuildingState => structuredClone(state),
  };
}
