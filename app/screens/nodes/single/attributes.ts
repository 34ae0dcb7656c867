// Attributes of light strings, as typed. They are written into the node, which does not answer.

import {is2dProduct} from '../../../common/lightStringCategories';
import type {MeshModule} from '../../../common/meshModule';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {say} from '../../../utils/say';
import {sleepMs} from '../../../utils/timing';
import type {ListContext} from '../list/context';
import type {AttributeInputs} from '../list/dialogs';
import type {ListedNode} from '../list/types';

/** Of each number: the least, the most, and what is told with the two when it lies outside. */
const ranges = {
  nodeBulbs: [1, 1275, 'BulbsNumberRange'],
  bulbsWidth: [1, 255, 'WidthHeightRange'],
  bulbsHeight: [1, 255, 'WidthHeightRange'],
  bulbTimeSequence: [0, 3, 'BulbTimeSequenceNumberRange'],
  collideCenter: [20, 50, 'CollideCenterRange'],
  flagPercent: [50, 200, 'FlagPercentRange'],
} satisfies Partial<Record<keyof AttributeInputs, [number, number, TextKey]>>;

type Field = keyof typeof ranges;

/** Longer strings are counted in fives. */
const COUNTED_SINGLY = 255;
/**
 * Rounds down to a multiple of five: 258 becomes 255 and 1274 becomes 1270, while 253 stays as it
 * is.
 */
const counted = (bulbs: number) => (bulbs > COUNTED_SINGLY ? bulbs - (bulbs % 5) : bulbs);

/** The numbers in their order; where one is refused, why. */
export function readNumbers<F extends Field>(
  inputs: AttributeInputs,
  fields: readonly F[],
): Record<F, number> | string {
  const values = {} as Record<F, number>;
  // The first refused field ends the reading, so one message is told at a time, in the order of
  // fields.
  for (const field of fields) {
    const [least, most, text] = ranges[field];
    // Reads leading digits only: "12a" gives 12 and "3.9" gives 3. Empty text gives NaN.
    const value = Number.parseInt(inputs[field], 10);
    // Written as a negation so that NaN is refused too, since it fails both comparisons. A width
    // of 300 is answered with the text followed by [1~255].
    if (!(value >= least && value <= most)) return `${t(text)}[${least}~${most}]`;
    values[field] = value;
  }
  return values;
}

interface Size {
  /** as the node takes it */
  nodeBulbs: number;
  particular: {l: number; x: number; y: number};
}

/**
 * Only what belongs to the product is read, so the unused size inputs cannot hold up a save.
 */
const sizeFields = (node: ListedNode): Field[] => (is2dProduct(node) ? ['bulbsWidth', 'bulbsHeight'] : ['nodeBulbs']);

/**
 * The type promises all fields, but only those that were read are there. The branch must therefore
 * match sizeFields, or undefined would get into the sums.
 */
function sizeFrom(node: ListedNode, values: Record<Field, number>): Size {
  const {bulbsWidth: x, bulbsHeight: y} = values;
  // Packs both sides into one number: 20 wide and 10 high give 20 + 256 * 10 = 2580, while l is
  // the real count, 200. The width limit of 255 keeps it from running into the height.
  if (is2dProduct(node)) return {nodeBulbs: x + 256 * y, particular: {l: x * y, x, y}};
  const l = counted(values.nodeBulbs);
  return {nodeBulbs: l, particular: {l, x: l, y: 1}};
}

interface Checked extends Size {
  node: ListedNode;
  meshAddress: number;
  driver: MeshModule;
  values: Record<Field, number>;
}

/** Gives why nothing may be written, or what there is to write. */
function check(
  {view, own}: ListContext,
  operation: 'flashWriteAttr' | 'flashWriteAttrByUser',
  others: readonly Field[] = [],
): Checked | string {
  const {node2EditAttr: node, ...inputs} = own.get();
  const {connected, meshModule: driver, meshOnline} = view().device;
  if (!node || !connected) return 'NotConnect';
  // A string from here is a finished message, while the others returned are text keys; the callers
  // pass either on to say.
  const values = readNumbers(inputs, [...sizeFields(node), ...others]);
  if (typeof values === 'string') return values;
  const size = sizeFrom(node, values);
  // Puts the rounded count back into the input, so that the user sees what is meant. This happens
  // even when a later test refuses the write.
  if (!is2dProduct(node)) own.set({nodeBulbs: String(size.nodeBulbs)});
  if (!driver?.[operation]) return 'DeviceNotSupport';
  const {a: meshAddress} = node;
  const isOnline = meshOnline.some(({macAddress}) => macAddress === node.m);
  return meshAddress === undefined || !isOnline ? 'DeviceOffline' : {...size, node, meshAddress, driver, values};
}

/**
 * Spreads the old particulars first, so l, x and y are replaced and the rest is kept.
 */
const keep = ({actions}: ListContext, {node, particular}: Checked) =>
  actions.setNodeParticular({macAddress: node.m, particular: {...node.p, ...particular}});

export function saveEditAttr(context: ListContext) {
  const checked = check(context, 'flashWriteAttr', ['bulbTimeSequence', 'collideCenter', 'flagPercent']);
  // A refusal returns before the write, and the dialog stays open with its inputs.
  if (typeof checked === 'string') return say(checked);
  const {driver, meshAddress, nodeBulbs, values} = checked;
  const {bulbTimeSequence: timeSequence, collideCenter, flagPercent} = values;
  const {rgbSequence} = context.own.get();
  driver.flashWriteAttr({meshAddress, timeSequence, nodeBulbs, collideCenter, flagPercent, rgbSequence});
  keep(context, checked);
  context.own.set({modalAttr: false});
}

/** Writes the size alone. Then the node shows itself, with its new length. */
export async function saveEditAttrByUser(context: ListContext): Promise<void> {
  // No further fields are named, so a bad value in one of the others does not matter here.
  const checked = check(context, 'flashWriteAttrByUser');
  if (typeof checked === 'string') return say(checked);
  const {driver, meshAddress, nodeBulbs} = checked;
  driver.flashWriteAttrByUser?.({meshAddress, nodeBulbs});
  keep(context, checked);
  context.own.set({modalAttrByUser: false});
  // Leaves two command intervals between the write and remind. The dialog is closed already and
  // does not wait for this.
  await sleepMs(2 * driver.DELAY_MS_COMMAND);
  driver.remind({meshAddress});
}
