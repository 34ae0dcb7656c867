/*
 * Turns an effect into driver commands and hands them to the strings that the selection means.
 * readScene8SendCommand splits the selection into passes by the way strings take colour and runs
 * readScene8SendCommandVanilla on them. That function finds the effect or its item, builds one
 * command from the parameters, multiplies it where a set of colours needs several, and addresses
 * the result to one string, a whole group or its members in turn. No state is kept between calls.
 * A result of undefined does not prove that something was sent: an unknown effect, a missing item
 * and a missing driver end the same way.
 */
import type {EffectScene, EffectSceneParam, EffectSubScene} from '../common/effectRecords';
import {getNodesInGroup} from '../common/groupQueries';
import {getNodesOnline} from '../common/onlineQueries';
import type {MeshNode} from '../common/records';
import {
  datasAction,
  sceneDisplayRange,
  sceneImageResizeMode,
  sceneMode,
  sceneModeOpt,
  sceneRotateAngle,
} from '../common/scenes/codes';
import {sceneIdEmbededRealGifs, sceneIdEmbededSlideBmps} from '../common/scenes/ids';
import {oneColor, still} from '../common/scenes/params';
import {sleepMs} from '../utils/timing';
import {hand, namedAddresses, oneByOne} from './dispatch';
import {
  baseCommand,
  blankWithoutFile,
  colorOfId,
  delayOf,
  type EffectCommand,
  type EffectOptions,
  painted,
  paintedSet,
  paletteOf,
  usesPalette,
} from './effectCommand';
import {
  answersOfGroup,
  answersOfNode,
  directNode,
  isSoftwareGroup,
  type PreferredTarget,
  passesOf,
  preferredInfo,
} from './targets';

// Text keys of what the user is told when nobody could be.
export const NO_DEVICE_IN_THIS_GROUP = 'NoDeviceInThisGroup';
export const SOME_DEVICE_OFFLINE = 'SomeDeviceOffline';
type Refusal = typeof NO_DEVICE_IN_THIS_GROUP | typeof SOME_DEVICE_OFFLINE;

export interface PlayOptions extends EffectOptions {
  sceneId: number;
  /** part of a file on its way to the strings */
  chunk?: ArrayLike<number>;
  datasIndex?: number;
  datasCount?: number;
  chunksIndex?: number;
  chunksCount?: number;
  times?: number;
}

/** Pictures are asked for by a name that no string knows, so that it shows its own. */
const unknownPicture = (): EffectSubScene => ({sceneId: -1, name: 'foobar', param: {...oneColor(), ...still}});
const withPictures = [sceneIdEmbededRealGifs, sceneIdEmbededSlideBmps];

/** What plays: the effect itself, or its item. Nothing when the effect has items and this one is gone. */
function playedOf(scene: EffectScene, subSelected = scene.subSelected) {
  // An effect without items plays with its own parameters, whatever subSelected says.
  if (!scene.subScenes) return {item: undefined, param: scene.param};
  const found = scene.subScenes.find(({sceneId}) => sceneId === subSelected);
  const item = found ?? (withPictures.includes(scene.sceneId) ? unknownPicture() : undefined);
  return item && {item, param: item.param};
}

/**
 * The first name that is neither missing nor empty decides, so callers put the user's choice first
 * and a literal last. A name that the table lacks gives undefined and does not fall through to the
 * next one.
 */
const code = (table: Readonly<Record<string, number>>, ...names: (string | undefined)[]) =>
  table[names.find((name) => name) ?? ''];

const pictureFields = (options: PlayOptions, param: EffectSceneParam): Partial<EffectCommand> => ({
  sceneMode: code(sceneMode, options.subSceneMode, param.mode, 'default'),
  sceneModeOpt: code(sceneModeOpt, options.subSceneModeOpt, param.modeOpt, 'noPadding'),
  sceneRotate: code(sceneRotateAngle, options.subSceneRotateAngle, param.rotateAngle, '0deg'),
  sceneDisplayRange: code(sceneDisplayRange, options.subSceneDisplayRange, param.displayRange, 'auto'),
  sceneImageResizeMode: code(sceneImageResizeMode, options.subSceneImageResizeMode, param.imageResizeMode, 'auto'),
});

