import {normalize} from '../../app/utils/numbers';
import {answers} from '../building/answers';
import type {Circumstances} from '../building/answers/reply';
import type {Device} from '../building/device';
import {join, little, readLittle} from './bytes';
import {readEntry, writeEntry} from './schedulerEntry';

type Octets = Uint8Array;
export interface Answer {
  opcode: string;
  params: Octets;
}
interface Work {
  model: number;
  /** place of the transaction number, which tells a repetition from a new command */
  transactionAt?: number;
  /** Nobody waits for its answer. */
  isSilent?: boolean;
  act(device: Device, params: Octets, circumstances: Circumstances): Answer | undefined;
}

/** The building keeps opcodes as numbers whose lowest octet is sent first. */
export const numberOf = (opcode: string) => readLittle(octetsOf(opcode), 0, opcode.length / 2);
export const octetsOf = (opcode: string) =>
  Uint8Array.from(opcode.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
const textOf = (opcode: number) => {
  let text = '';
  for (let rest = opcode; text === '' || rest; rest = Math.floor(rest / 256)) {
    text += (rest % 256).toString(16).padStart(2, '0');
  }
  return text;
};

/** Changes the word at this place. */
const mapWord = (params: Octets, at: number, change: (word: number) => number) =>
  join(params.subarray(0, at), little(change(readLittle(params, at, 2)), 2), params.subarray(at + 2));

/** Levels are signed on the air: the lowest is −32768. */
export const shiftLevel = (word: number) => (word + 0x8000) & 0xffff;

const WARMEST_K = 2700;
const COLDEST_K = 6500;
const ofKelvin = (kelvin: number) => Math.round(normalize((kelvin - WARMEST_K) / (COLDEST_K - WARMEST_K)) * 0xffff);
const toKelvin = (word: number) => Math.round(WARMEST_K + (word / 0xffff) * (COLDEST_K - WARMEST_K));

/** The devices of the building answer in parameters of their own; here they become those of the standard. */
const toAir: Record<string, ((params: Octets) => Octets) | undefined> = {
  '8208': (params) => mapWord(params, 0, shiftLevel),
  '8260': (params) => mapWord(params, 2, toKelvin),
  // Nothing is said of the shade beside the temperature, which is 0.
  '8266': (params) => join(mapWord(params, 0, toKelvin), [0, 0]),
};

const asBuilding =
  (opcode: string, ofAir = (params: Octets) => params): Work['act'] =>
  (device, params, circumstances) => {
    const reply = answers[numberOf(opcode)]?.(device, [...ofAir(params)], circumstances);
    if (!reply) return undefined;
    const answered = textOf(reply.opcode);
    const told = Uint8Array.from(reply.params);
    return {opcode: answered, params: toAir[answered]?.(told) ?? told};
  };

// Models by their ids.
const ON_OFF = 0x1000;
const LEVEL = 0x1002;
const LIGHTNESS = 0x1300;
const TEMPERATURE_AND_LIGHTNESS = 0x1303;
const TEMPERATURE = 0x1306;
const COLOR = 0x1307;
const TIME = 0x1200;
const TIME_SETUP = 0x1201;
const SCHEDULER = 0x1206;
const SCHEDULER_SETUP = 0x1207;

const SILENT = {isSilent: true};
const levelWork = {model: LEVEL, transactionAt: 2, act: asBuilding('8206', (params) => mapWord(params, 0, shiftLevel))};
const lightnessWork = {model: LIGHTNESS, transactionAt: 2, act: asBuilding('824c')};
const temperatureWork = {
  model: TEMPERATURE,
  transactionAt: 4,
  act: asBuilding('8264', (params) => mapWord(params, 0, ofKelvin)),
};
const colorWork = {model: COLOR, transactionAt: 6, act: asBuilding('8276')};

/** s from 1970 in universal time to 2000 in atomic time */
const EPOCH_S = 946_684_800;
const LEAP_S = 37;
const ZONE_QUARTER_MIN = 15;

function timeStatus({clockAhead}: Device): Answer {
  // A clock that nobody has set tells no more than that.
  if (clockAhead === undefined) return {opcode: '5d', params: new Uint8Array(5)};
  const now = Date.now() + clockAhead;
  const seconds = Math.floor(now / 1000) - EPOCH_S + LEAP_S;
  const zone = -new Date(now).getTimezoneOffset() / ZONE_QUARTER_MIN;
  const subsecond = Math.floor(((now % 1000) * 256) / 1000);
  return {opcode: '5d', params: join(little(seconds, 5), [subsecond, 0], little((LEAP_S + 255) * 2, 2), [zone + 64])};
}

function setTime(device: Device, params: Octets, {isRefused}: Circumstances): Answer {
  const seconds = readLittle(params, 0, 5);
  const leap = (readLittle(params, 7, 2) >> 1) - 255;
  const time = (seconds + EPOCH_S - leap) * 1000 + (params[5] * 1000) / 256;
  if (!isRefused) device.clockAhead = Math.round(time - Date.now());
  return timeStatus(device);
}

const entryStatus = ({alarms}: Device, index: number): Answer => ({
  opcode: '5f',
  params: writeEntry(alarms.find(({alarmId}) => alarmId === index) ?? {alarmId: index}),
});

function setEntry(device: Device, params: Octets, {isRefused}: Circumstances): Answer {
  const entry = readEntry(params);
  if (!isRefused) device.alarms = [...device.alarms.filter(({alarmId}) => alarmId !== entry.alarmId), entry];
  return entryStatus(device, entry.alarmId);
}

/** What the models do with messages, by opcode as sent. */
const works: Record<string, Work | undefined> = {
  '8201': {model: ON_OFF, act: asBuilding('8201')},
  '8202': {model: ON_OFF, transactionAt: 1, act: asBuilding('8202')},
  '8203': {model: ON_OFF, transactionAt: 1, act: asBuilding('8202'), ...SILENT},
  '8205': {model: LEVEL, act: asBuilding('8205')},
  '8206': levelWork,
  '8207': {...levelWork, ...SILENT},
  '824b': {model: LIGHTNESS, act: asBuilding('824b')},
  '824c': lightnessWork,
  '824d': {...lightnessWork, ...SILENT},
  '825d': {model: TEMPERATURE_AND_LIGHTNESS, act: asBuilding('825d')},
  '8261': {model: TEMPERATURE, act: asBuilding('8261')},
  '8262': {
    model: TEMPERATURE_AND_LIGHTNESS,
    act: () => ({opcode: '8263', params: join([0], little(WARMEST_K, 2), little(COLDEST_K, 2))}),
  },
  '8264': temperatureWork,
  '8265': {...temperatureWork, ...SILENT},
  '826d': {model: COLOR, act: asBuilding('826d')},
  '8276': colorWork,
  '8277': {...colorWork, ...SILENT},

  '8237': {model: TIME, act: timeStatus},
  '5c': {model: TIME_SETUP, act: setTime},
  '8248': {model: SCHEDULER, act: (device, [index]) => entryStatus(device, index)},
  '8249': {
    model: SCHEDULER,
    act: ({alarms}) => ({
      opcode: '824a',
      params: little(
        alarms.reduce((set, {alarmId}) => set | (1 << alarmId), 0),
        2,
      ),
    }),
  },
  '60': {model: SCHEDULER_SETUP, act: setEntry},
  '61': {model: SCHEDULER_SETUP, act: setEntry, ...SILENT},
};

const isOfVendor = (opcode: string) => opcode.length === 6;

/** What a node with these models does with a message: nothing where no model takes it. */
export function workFor(opcode: string, models: readonly number[]): Work | undefined {
  if (!isOfVendor(opcode)) {
    const work = works[opcode];
    return work && models.includes(work.model) ? work : undefined;
  }
  // The id of a vendor's model has the company in its low half, as the opcode has it behind its first octet.
  const company = readLittle(octetsOf(opcode), 1, 2);
  const model = models.find((id) => (id & 0xffff) === company);
  return model === undefined ? undefined : {model, act: asBuilding(opcode)};
}

/** The opcode that a message begins with: one octet, two or, with the company, three. */
export function readOpcode(message: Octets): string {
  const size = [1, 1, 2, 3][message[0] >> 6];
  return Array.from(message.subarray(0, size), (octet) => octet.toString(16).padStart(2, '0')).join('');
}
