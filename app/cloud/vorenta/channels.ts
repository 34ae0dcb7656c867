import type {MeshNode} from '../../common/records';
import {asRecord, asRecords} from '../../store/device/input';
import {padArrayToLength} from '../../utils/lists';

/** How the server names and counts what a device can tell. */
interface PropertyRule {
  propertyName: string;
  keys: {keyName: string; unit?: string; registerIndexes?: unknown[]}[];
}
type Key = PropertyRule['keys'][number];

const keysOf = (profileCfg: unknown, property: string) =>
  asRecords<Key>(
    asRecords<PropertyRule>(asRecord<{propertyRules: unknown}>(profileCfg).propertyRules).find(
      ({propertyName}) => propertyName === property,
    )?.keys,
  );

/** Units of the readings by their names, as far as the device has some of its own. */
export const unitsIn = (profileCfg: unknown): Record<string, string | undefined> =>
  Object.fromEntries(
    keysOf(profileCfg, 'dynamicInfo').flatMap(({keyName, unit}) => (keyName && unit ? [[keyName, unit]] : [])),
  );

/** A flexible module has a register for each channel. Nothing when the server does not know them. */
export const channelsIn = (profileCfg: unknown): number | undefined =>
  keysOf(profileCfg, 'genCfg').find(({keyName}) => keyName === 'level')?.registerIndexes?.length;

export const knowsChannels = ({c}: Pick<MeshNode, 'c'>) => c !== undefined && c !== null;

/** Levels and limits for exactly so many channels. */
export function withChannels(node: MeshNode, channels: number): MeshNode {
  const padded = (arr: number[] = []) => padArrayToLength({arr, targetLength: channels, fillValue: 100});
  return {...node, c: channels, cl: padded(node.cl), cm: padded(node.cm), cs: channels * 100};
}
