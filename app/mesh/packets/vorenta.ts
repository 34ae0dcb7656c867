import {
  always,
  bytes,
  bytesUntil,
  gap,
  ifLeft,
  type Layout,
  list,
  marked,
  record,
  u8,
  u16,
  u16be,
  u24be,
  u32,
  u32be,
  u32halves,
  u40halves,
} from './fields';
import type {Packet} from './packet';

const query = {question: always(0x7b)};

export const staticInfoLayout = {
  baseFamily: u8,
  /** value of the device model */
  baseModel: u8,
  baseSoftware: bytes(4),
  baseHardware: bytes(2),
  /** bit 0 delta firmware updates, 1 secure boot, 2 flash encryption */
  baseFlags: u8,
  series: u8,
  model: u8,
  maxPower: u16be,
  maxVoltage: u16be,
  channel: u8,
  commType: u8,
  proxySoftware: bytes(4),
  proxyHardware: bytes(4),
  /** 1: delta firmware updates */
  proxyDelta: u8,
  serial: bytes(12),
  /** seconds since 1970 */
  manuDate: u32be,
} satisfies Layout;

/** Telemetry by the name of the firmware's layout. */
export const telemetryLayouts = {
  light1: {
    uptimeMin: u32halves,
    /** V */
    inputVoltage: u16,
    /** mA */
    inputCurrent: u16,
    /** W */
    inputPower: u16,
    /** Hz */
    inputFrequency: u16,
    /** thousandths */
    powerFactor: u16,
    /** °C */
    temperature: u16,
    /** Wh */
    activeEnergy: u32halves,
    failure1: u16,
    failure2: u16,
    operativeMode: u16,
    unused: gap(4),
    /** tenths of a volt, hundredths of an ampere */
    channels: list(record({voltage: u16, current: u16})),
  },
  light3: {
    inputFrequency: u8,
    /** hundredths */
    powerFactor: u8,
    inputCurrent: u16be,
    inputVoltage: u16be,
    inputPower: u16be,
    /** hours */
    lampOnTime: u24be,
    activeEnergy: u40halves,
    internalTemperature: u8,
    externalTemperature: u8,
    /** hours */
    driverOpTime: u24be,
    /** V, mA, W */
    channels: list(record({voltage: u16be, current: u16be, power: u16be, failure: u8})),
  },
  sensor2: {
    /** tenths */
    humidity: u8,
    temperature: u8,
    unused1: gap(2),
    /** ppm */
    CO2: u16,
    unused2: gap(4),
    /** lx */
    illuminance: u32halves,
  },
} satisfies Record<string, Layout>;

/** Profiles of a driver. Those of older devices are told apart by their length alone. */
export const profileLayouts = {
  current: {
    driverType: u8,
    channel: u8,
    powerUpLevel: u8,
    autoDetect: u8,
    /** indexes: bits 0-3 baud rate, 4 data bits, 5-6 parity, 7 stop bits */
    rs485: ifLeft(u8),
    modbusAddress: ifLeft(u8),
  },
  oldRs485: {channel: u8, rs485: u8, modbusAddress: u8},
  old: {channel: u8, driverType: ifLeft(u8)},
} satisfies Record<string, Layout>;

export const profileForm = (length: number): keyof typeof profileLayouts =>
  length > 3 ? 'current' : length === 3 ? 'oldRs485' : 'old';

/** Messages of company 0x02E5. A device answers with the opcode of the request. */
export const vorentaPackets = {
  VD_NODE_STATIC_INFO_GET: {opcode: 0x02e5d2, isQuestion: true, request: query, reply: staticInfoLayout},
  /** answered in one of the telemetry layouts */
  VD_NODE_DYNAMIC_INFO_GET: {opcode: 0x02e5d3, isQuestion: true, request: query},
  VD_NODE_GEN_CFG_GET: {opcode: 0x02e5d4, isQuestion: true, request: query, reply: {genCfg: bytes()}},
  /** One level, 0..100, for each channel; only devices with as many channels obey. */
  VD_NODE_LEVELS_SET: {
    opcode: 0x02e5d5,
    isCommand: true,
    request: {levels: bytesUntil(0xff), transitionMs: marked(0xff, u32)},
  },
  VD_NODE_CHANNELS_SET: {opcode: 0x02e5d8, request: {channels: bytes(5), unused: gap(3)}},
  VD_NODE_BLINK: {
    opcode: 0x02e5db,
    /** ms, percent, number of blinks */
    request: {period: u16, dutyCycle: u8, count: u16},
    reply: {status: u8},
  },
  /** answered in one of the profile layouts */
  VD_NODE_PROFILE_CFG_GET: {opcode: 0x02e5dd, isQuestion: true, request: query},
  /** sent in one of the profile layouts */
  VD_NODE_PROFILE_CFG_SET: {opcode: 0x02e5de, request: {}, reply: {status: bytes(4)}},
  VD_NODE_LASER_LEVELS_SET: {opcode: 0x02e5e0, isCommand: true, request: {ciphertext: bytes(16), iv: bytes(16)}},
  VD_NODE_REBOOT: {opcode: 0x02e5e4, request: {}},
  VD_NODE_RPL_GET: {
    opcode: 0x02e5f1,
    isQuestion: true,
    request: {src: u16},
    /** `flag` 0: the entry stands */
    reply: {src: u16, flag: u8, sno: u32, unused: gap(4)},
  },
  VD_NODE_RPL_SET: {opcode: 0x02e5f2, request: {src: u16, oldIv: u8, sno: u32, ivIndex: u32}},
} satisfies Record<string, Packet>;
