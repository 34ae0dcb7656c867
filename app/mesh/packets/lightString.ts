import {lightStringOpcodes as opcodes} from '../opcodes';
import {
  always,
  bytes,
  countedBytes,
  countedText,
  type Field,
  gap,
  type Layout,
  list,
  marked,
  record,
  u8,
  u16,
  u32,
  zeroText,
} from './fields';
import type {Packet} from './packet';

/** Scene id of the packets that carry files and speak of them. */
export const bigDataScene = 161;

/** Ends of a packet: the nodes that are meant (one byte each), or how long an effect plays, in ms. */
export const addressTail = {addresses: marked(2, countedBytes)};
export const durationTail = {ms: marked(3, u32)};

/** On and off say "everybody" with an empty list and 0xFF. */
const addressesOrAll: Field<number[]> = {
  read: countedBytes.read,
  write: (value, into) => {
    countedBytes.write(value, into);
    if (!value.length) into.push(0xff);
  },
};

const fileName = {version: u8, name: countedText};

/** What the scene packet says for scene 161, by its second byte. */
export const bigDataSteps = {
  transfer: {
    scene: u8,
    step: always(0),
    speed: u8,
    one: always(1),
    reserve: u8,
    r: u8,
    g: u8,
    b: u8,
    /** 0x80: sent once more */
    lostRetry: u8,
    datasIndex: u8,
    datasCount: u8,
    chunksIndex: u8,
    chunksCount: u8,
    sceneMode: u8,
    fileType: u8,
    length: u16,
    chunk: bytes(),
  },
  show: {
    scene: u8,
    step: always(2),
    speed: u8,
    zero: always(0),
    reserve: u8,
    r: u8,
    g: u8,
    b: u8,
    sceneMode: u8,
    sceneModeOpt: u8,
    sceneRotate: u8,
    sceneMirror: u8,
    sceneDisplayRange: u8,
    sceneImageResizeMode: u8,
    fileType: u8,
    one: always(1),
    name: zeroText,
    ...addressTail,
    ...durationTail,
  },
  remove: {scene: u8, step: always(4), zero: always(0), name: zeroText, ...addressTail},
  /** asks for the files of one type */
  list: {scene: u8, step: always(5), flag: u8, fileType: u8, ...addressTail},
} satisfies Record<string, Layout>;

/** What a string reports of its files, by the second byte of the data status. */
export const dataReports = {
  files: {
    scene: always(bigDataScene),
    kind: always(6),
    unused: gap(1),
    count: u8,
    fileType: u8,
    files: list(record(fileName), {count: 'count'}),
  },
  lostChunks: {
    scene: always(bigDataScene),
    kind: always(7),
    unused: gap(1),
    fileType: u8,
    fileVersion: u8,
    fileName: countedText,
    maxChunkLength: u16,
    lostChunks: countedBytes,
  },
} satisfies Record<string, Layout>;

/** What a string is told of its display, by the first byte. */
export const displaySettings = {
  /** effects made for a surface instead of a line */
  flat: {kind: always(2), scene: u8, isFlat: u8, ...addressTail},
  /** one frame of the sound; the loudness after the brightness curve */
  histogram: {kind: always(3), loudness: u8, heights: countedBytes},
  histogramMode: {kind: always(4), on: u8, zero: always(0)},
} satisfies Record<string, Layout>;

/** Messages of company 0x0211. */
export const lightStringPackets = {
  onOff: {
    opcode: opcodes.VD_LIGHT_ONOFF_SET,
    request: {onOff: u8, addresses: marked(2, addressesOrAll)},
    replyOpcode: opcodes.VD_LIGHT_ONOFF_STATUS,
    reply: {onOff: u8},
  },
  /** an 8-bit level, after the brightness curve */
  brightness: {opcode: opcodes.VD_LIGHT_BRIGHTNESS_SET, request: {level: u8}},
  /** Every effect packet begins so; the rest depends on the scene. */
  scene: {opcode: opcodes.VD_LIGHT_SCENE_SET, request: {scene: u8, speed: u8, rest: bytes()}},
  saveData: {
    opcode: opcodes.VD_LIGHT_DATA_SAVE,
    request: {
      scene: always(bigDataScene),
      step: always(1),
      lostRetry: u8,
      maxChunkLength: u16,
      fileType: u8,
      fileVersion: u8,
      name: zeroText,
      ...addressTail,
    },
    replyOpcode: opcodes.VD_LIGHT_DATA_STATUS,
  },
  /** Chooses the node that reports what is shown. */
  syncSelect: {
    opcode: opcodes.VD_LIGHT_SCENE_SYNC_SELECT,
    request: {address: u16},
    replyOpcode: opcodes.VD_LIGHT_SCENE_SYNC_STATUS,
    reply: {onOff: u8, scene: u8},
  },
  version: {
    opcode: opcodes.VD_LIGHT_VERSION_GET,
    isQuestion: true,
    request: {one: always(1)},
    replyOpcode: opcodes.VD_LIGHT_VERSION_STATUS,
    /** kind 1: `version` holds two character codes */
    reply: {kind: u8, version: bytes(2)},
  },
  cascade: {
    opcode: opcodes.VD_LIGHT_CASCADE_SET,
    request: {
      /** place from 1; 0 ends the cascade */
      cascadeSeq: u8,
      groupNodes: u8,
      groupBulbs: u16,
      bulbOffset: u16,
      largestBulbs: u16,
      groupWidth: u16,
      groupHeight: u16,
      nodeX: u16,
      nodeY: u16,
      nodeWidth: u8,
      nodeHeight: u8,
      largestWidth: u8,
      largestHeight: u8,
    },
  },
  attributes: {
    opcode: opcodes.VD_LIGHT_ATTR_WRITE,
    request: {
      /** low byte of the bulb count, or the width */
      bulbsLow: u8,
      timeSequence: u8,
      collideCenter: u8,
      flagPercent: u8,
      gamma: u8,
      /** high byte of the bulb count, or the height */
      bulbsHigh: u8,
      colorOrder: u8,
    },
  },
  bulbs: {opcode: opcodes.VD_LIGHT_BULBS_WRITE, request: {bulbs: u16}},
  customEdit: {
    opcode: opcodes.VD_LIGHT_CUSTOM_EDIT,
    request: {scene: u8, speed: u8, zero: always(0), length: u16, items: bytes()},
  },
  customSave: {opcode: opcodes.VD_LIGHT_CUSTOM_SAVE, request: {}},
  remind: {opcode: opcodes.VD_LIGHT_REMIND, request: {}},
  /** How are you? Every string answers as to a switch. */
  postConnect: {opcode: opcodes.VD_LIGHT_POST_CONNECT, isQuestion: true, request: {}},
} satisfies Record<string, Packet>;
