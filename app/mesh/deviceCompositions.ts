// Composition data of the devices whose kind tells what they are, so that they can be claimed without being asked.

import {CompositionData} from './compositionData';
import {MeshSigModel} from './models';
import {readFields, u16} from './packets/fields';

interface DeviceComposition {
  /** company id */
  vid: number;
  /** product id */
  pid: number;
  name: string;
  cpsData: number[];
}

type WithoutPrefix<Key> = Key extends `SIG_MD_${infer Rest}` ? Rest : never;
type ModelKey = WithoutPrefix<keyof typeof MeshSigModel.allList>;
/** SIG models by key, vendor models by value */
type ElementModels = (ModelKey | number)[];

interface Kind {
  cid: number;
  pid: number;
  /** two characters */
  version: string;
  features?: number;
  elements: ElementModels[];
}

const COMPANY = 0x0211;
const {FEATURE_RELAY, FEATURE_PROXY, FEATURE_FRIEND, FEATURE_LOW_POWER} = CompositionData;

export function buildComposition({cid, pid, version, features, elements}: Kind): number[] {
  const cps = Object.assign(new CompositionData(), {
    cid,
    pid,
    vid: version.charCodeAt(0) | (version.charCodeAt(1) << 8),
    crpl: 105,
    features: features ?? FEATURE_RELAY | FEATURE_PROXY | FEATURE_FRIEND,
    elements: elements.map((models) => {
      const vendorModels = models.filter((model) => typeof model === 'number');
      const sigModels = models
        .filter((model) => typeof model === 'string')
        .map((key) => MeshSigModel.allList[`SIG_MD_${key}`].modelId);
      return {location: 0, sigNum: sigModels.length, vendorNum: vendorModels.length, sigModels, vendorModels};
    }),
  });
  return CompositionData.toBytes(cps);
}

function device(pid: number, name: string, version: string, elements: ElementModels[], features?: number) {
  return {vid: COMPANY, pid, name, cpsData: buildComposition({cid: COMPANY, pid, version, features, elements})};
}

const scenes: ModelKey[] = ['SCENE_S', 'SCENE_SETUP_S', 'SCHED_S', 'SCHED_SETUP_S'];
const panelButton: ElementModels = ['G_ONOFF_S', ...scenes, COMPANY];
const clock: ModelKey[] = ['TIME_S', 'TIME_SETUP_S'];
const base: ModelKey[] = ['CFG_SERVER', 'HEALTH_SERVER', 'HEALTH_CLIENT', 'REMOTE_PROV_SERVER'];
const files: ModelKey[] = ['FW_UPDATE_S', 'FW_UPDATE_C', 'OBJ_TRANSFER_S', 'OBJ_TRANSFER_C'];
/** of a device that hands firmware on */
const distributor: ModelKey[] = [
  ...base,
  'REMOTE_PROV_CLIENT',
  'FW_UPDATE_S',
  'FW_UPDATE_C',
  'FW_DISTRIBUT_S',
  'OBJ_TRANSFER_S',
  'OBJ_TRANSFER_C',
  ...clock,
];
const light: ModelKey[] = [
  'G_ONOFF_S',
  'G_LEVEL_S',
  'G_DEF_TRANSIT_TIME_S',
  'G_POWER_ONOFF_S',
  'G_POWER_ONOFF_SETUP_S',
];
const lightness: ModelKey[] = ['LIGHTNESS_S', 'LIGHTNESS_SETUP_S'];

const basicDevices = {
  PANEL: device(0x0007, 'panel', '27', [[...distributor, ...panelButton, 0x10000 | COMPANY], panelButton, panelButton]),
  CT: device(0x0001, 'ct', '27', [
    [...distributor, ...light, ...scenes, ...lightness, 'LIGHT_CTL_S', 'LIGHT_CTL_SETUP_S', COMPANY],
    ['G_LEVEL_S', 'LIGHT_CTL_TEMP_S'],
  ]),
  HSL: device(0x0002, 'hsl', '31', [
    [...base, ...files, ...light, ...lightness, 'LIGHT_HSL_S', 'LIGHT_HSL_SETUP_S', COMPANY],
    ['G_LEVEL_S', 'LIGHT_HSL_HUE_S'],
    ['G_LEVEL_S', 'LIGHT_HSL_SAT_S'],
  ]),
  LPN: device(
    0x0201,
    'lpn',
    '33',
    [['CFG_SERVER', 'HEALTH_SERVER', 'HEALTH_CLIENT', 'G_ONOFF_S', 'G_LEVEL_S', COMPANY]],
    FEATURE_PROXY | FEATURE_LOW_POWER,
  ),
};

const lightString = (pid: number) =>
  device(pid, 'lightstring', '12', [
    [...base, ...files, ...clock, ...light, 'SCHED_S', 'SCHED_SETUP_S', ...lightness, COMPANY],
  ]);

const lightStrings = {
  FB00: lightString(0xfb00),
  '7B00': lightString(0x7b00),
  FC00: lightString(0xfc00),
  '7C00': lightString(0x7c00),
  FD00: lightString(0xfd00),
  '7D00': lightString(0x7d00),
  FA00: lightString(0xfa00),
  '7A00': lightString(0x7a00),
};

function catalogue<T extends Record<string, DeviceComposition>>(
  allList: T,
  isProduct: (a: number, b: number) => boolean,
) {
  const devices: DeviceComposition[] = Object.values(allList);
  return {
    allList,
    filterWithPid: (pid: number): DeviceComposition | null =>
      devices.find((entry) => isProduct(entry.pid, pid)) ?? null,
    /** Looks the device up by the head of its composition data. */
    filter: (cpsData: ArrayLike<number>): DeviceComposition | null => {
      if (cpsData.length < 3) return null;
      const {cid, pid} = readFields({cid: u16, pid: u16}, cpsData);
      return devices.find((entry) => entry.vid === cid && isProduct(entry.pid, pid)) ?? null;
    },
  };
}

export const BasicPrivateDevice = catalogue(basicDevices, (entry, pid) => entry === pid);
/** The light strings; the low byte of their product id tells how long they are. */
export const PrivateDevice = catalogue(lightStrings, (entry, pid) => entry === (pid & 0xff00));
