// One change of an effect, shown at once on the strings. The effect as it is then goes back to the caller, who keeps it.

import type {CustomDataRun, EffectScene, EffectSceneParam, EffectSubScene} from '../common/effectRecords';
import {getNodesInGroup} from '../common/groupQueries';
import {
  sceneDisplayRange,
  sceneImageResizeMode,
  sceneMode,
  sceneModeOpt,
  sceneRotateAngle,
} from '../common/scenes/codes';
import {sceneIdEmbededRealGifs, sceneIdEmbededSlideBmps, sceneIdSubtitle} from '../common/scenes/ids';
import {sleepMs} from '../utils/timing';
import {editList} from './colorLists';
import {regenerateData} from './customRuns';
import {namedAddresses, oneByOne} from './dispatch';
import {
  baseCommand,
  blankWithoutFile,
  colorOfId,
  delayOf,
  type EffectCommand,
  type EffectOptions,
  MAX_DATA,
  painted,
  paintedSet,
  paletteOf,
  usesPalette,
} from './effectCommand';
import {answersAt, answersOfGroup, directNode, type PreferredTarget, passesOf, preferredInfo} from './targets';

/** What `verifyData` gives to end an edit before anything is sent. */
export const STOP_CALLER = 'stopCaller';

type ColorSets = Record<number, string[]>;

interface EditOptions extends EffectOptions {
  /** takes the place of a `sceneId` that is not known yet */
  sceneIdSelected?: number;
  /** an effect that is not in `scenes` */
  modifyScene?: EffectScene;
  colorListId?: number;
  colorBgListId?: number;
  colorsListId?: number;
  modifyColorListValue?: string | -1;
  modifyColorBgListValue?: string | -1;
  modifyColorsListValue?: string[] | -1;
  modifyListId?: number;
  theme?: string;
  flag?: string;
  /** sent for a preview and not kept */
  tempColorListValue?: string;
  tempColorBgListValue?: string;
  tempColorsListValue?: string[];
  tempWListValue?: number;
  tempWBgListValue?: number;
  tempWsListValue?: number[];
  /** runs of bulbs that are painted over the others */
  tempSubdata?: CustomDataRun[];
  /** runs that take the place of all others */
  modifyData?: CustomDataRun[];
  dataAlsoGenErase?: boolean;
  verifyData?(runs: CustomDataRun[]): unknown;
  colorId?: number;
  colorBgId?: number;
  speed?: number;
  /** sets that drivers without long commands were told last, by address */
  colorsPrev4ShortCommandParams?: ColorSets;
}

interface Edited {
  colorsPrev4ShortCommandParams: ColorSets;
  scene: EffectScene;
}

interface Change {
  scene: EffectScene;
  item?: EffectSubScene;
  /** what the edit itself adds to the command */
  fields: Partial<EffectCommand>;
}

function editColors(param: EffectSceneParam, item: EffectSceneParam | undefined, options: EditOptions): void {
  const {modifyListId: at, theme, flag} = options;
  const foreground = {chosen: options.colorListId, value: options.modifyColorListValue, at};
  editList(param, 'foreground', foreground);
  if (item) editList(item, 'foreground', foreground);
  editList(param, 'background', {chosen: options.colorBgListId, value: options.modifyColorBgListValue, at});
  if (!param.colorsList) return;
  editList(param, 'sets', {chosen: options.colorsListId, value: options.modifyColorsListValue, at});
  if (theme) Object.assign(param, {theme, use: 'themes'});
  else if (flag) Object.assign(param, {flag, use: 'flags'});
  else if ((options.colorsListId ?? options.tempColorsListValue ?? options.tempWsListValue) !== undefined) {
    param.use = 'colors';
  }
}

function editRuns(param: EffectSceneParam, options: EditOptions): Partial<EffectCommand> {
  const {tempSubdata, modifyData, dataAlsoGenErase} = options;
  const stored = param.data ?? [];
  const all = tempSubdata ? [...stored, ...tempSubdata] : (modifyData ?? stored);
  param.data = regenerateData(all);
  const shown = tempSubdata ?? all;
  const data = tempSubdata || dataAlsoGenErase ? regenerateData(shown, dataAlsoGenErase) : param.data;
  return {data, ...((tempSubdata || modifyData) && {isEditingCustom: true})};
}