/**
 * A missing or empty chunk adds no fields at all, so indexes and counts travel only together with
 * data.
 */
function chunkFields({chunk, times, ...place}: PlayOptions): Partial<EffectCommand> {
  const {datasIndex, datasCount, chunksIndex, chunksCount} = place;
  return chunk?.length ? {chunk, times, datasIndex, datasCount, chunksIndex, chunksCount} : {};
}

function colorFields(param: EffectSceneParam, {nodeFashion}: PlayOptions): Partial<EffectCommand> {
  const {colorId, colorBgId, colorList, colorListId = 0, wList, colorBgList, colorBgListId = 0, wBgList, data} = param;
  const fields: Partial<EffectCommand> = {};
  // The colour list is handled after this and overwrites color when both are set, while colorId
  // stays in the command.
  if (colorId !== undefined) Object.assign(fields, {colorId, color: colorOfId(colorId)});
  if (colorBgId !== undefined) fields.colorBgId = colorBgId;
  if (colorList) {
    const {color, white} = painted(colorList[colorListId], wList?.[colorListId], nodeFashion);
    Object.assign(fields, {color, reserve: white});
  }
  if (colorBgList) {
    const {color, white} = painted(colorBgList[colorBgListId], wBgList?.[colorBgListId], nodeFashion);
    Object.assign(fields, {colorBg: color, reserveBg: white});
  }
  if (data) fields.data = data;
  return fields;
}

function commandOf(
  scene: EffectScene,
  {item, param}: {item?: EffectSubScene; param: EffectSceneParam},
  target: PreferredTarget,
  options: PlayOptions,
): EffectCommand {
  // Later spreads win over earlier ones, so the colour fields must stay last to replace what the
  // base command holds. Spreading false adds nothing. Speed is compared with undefined because 0
  // is a value to be sent.
  return blankWithoutFile({
    ...baseCommand(scene, item, target, options),
    ...pictureFields(options, param),
    ...(options.commandSceneSyncMeshAddress && {sceneSyncMeshAddress: target.sceneSyncMeshAddress}),
    ...chunkFields(options),
    ...(param.speed !== undefined && {speed: delayOf(param.speed, scene.sceneId, target, options)}),
    ...colorFields(param, options),
  });
}

/** One command, or one for each colour of a set that the driver cannot take at once. */
function commandsOf(
  command: EffectCommand,
  param: EffectSceneParam,
  {meshModule, nodeFashion}: PlayOptions,
): EffectCommand[] {
  const {colorsList, colorsListId = 0, wsList} = param;
  if (!colorsList) return [command];
  const hasPalette = usesPalette(param);
  // A palette goes before the chosen set. Where paletteOf gives none, the set at colorsListId
  // counts, and an empty list where that is missing too.
  const colors = (hasPalette ? paletteOf(param) : undefined) ?? colorsList[colorsListId] ?? [];
  if (!meshModule?.longCommandParams) return oneByOne(command, colors);
  // Whites are left out with a palette, because wsList runs parallel to the sets in colorsList and
  // not to the palette.
  return [{...command, ...paintedSet(colors, hasPalette ? undefined : wsList?.[colorsListId], nodeFashion)}];
}

const ofNode = ({a, t, p}: MeshNode) => ({meshAddress: a, type: t, productCategory: p?.t});

