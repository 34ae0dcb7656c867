import type {Config} from '../configs/config';
import {allocAddress} from '../utils/addresses';
import {genNewGroupName} from '../utils/localisedNames';
import {iconAfter} from './groupIcons';
import type {MeshModule} from './meshModule';
import {newGroupState} from './newGroup';
import type {MeshGroup} from './records';

/** with the All group */
const GROUPS_MAX = 8;

/** The address after the highest of the groups made on this phone; -1 when the range is used up. */
export function nextGroupAddress(
  groups: readonly MeshGroup[],
  {GROUP_ADDRESS_MIN, GROUP_ADDRESS_MAX}: Pick<MeshModule, 'GROUP_ADDRESS_MIN' | 'GROUP_ADDRESS_MAX'>,
  groupAddressMinCloud: number,
): number {
  // The two ends of the range are no group addresses.
  const first = GROUP_ADDRESS_MIN + 1;
  const last = GROUP_ADDRESS_MAX - 1;
  const used = groups
    .filter((group) => !group.is_all_group && group.group_address < groupAddressMinCloud)
    .map((group) => group.group_address);
  const next = Math.max(GROUP_ADDRESS_MIN, ...used) + 1;
  return next <= last ? next : allocAddress(used, first, last);
}

/** Why no group can be called so beside these. */
export function refusalOfGroupName(
  name: string,
  others: readonly Pick<MeshGroup, 'name'>[],
): 'GroupNameNotEmpty' | 'GroupNameExisted' | undefined {
  if (!name) return 'GroupNameNotEmpty';
  return others.some((group) => group.name === name) ? 'GroupNameExisted' : undefined;
}

/** Makes a group on this phone, or says why there can be no more. Tells whether it is there. */
export function saveNewGroup({
  newGroupName,
  icon,
  groupsNumberMax = GROUPS_MAX,
  actions,
  config,
  groupsFetched,
  meshModule,
}: {
  newGroupName?: string;
  /** else the one after that of the last group */
  icon?: string;
  groupsNumberMax?: number;
  actions: {toast(text: string): unknown; saveMeshGroup(group: MeshGroup): unknown};
  config: Pick<Config, 'locale' | 'localeGet' | 'groupAddressMinCloud'>;
  groupsFetched: readonly MeshGroup[];
  meshModule: Pick<MeshModule, 'GROUP_ADDRESS_MIN' | 'GROUP_ADDRESS_MAX'>;
}): boolean {
  const {locale, localeGet, groupAddressMinCloud} = config;
  if (groupsFetched.length >= groupsNumberMax) {
    actions.toast(localeGet(locale, 'GroupsNumberMax8'));
    return false;
  }
  const group_address = nextGroupAddress(groupsFetched, meshModule, groupAddressMinCloud);
  if (group_address < 0) {
    actions.toast(localeGet(locale, 'NoAvailableGroupAddress'));
    return false;
  }
  actions.saveMeshGroup({
    name: newGroupName || genNewGroupName({config, groupsFetched, groupsNumberMax}),
    location_image: icon ?? iconAfter(groupsFetched.at(-1)?.location_image),
    group_address,
    ...newGroupState(),
  });
  return true;
}
