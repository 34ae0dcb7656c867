// The device catalogue: which driver runs a product, and what its node types are called and can do.

import * as commands from './lightCommands';
import {defaultParticular} from './lightStringCategories';
import {parseParticularBtsigChipLightString} from './lightStrings';
import type {MeshModule} from './meshModule';
import type {NodeParticular} from './records';
import {type NameOfType, type NodeType, type TypeNames, type2DcByAgentMask, type2NameByObj} from './typeNames';

/** The driver takes these over: node types by what they can do, and the numbers and bytes of simple commands. */
type DriverFields = Pick<
  MeshModule,
  'passthroughMode' | 'color' | 'colorTemp' | 'scene' | 'remote' | 'opcode' | 'opdata'
>;

/**
 * The driver fields may be missing from an entry, and a missing list is not the same as an empty
 * one: kq4m0009 has no `color` at all, while kq4m0000 has an empty one. Keep that difference when
 * you edit an entry.
 */
interface ProductEntry extends DriverFields {
  /** key of the driver; only "btsigChip", "lora" and "dali" have one */
  meshModule: string;
  /** assumed while no node is known */
  defaultType: NodeType;
  /**
   * In the units of `NodeParticular`: {o: 1, f: 450, p: 80, l: 200} stands for 200 bulbs of 24
   * colour bits, each taking 450 µs, at 80 percent.
   */
  defaultParticular?: NodeParticular;
  /** reads the attributes that a device advertises */
  parseParticular?: (scanned: {rsvUser?: ArrayLike<number> | null}) => NodeParticular | undefined;
  /** text key of a type's name */
  type: NameOfType;
  /**
   * Second argument for `type`, so the two change together: `type2NameByObj` goes with an object
   * from type to name, `type2DcByAgentMask` with a list of numbers.
   */
  type2NameByParam: TypeNames;
  /** built-in composition data that a claim of many nodes may use */
  privateDeviceKeys?: readonly string[];
}

/**
 * Both ends are included, hence the + 1: 0xfa00 to 0xfaff gives 256 numbers. A last number below
 * the first gives an empty list.
 */
const range = (first: number, last: number) => Array.from({length: last - first + 1}, (_, i) => first + i);
/**
 * The four blocks of 256 types adjoin without overlapping, so entries can spread several into one
 * list and no type appears twice.
 */
const agentA = range(0xfa00, 0xfaff);
const agentB = range(0xfb00, 0xfbff);
const agentC = range(0xfc00, 0xfcff);
const agentD = range(0xfd00, 0xfdff);

/**
 * Brightness and colour share opcode 3, and 5 for groups, so the opcode alone does not tell which
 * of them is meant. Spreading copies only the references: the entries built from this share one
 * `opcode` and one `opdata` object, and a change to either at run time would reach them all.
 */
const standardCommands = {
  opcode: {
    changePower: 2,
    changePowerGroup: 4,
    changeBrightness: 3,
    changeBrightnessGroup: 5,
    changeColor: 3,
    changeColorGroup: 5,
    changeScene: 165,
    changeSceneGroup: 90,
  },
  opdata: {
    changePower: commands.opdataChangePower,
    changeBrightness: commands.opdataChangeBrightness,
    changeColor: commands.opdataChangeColor,
    changeScene: commands.opdataChangeScene,
  },
} satisfies Partial<ProductEntry>;

/**
 * Entries spread this first and put their own fields after it, because the later key wins:
 * kq4m0003 thus gets 0xfbc8 in place of 0xfcc8. `type2NameByParam` is left out on purpose of the
 * type check, which accepts an entry only once it adds its own.
 */
const sigMesh = {
  meshModule: 'btsigChip',
  defaultType: 0xfcc8,
  defaultParticular,
  type: type2DcByAgentMask,
  color: [],
  colorTemp: [1],
  scene: [],
  remote: [],
  ...standardCommands,
} satisfies Partial<ProductEntry>;

/**
 * Kept apart from `sigMesh` because kq4m0070 spreads the plain one and so has no parser for
 * advertised attributes.
 */
const sigLightString = {...sigMesh, parseParticular: parseParticularBtsigChipLightString};

/**
 * The names do more than label: `csrRemotes` is picked by the words in them, so renaming a type
 * can move it into or out of that list. Several types may share one name.
 */
const csrNames: TypeNames = {
  10240: 'LightRGBCW',
  10241: 'LightRGBC',
  10242: 'LightRGB',
  10243: 'LightCW',
  10244: 'LightC',
  10248: 'HandyRemote',
  10249: 'HandyRemote',
  10250: 'HandyRemote',
  10251: 'HandyRemote',
  10252: 'HandyRemote',
  10253: 'HandyRemote',
  10254: 'HandyRemote',
  10255: 'HandyRemote',
  10256: 'PlugOne',
  10257: 'PlugTwo',
  10258: 'PlugThree',
  10259: 'PlugFour',
  10264: 'DoorSensor',
  10280: 'Curtain',
  10336: 'PanelRemote',
  10337: 'PanelRemote',
  10338: 'PanelRemote',
  10339: 'PanelRemote',
  10340: 'PanelRemote',
  10341: 'PanelRemote',
  10342: 'PanelRemote',
  10343: 'PanelRemote',
  30848: 'LightDLT',
};
/**
 * Object keys are texts even when written as numbers; without the conversion, comparing them with
 * the number `DLT_LIGHT` would never match.
 */