/** Plays the effect on the strings of one way to take colour. */
export async function readScene8SendCommandVanilla({
  needSendCmd = true,
  ...options
}: PlayOptions & {needSendCmd?: boolean}): Promise<Refusal | undefined> {
  const {scenes, sceneId, subSelected, meshModule: driver, groupSelected: group, nodesFetched, nodesOnline} = options;
  const scene = scenes.find((each) => each.sceneId === sceneId);
  const played = scene && playedOf(scene, subSelected);
  if (!scene || !played || !driver) return undefined;
  const command = commandOf(scene, played, preferredInfo(options), options);
  const commands = commandsOf(command, played.param, options);
  const send = async (address: Partial<EffectCommand> & {meshAddress: number}) => {
    // The address is spread last, so it replaces the target that the command was built with. The
    // checks around this still run when needSendCmd is false, which lets a caller learn the
    // refusal without sending.
    if (needSendCmd) await Promise.all(commands.map((each) => hand(driver, {...each, ...address})));
  };

  const node = directNode(options);
  // screenScenes2ParData calls this function without awaiting it and closes its list right
  // afterwards. An await anywhere before this send would let the list close without the effect.
  if (node) {
    await send({...ofNode(node), meshAddresses: [node.a], relayTimes: answersOfNode(options, node)});
    return undefined;
  }
  if (!group) return undefined;
  const members = getNodesInGroup({group, nodesFetched});
  // In a pass nodesFetched holds strings of one kind only, so a group can be empty here and still
  // have members in the other pass.
  if (!members.length) return NO_DEVICE_IN_THIS_GROUP;

  const toAll = driver.useAddressesInsteadOfGroup && driver.defaultAllGroupAddress;
  // When set, this is spread last into each address below: the message goes to the address of all,
  // and meshAddresses tells who is meant.
  const named = toAll ? {meshAddress: toAll, meshAddresses: namedAddresses(options)} : undefined;
  if (!isSoftwareGroup(options)) {
    const isAll = group.is_all_group && driver.defaultAllGroupAddress !== undefined;
    await send({
      meshAddress: isAll ? (driver.defaultAllGroupAddress ?? 0) : group.group_address,
      relayTimes: answersOfGroup(options),
      type: members[0].t,
      ...named,
    });
    return undefined;
  }
  const online = getNodesOnline({nodes: members, nodesOnline});
  if (named && !online.length) return SOME_DEVICE_OFFLINE;
  // The named message reaches everybody at once, so one online member is enough to supply type and
  // category. With three members of whom two are online, that makes one send when named and two
  // otherwise.
  for (const member of named ? online.slice(0, 1) : online) {
    // The pause depends on the size of the group and not on who is online, and it comes before the
    // first send too.
    if (members.length > 1) await sleepMs(driver.DELAY_MS_COMMAND);
    // Of all that are named, each answers a save.
    const isSave = named && command.bigDataAction === datasAction.save;
    const relayTimes = isSave ? answersOfGroup(options) : answersOfNode(options, member);
    await send({...ofNode(member), relayTimes, ...named});
  }
  return undefined;
}

/** Plays an effect on a string, a group or everything. Gives the text key of why nobody was told. */
export async function readScene8SendCommand(options: PlayOptions): Promise<Refusal | undefined> {
  const passes = passesOf(options);
  // No string in reach takes part, so this dry run over the whole selection only finds out which
  // refusal fits.
  if (!passes.length) return readScene8SendCommandVanilla({...options, needSendCmd: false});
  // Parts of a file name nobody: what goes to all reaches strings of every kind.
  const reachesAll = options.bigDataAction === datasAction.transfer && options.meshModule?.useAddressesInsteadOfGroup;
  const play = (pass: PlayOptions) => readScene8SendCommandVanilla(pass);
  if (!reachesAll) {
    // At one moment, so that strings of both kinds change together.
    const results = await Promise.all(passes.map(play));
    // One pass that was not refused is enough to count as success: a refusal beside undefined
    // gives undefined. Only when all passes refuse does the user get the text, taken from the
    // first.
    return results.includes(undefined) ? undefined : results[0];
  }
  const [first, ...others] = passes;
  const refusal = await play(first);
  // The second pass runs only after a refusal. Sending both would deliver the same part of the
  // file twice to everybody.
  return refusal && others.length ? play(others[0]) : refusal;
}