const pictures: readonly number[] = [sceneIdEmbededSlideBmps, sceneIdEmbededRealGifs];
const picturesAndTexts: readonly number[] = [...pictures, sceneIdSubtitle];

/** How an item lies on the bulbs: option and field, its codes, and the effects that have it. */
const placements = [
  ['subSceneMode', 'mode', 'sceneMode', sceneMode, 'default'],
  ['subSceneModeOpt', 'modeOpt', 'sceneModeOpt', sceneModeOpt, 'noPadding'],
  ['subSceneRotateAngle', 'rotateAngle', 'sceneRotate', sceneRotateAngle, '0deg', pictures],
  ['subSceneDisplayRange', 'displayRange', 'sceneDisplayRange', sceneDisplayRange, 'auto', picturesAndTexts],
  [
    'subSceneImageResizeMode',
    'imageResizeMode',
    'sceneImageResizeMode',
    sceneImageResizeMode,
    'auto',
    picturesAndTexts,
  ],
] as const;

function editPlacement({sceneId, param}: EffectScene, item: EffectSceneParam, options: EditOptions) {
  const sent: Partial<EffectCommand> = {};
  for (const [option, field, commandField, codes, usual, effects] of placements) {
    if (effects ? !effects.includes(sceneId) : item[field] === undefined) continue;
    const value = options[option] ?? item[field] ?? usual;
    param[field] = value;
    item[field] = value;
    sent[commandField] = (codes as Readonly<Record<string, number>>)[value];
  }
  return sent;
}

/** Nothing when there is no such effect, item or palette, or when the caller stops the edit. */
function changeOf(options: EditOptions): Change | undefined {
  const {modifyScene, scenes, subSelected, speed, verifyData} = options;
  const sceneId = modifyScene?.sceneId ?? options.sceneId ?? options.sceneIdSelected;
  const scene = structuredClone(modifyScene ?? scenes.find((each) => each.sceneId === sceneId));
  if (!scene) return undefined;
  const item = scene.subScenes?.find((each) => each.sceneId === (subSelected ?? scene.subSelected));
  if (scene.subScenes && !item) return undefined;

  const {param} = scene;
  const fields: Partial<EffectCommand> = {};
  for (const each of [param, item?.param]) {
    if (each?.speed !== undefined && speed !== undefined) each.speed = speed;
  }
  if (param.colorId !== undefined) {
    param.colorId = options.colorId ?? param.colorId;
    Object.assign(fields, {colorId: param.colorId, color: colorOfId(param.colorId)});
  }
  if (param.colorBgId !== undefined) {
    param.colorBgId = options.colorBgId ?? param.colorBgId;
    fields.colorBgId = param.colorBgId;
  }
  editColors(param, item?.param, options);
  if (param.data) {
    Object.assign(fields, editRuns(param, options));
    if (verifyData?.(fields.data ?? []) === STOP_CALLER) return undefined;
  }
  if (item) Object.assign(fields, editPlacement(scene, item.param, options));
  return usesPalette(param) && !paletteOf(param) ? undefined : {scene, item, fields};
}

/** The colours of the edited effect, or what is tried out in their place. */
function colorFields({scene: {param}, item}: Change, options: EditOptions): Partial<EffectCommand> {
  const {nodeFashion} = options;
  const fields: Partial<EffectCommand> = {};
  if (param.colorList) {
    const {colorList, wList, colorListId = 0} = item?.param.colorList ? item.param : param;
    const {color, white} = painted(
      options.tempColorListValue ?? colorList?.[colorListId],
      options.tempWListValue ?? wList?.[colorListId],
      nodeFashion,
    );
    Object.assign(fields, {color, reserve: white});
  }
  if (param.colorBgList) {
    const {colorBgList, wBgList, colorBgListId = 0} = param;
    const {color, white} = painted(
      options.tempColorBgListValue ?? colorBgList[colorBgListId],
      options.tempWBgListValue ?? wBgList?.[colorBgListId],
      nodeFashion,
    );
    Object.assign(fields, {colorBg: color, reserveBg: white});
  }
  return fields;
}

