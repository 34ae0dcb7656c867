// The strings of a cascaded group show one picture together. Each of them is told its place in it.

import type {CascadeLayout2d} from '../common/groupLayout';
import type {CascadePlace, MeshModule} from '../common/meshModule';
import type {MeshGroup, MeshNode} from '../common/records';
import {config} from '../configs/config';
import {t} from '../configs/t';
import {alerts} from '../platform/alerts';
import type {GroupChange} from '../store/changes';
import {sleepMs} from '../utils/timing';

interface CascadeRequest {
  actions: {
    toast(text: string, ms?: number): unknown;
    saveMeshGroup(group: GroupChange): unknown;
    alignSomeNodes(nodes: Pick<MeshNode, 'm'>[]): unknown;
  };
  /** of the current mesh */
  groupsFetched: readonly MeshGroup[];
  groupSelected: Pick<MeshGroup, 'name' | 'is_all_group'>;
  meshModule: MeshModule;
  nodesOnline: readonly {macAddress?: string; isOnline?: boolean}[];
  toOn: boolean;
  forceOff?: false;
  /** the members listen to the group already */
  notSetNodeGroupAddr?: boolean;
  /** in the order of the cascade */
  nodes: readonly MeshNode[];
  layout2d: Omit<CascadeLayout2d, 'program_parts' | 'nodes'>;
}

/** Ends the cascade of these strings whatever they are told to be in; no record changes. */
type ForcedEnd = Pick<CascadeRequest, 'meshModule' | 'nodes'> & {toOn: false; forceOff: true};

const alone: CascadePlace = {
  cascadeSeq: 0,
  groupNodes: 2,
  groupBulbs: 800,
  bulbOffset: 0,
  largestBulbs: 400,
  groupWidth: 40,
  groupHeight: 20,
  nodeX: 0,
  nodeY: 0,
  nodeWidth: 20,
  nodeHeight: 20,
  largestWidth: 20,
  largestHeight: 20,
};

/**
 * Without an extended bearer the strings take longer over each command. Gives false when the driver knows that the string has
 * not got it.
 */
async function tell(driver: MeshModule, meshAddress: number, place: CascadePlace): Promise<boolean> {
  const hasHeard = await driver.cascadeLightStringGroup({meshAddress, ...place});
  const isSlow = driver.extendBearerMode !== undefined && driver.extendBearerMode === driver.EXTEND_BEARER_MODE?.NONE;
  await sleepMs(driver.DELAY_MS_COMMAND * (isSlow ? 5 : 1));
  return hasHeard !== false;
}

export const alertForceSwitchOffCascade = (offlineNames: readonly string[]): Promise<boolean> =>
  new Promise((answer) =>
    alerts.alert(`${offlineNames.join(',')}${t('Offline')}`, `${t('ForceSwitchOffCascade')}?`, [
      {text: t('Cancel'), onPress: () => answer(false)},
      {text: t('Confirm'), onPress: () => answer(true)},
    ]),
  );

/** All strings together and each string by itself cannot both be cascaded. */
const groupInTheWay = ({groupsFetched, groupSelected}: CascadeRequest) =>
  groupsFetched.find((group) => group.is_cascaded && !group.is_all_group === !!groupSelected.is_all_group);

/** Whether the strings may be told; the user knows why not. */
async function mayBegin(request: CascadeRequest, offline: readonly string[]): Promise<boolean> {
  const {actions, toOn, notSetNodeGroupAddr, nodes} = request;
  const other = toOn ? groupInTheWay(request) : undefined;
  const unknown = nodes.find(({p}) => !p?.l);
  const refusal = other
    ? `"${other.name}"${t('GroupNeedBeDiscascadedFirst')}`
    : unknown
      ? `${t('SomeDeviceIncompatible')}(${unknown.n})`
      : offline.length && (toOn || notSetNodeGroupAddr)
        ? `${t('SomeDeviceOffline')}(${offline.join(',')})`
        : undefined;
  if (refusal) actions.toast(refusal);
  return !refusal && (!offline.length || (await alertForceSwitchOffCascade(offline)));
}

/** Places count from the last string or from the first, as the edition hangs them. */
function placesOf({nodes, toOn, layout2d}: CascadeRequest): CascadePlace[] {
  const bulbs = nodes.map(({p}) => p?.l ?? 0);
  const groupBulbs = bulbs.reduce((sum, count) => sum + count, 0);
  const largestBulbs = Math.max(...bulbs);
  const {nodeXs, nodeYs, nodeWidths, nodeHeights, groupWidth, groupHeight, largestWidth, largestHeight} = layout2d;
  let before = 0;
  return bulbs.map((count, i) => {
    const bulbOffset = config.cascadeNodesVerticalUp ? groupBulbs - before - count : before;
    before += count;
    return {
      cascadeSeq: toOn ? (config.cascadeNodesVerticalUp ? nodes.length - i : i + 1) : 0,
      groupNodes: nodes.length,
      groupBulbs,
      bulbOffset,
      largestBulbs,
      groupWidth,
      groupHeight,
      nodeX: nodeXs[i],
      nodeY: nodeYs[i],
      nodeWidth: nodeWidths[i],
      nodeHeight: nodeHeights[i],
      largestWidth,
      largestHeight,
    };
  });
}

/** Gives true when the group now is as asked for. */
export async function cascadeSwitch(request: CascadeRequest | ForcedEnd): Promise<true | undefined> {
  const {meshModule, nodes, toOn} = request;
  if (request.forceOff) {
    for (const {a} of nodes) await tell(meshModule, a, alone);
    return undefined;
  }
  const {actions, groupSelected, nodesOnline, notSetNodeGroupAddr} = request;
  const {name} = groupSelected;
  if (!nodes.length) {
    if (!toOn) {
      actions.saveMeshGroup({name, is_cascaded: false});
      return true;
    }
    actions.toast(t('PleaseAddDevicesFirst'));
    return undefined;
  }
  const isOnline = ({m}: MeshNode) => nodesOnline.some((entry) => entry.isOnline && entry.macAddress === m);
  const offline = nodes.filter((node) => !isOnline(node)).map(({n}) => n);
  if (!(await mayBegin(request, offline))) return undefined;

  const onlineCount = nodes.length - offline.length;
  const underWay = t(toOn ? 'Cascading' : 'Discascading');
  actions.toast(underWay, 2000 * onlineCount);
  const missing: string[] = [];
  for (const [i, place] of placesOf(request).entries()) {
    if (!(await tell(meshModule, nodes[i].a, place))) missing.push(nodes[i].n);
  }
  // Without one of them there is no whole picture; who ends a cascade has read that already.
  if (toOn && missing.length) {
    actions.toast(`${t('SomeDeviceOffline')}(${missing.join(',')})`);
    return undefined;
  }
  if (toOn) actions.alignSomeNodes([...nodes]);
  if (!notSetNodeGroupAddr && !groupSelected.is_all_group) {
    for (let i = 0; i < onlineCount; i++) {
      actions.toast(underWay, 8000);
      await sleepMs(meshModule.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
    }
  }
  actions.toast(t('Complete'), 1000);
  actions.saveMeshGroup({name, is_cascaded: toOn});
  return true;
}