const csrTypes = Object.keys(csrNames).map(Number);
/**
 * Sensors are listed with the remotes, so DoorSensor, 10264, joins types such as 10248 and 10336.
 * A type without a name counts as an empty text, which matches neither word.
 */
const csrRemotes = csrTypes.filter((type) => /Remote|Sensor/.test(type2NameByObj(type, csrNames) ?? ''));
/**
 * Must equal its key in `csrNames`. In kq4m0007 it is taken out of the `oe` list and put under
 * `drusk`, so each CSR type there has just one passthrough mode.
 */
const DLT_LIGHT = 30848;

/**
 * An id that is not listed gives undefined, which the type makes callers handle. Where an entry
 * has `rendal` types, its `defaultType` is among them: 0xfdc8 of kq4m0032 lies in `agentD`. The
 * `privateDeviceKeys` come in pairs such as FB00 and 7B00, and an entry with one of a pair has the
 * other too.
 */
const qrCodes: Readonly<Record<string, ProductEntry | undefined>> = {
  // LoRa
  kq4m0000: {
    meshModule: 'lora',
    defaultType: 212,
    type: type2NameByObj,
    type2NameByParam: {212: 'SingleBulb', 213: 'DoubleBulb'},
    color: [],
    colorTemp: [],
    scene: [],
    remote: [],
    ...standardCommands,
  },
  // the chip maker's older mesh
  kq4m0001: {
    meshModule: 'bluetoothChip',
    defaultType: 0xfbc8,
    defaultParticular: {o: 1, f: 450, p: 80, l: 200},
    type: type2DcByAgentMask,
    type2NameByParam: [27],
    passthroughMode: {rendal: agentB},
    color: [4, ...agentB],
    colorTemp: [],
    scene: [4, ...agentB],
    remote: [],
  },
  // wired DALI lights
  kq4m0002: {
    meshModule: 'dali',
    defaultType: 0,
    type: type2NameByObj,
    type2NameByParam: {
      0: 'LightFluorescent',
      1: 'LightEmergency',
      3: 'LightHalogen',
      4: 'LightIncandescent',
      6: 'LightCW',
      8: 'LightRGBCW',
    },
    color: [8],
    colorTemp: [],
    scene: [0, 1, 3, 4, 6, 8],
    remote: [],
    opdata: {
      changePower: commands.opdataChangePowerDali,
      changeBrightness: commands.opdataChangeBrightnessDali,
      changeScene: commands.opdataChangeSceneDali,
    },
  },
  // SIG mesh
  kq4m0003: {
    ...sigLightString,
    defaultType: 0xfbc8,
    type2NameByParam: [27],
    privateDeviceKeys: ['FB00', '7B00'],
    passthroughMode: {rendal: agentB},
  },
  // CSR mesh
  kq4m0007: {
    meshModule: 'bluetoothCsr',
    defaultType: 10240,
    type: type2NameByObj,
    type2NameByParam: csrNames,
    passthroughMode: {oe: csrTypes.filter((type) => type !== DLT_LIGHT), drusk: [DLT_LIGHT]},
    color: [10240, 10241, 10242],
    colorTemp: [10241, 10243, 10244],
    scene: [],
    remote: csrRemotes,
  },
  // lights of a smart-living cloud
  kq4m0008: {
    meshModule: 'aliSmartliving',
    defaultType: 'directWifi',
    defaultParticular: {o: 1, f: 360, p: 80, l: 200},
    type: type2NameByObj,
    type2NameByParam: {directWifi: 'DC'},
    color: [],
    colorTemp: [1],
    scene: [],
    remote: [],
    ...standardCommands,
  },
  // CSR mesh, altered
  kq4m0009: {
    meshModule: 'bluetoothOe',
    defaultType: 10240,
    type: type2NameByObj,
    type2NameByParam: csrNames,
    passthroughMode: {drusk: [DLT_LIGHT]},
    scene: [],
    remote: csrRemotes,
  },
  // SIG mesh from here on
  kq4m0030: {
    ...sigLightString,
    type2NameByParam: [26, 28],
    privateDeviceKeys: ['FA00', 'FC00', '7A00', '7C00'],
    passthroughMode: {rendal: [...agentA, ...agentB, ...agentC, ...agentD]},
  },
  kq4m0031: {
    ...sigLightString,
    type2NameByParam: [28],
    privateDeviceKeys: ['FC00', '7C00'],
    passthroughMode: {rendal: agentC},
  },
  kq4m0032: {
    ...sigLightString,
    defaultType: 0xfdc8,
    type2NameByParam: [28, 29],
    privateDeviceKeys: ['FC00', 'FD00', '7C00', '7D00'],
    passthroughMode: {rendal: [...agentC, ...agentD]},
  },
  kq4m0033: {
    ...sigLightString,
    type2NameByParam: [28],
    privateDeviceKeys: ['FC00', '7C00'],
    passthroughMode: {rendal: agentC},
  },
  kq4m0034: {
    ...sigLightString,
    type2NameByParam: [26, 27, 28, 29],
    privateDeviceKeys: ['FA00', 'FB00', 'FC00', 'FD00', '7A00', '7B00', '7C00', '7D00'],
    passthroughMode: {rendal: [...agentA, ...agentB, ...agentC, ...agentD]},
  },
  kq4m0070: {
    ...sigMesh,
    type2NameByParam: [0],
    privateDeviceKeys: ['FA00', 'FB00', 'FC00', 'FD00', '7A00', '7B00', '7C00', '7D00'],
  },
};

/** Products by the id that every mesh carries. */
export const devAttrParams = {qrCodes};