function commandOf(change: Change, target: PreferredTarget, options: EditOptions): EffectCommand {
  const {scene, item, fields} = change;
  const speed = item?.param.speed ?? scene.param.speed;
  return blankWithoutFile({
    ...baseCommand(scene, item, target, options),
    maxChunkLength: MAX_DATA,
    ...(speed !== undefined && {speed: delayOf(speed, scene.sceneId, target, options)}),
    ...(options.commandSceneSyncMeshAddress && {sceneSyncMeshAddress: target.sceneSyncMeshAddress}),
    ...fields,
    ...colorFields(change, options),
  });
}

/** Of a set that only differs in some colours from the last one, those are enough. */
function shortCommands(command: EffectCommand, colors: string[], {tempColorsListValue}: EditOptions, last?: string[]) {
  const all = oneByOne(command, colors);
  if (!tempColorsListValue || last?.length !== colors.length) return all;
  const changed = all.filter((_, i) => colors[i] !== last[i]);
  return changed.length === all.length ? all : changed.map((each) => ({...each, colorSequenceAndEnd: 1}));
}

/** Tells the strings of one way to take colour. Gives the sets of colours that were sent one by one. */
async function tell(change: Change, options: EditOptions): Promise<ColorSets> {
  const {meshModule: driver, nodesFetched, groupSelected, colorsPrev4ShortCommandParams: last = {}} = options;
  const sets: ColorSets = {};
  const node = directNode(options);
  if (!driver || (!node && !getNodesInGroup({group: groupSelected, nodesFetched}).length)) return sets;

  const target = preferredInfo(options);
  const command = commandOf(change, target, options);
  const {param} = change.scene;
  const own = options.tempColorsListValue ?? param.colorsList?.[param.colorsListId ?? 0] ?? [];
  const palette = usesPalette(param) ? paletteOf(param) : undefined;
  const whites = palette ? undefined : (options.tempWsListValue ?? param.wsList?.[param.colorsListId ?? 0]);
  const commandsFor = (address: number) => {
    if (!param.colorsList) return [command];
    if (driver.longCommandParams) return [{...command, ...paintedSet(palette ?? own, whites, options.nodeFashion)}];
    sets[address] = own;
    return palette ? oneByOne(command, palette) : shortCommands(command, own, options, last[address]);
  };

  // Painted bulbs go out without names, so that everybody would take a message to all.
  const canName = driver.useAddressesInsteadOfGroup && !command.isEditingCustom;
  for (const address of target.addresses) {
    const answers = answersAt(address, options);
    if (answers === undefined) continue;
    const meshAddresses = canName ? namedAddresses(options) : undefined;
    const meshAddress = (meshAddresses && !node && driver.defaultAllGroupAddress) || address;
    // Of all that are named, each answers.
    const relayTimes = meshAddresses && !node ? Math.max(answers, answersOfGroup(options)) : answers;
    if (target.addresses.length > 1) await sleepMs(driver.DELAY_MS_COMMAND);
    for (const each of commandsFor(address)) {
      await driver.changeScene({...each, meshAddress, meshAddresses, relayTimes});
    }
    if (meshAddresses) break;
  }
  return sets;
}

/** The edit for the strings of one way to take colour. */
export async function editScene8SendCommandVanilla({
  needSendCmd = true,
  ...options
}: EditOptions & {needSendCmd?: boolean}): Promise<Edited | undefined> {
  const change = changeOf(options);
  if (!change) return undefined;
  const sets = needSendCmd ? await tell(change, options) : {};
  return {colorsPrev4ShortCommandParams: {...options.colorsPrev4ShortCommandParams, ...sets}, scene: change.scene};
}

/** Changes an effect and shows it on a string, a group or everything. Gives nothing when the edit was stopped. */
export async function editScene8SendCommand(options: EditOptions): Promise<Edited | undefined> {
  const change = changeOf(options);
  if (!change) return undefined;
  const colorsPrev4ShortCommandParams = {...options.colorsPrev4ShortCommandParams};
  const failures: unknown[] = [];
  for (const pass of passesOf(options)) {
    // Strings that do not answer keep nothing from those of the other kind.
    const sets = await tell(change, pass).catch((error) => void failures.push(error));
    Object.assign(colorsPrev4ShortCommandParams, sets);
  }
  if (failures.length) throw failures[0];
  return {colorsPrev4ShortCommandParams, scene: change.scene};
}
