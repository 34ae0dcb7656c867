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

/** Makes a group on this phone, or says why there can be no more. */
export function saveNewGroup({
  newGroupName,
  actions,
  config,
  groupsFetched,
  meshModule,
}: {
  newGroupName?: string;
  actions: {toast(text: string): unknown; saveMeshGroup(group: MeshGroup): unknown};
  config: Pick<Config, 'locale' | 'localeGet' | 'groupAddressMinCloud'>;
  groupsFetched: readonly MeshGroup[];
  meshModule: Pick<MeshModule, 'GROUP_ADDRESS_MIN' | 'GROUP_ADDRESS_MAX'>;
}): void {
  const {locale, localeGet, groupAddressMinCloud} = config;
  if (groupsFetched.length >= GROUPS_MAX) {
    actions.toast(localeGet(locale, 'GroupsNumberMax8'));
    return;
  }
  const group_address = nextGroupAddress(groupsFetched, meshModule, groupAddressMinCloud);
  if (group_address < 0) {
    actions.toast(localeGet(locale, 'NoAvailableGroupAddress'));
    return;
  }
  actions.saveMeshGroup({
    name: newGroupName || genNewGroupName({config, groupsFetched, groupsNumberMax: GROUPS_MAX}),
    location_image: iconAfter(groupsFetched.at(-1)?.location_image),
    group_address,
    ...newGroupState(),
  });
}
