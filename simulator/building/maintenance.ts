import type {Building, Fault, LinkWork} from './building';
import {debugWork, endDebugOutput} from './debugOutput';
import {type Device, kindOf, leaveNetwork, restart} from './device';
import type {GattConnection, GattServer} from './doors/gatt';
import {firmwareWorks, install} from './firmware';
import {type UplinkWork, uplinkWorks} from './uplinks';

const SERVICE = '0000fff0-0000-1000-8000-00805f9b34fb';
const CHARACTERISTIC = '0000fff1-0000-1000-8000-00805f9b34fb';
const PACKET_SIZE = 500;
/** bytes of a notification beside what it carries */
const PACKET_HEAD = 3;

const ANSWER_MS = 150;
const QUICK_MS = 10;
const LATE_MS = 10_000;
/** between the answer and the restart */
const FAREWELL_MS = 100;
const PIECE_SIZE = 11;

export type Fields = Record<string, unknown>;

export interface Work {
  /** fields of the answer; absent for a message that gets none */
  answer?(device: Device, message: Fields): Fields | undefined;
  /** The answer comes at once. */
  isQuick?: boolean;
  /** done when the answer is out, or so many ms after it */
  actMs?: number;
  act?(device: Device, message: Fields, building: Building, connection: GattConnection): void;
}

const encode = (message: object) => new TextEncoder().encode(JSON.stringify(message));

/** By the type of the message that asks for it. */
const commonWorks: Record<Exclude<LinkWork, UplinkWork>, Work> = {
  FactoryReset: {
    answer: () => ({}),
    act: (device, _, building) => {
      leaveNetwork(device);
      restart(device);
      // It waits for its new owner before it goes to sleep.
      building.endBeacon(device.mac);
    },
  },
  SetServerDomain: {
    act: (device, {URL}, _, {drop}) => {
      const isFirst = !device.server;
      device.server = `https://${URL}`;
      // With its first server it begins its work anew.
      if (isFirst) drop();
    },
  },
  DebugSwitch: debugWork(({notify}, message) => notify(CHARACTERISTIC, encode(message))),
  ...firmwareWorks,
  MeshAddrGet: {
    answer: ({membership}) => ({
      UnicastAddress: membership?.address ?? 0,
      GroupAddress: Object.keys(membership?.groups ?? {}).map(Number),
    }),
  },
};

function parse(data: Uint8Array): Fields | undefined {
  try {
    return JSON.parse(new TextDecoder().decode(data)) ?? {};
  } catch {
    return undefined;
  }
}

/** A frame of firmware is a message with further bytes behind it. */
function read(data: Uint8Array): Fields {
  const end = data.indexOf('}'.charCodeAt(0)) + 1;
  return parse(data) ?? {...parse(data.slice(0, end)), payload: data.slice(end)};
}

/** What a woken device offers over a direct connection: JSON, one object a write. */
export function createMaintenance(building: Building, device: Device): GattServer {
  const works: Partial<Record<LinkWork, Work>> =
    kindOf(device) === 'gateway' ? {...commonWorks, ...uplinkWorks} : commonWorks;

  function answer({notify, drop}: GattConnection, type: LinkWork, fields: Fields) {
    const bytes = encode({UUID: '', MsgType: `${type}Ack`, ...fields});
    const split = building.strike('split', device, type);
    const size = split ? (split.bytes ?? PIECE_SIZE) : PACKET_SIZE - PACKET_HEAD;
    for (let at = 0; at < bytes.length; at += size) {
      notify(CHARACTERISTIC, bytes.slice(at, at + size));
      if (building.strike('dropped', device, type)) return drop();
    }
  }

  function take(type: LinkWork, message: Fields, connection: GattConnection) {
    const work = works[type] ?? {};
    const strike = (kind: Fault['kind']) => building.strike(kind, device, type);
    if (strike('lost')) return;
    const late = strike('late');
    const isRefused = !!strike('refused');
    const isSilent = !work.answer || !!strike('unanswered');
    const fields = isRefused ? {StatusCode: -1, StatusDesc: 'Failed'} : work.answer?.(device, message);
    const answerMs = (work.isQuick ? QUICK_MS : ANSWER_MS) + (late ? (late.ms ?? LATE_MS) : 0);
    if (!isSilent && fields) {
      setTimeout(() => answer(connection, type, fields), answerMs);
      if (strike('twice')) setTimeout(() => answer(connection, type, fields), answerMs);
    }
    if (isRefused || !work.act) return;
    setTimeout(
      () => {
        work.act?.(device, message, building, connection);
        building.touch();
      },
      answerMs + (work.actMs ?? FAREWELL_MS),
    );
  }

  return {
    services: [{service: SERVICE, characteristics: [CHARACTERISTIC]}],
    mtu: PACKET_SIZE,
    closed() {
      endDebugOutput(device);
      install(device, building);
    },
    write(_, data, connection) {
      const {MsgType, ...message} = read(data);
      const type = String(MsgType);
      if (Object.hasOwn(works, type)) take(type as LinkWork, message, connection);
    },
  };
}
