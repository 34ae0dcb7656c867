// What a row says of its node.

import {parseBusNodeAddress} from '../../../common/busNodes';
import {compareFwVer} from '../../../common/firmwareVersions';
import {modelLabel} from '../../../common/models';
import {checkNodeIsGateway, checkNodeIsLightString} from '../../../common/nodeKinds';
import {isOfPhone} from '../../../common/otaFirmwareTable';
import type {MeshGroup} from '../../../common/records';
import {defaultBulbsNumber} from '../../../common/scenes/speed';
import {t} from '../../../configs/t';
import type {DeviceState, MeshNodeOta} from '../../../store/device/state';
import {subString} from '../../../utils/displayWidth';
import type {ListContext, NodeUpdate} from '../list/context';
import {targetsOf} from '../list/dialogs';
import type {MeshNodeListProps} from '../list/props';
import type {BindTarget, ListedNode} from '../list/types';
import {UNKNOWN_VERSION} from '../single/update';

const NAME_WIDTH = 40;

export type Wanted = Pick<MeshNodeListProps, 'isClaimed' | 'showBulbsNumber' | 'showMeshAddress' | 'showMacAddress'>;

interface Situation {
  /** Shown to those who look for faults: the address of every node. */
  debugFwPrint: boolean;
}

export const nameText = ({n}: ListedNode): string => subString(n ?? '', NAME_WIDTH, true);

/** What stands behind the name. All new light strings have the same one; members go by their MAC until somebody names them. */
export function marksText(
  node: ListedNode,
  {isClaimed, showBulbsNumber, showMeshAddress, showMacAddress}: Wanted,
  {debugFwPrint}: Pick<Situation, 'debugFwPrint'>,
): string {
  const {a, m, n, p} = node;
  const place = parseBusNodeAddress(a);
  // On a bus names tell the place.
  const address = !place && `@${a}`;
  const marks = [
    showBulbsNumber && `#${p?.l ?? defaultBulbsNumber}`,
    !showBulbsNumber && debugFwPrint && a !== undefined && address,
    showMeshAddress && !debugFwPrint && address,
    n !== m && (showMacAddress || (!isClaimed && checkNodeIsLightString({node}))) && ` ${m}`,
  ];
  return marks.filter(Boolean).join('');
}

export function modelText(node: ListedNode, isClaimed: boolean | undefined): string {
  if (!checkNodeIsGateway({node})) return modelLabel(node.t) ?? '';
  return isClaimed ? (modelLabel(node.p?.t) ?? '') : t('Gateway');
}

/** What a remote control steers, or how it gets something to steer. */
export function boundText(context: Pick<ListContext, 'view'>, {g}: ListedNode): string {
  const target = targetsOf(context).find(({shortId}) => shortId === g?.[0]);
  return target ? targetText(target) : `  <=- ${t('LongpressToBond')}`;
}

export const targetText = ({is_group, name}: BindTarget): string => `${t(is_group ? 'Group' : 'Device')} ${name}`;

/** The cascaded group of a node, and the group whose icon it shows. */
export function groupOfRow({g}: ListedNode, groups: readonly MeshGroup[]): {cascaded?: MeshGroup; shown?: MeshGroup} {
  const all = groups.find((group) => group.is_all_group);
  if (all?.is_cascaded) return {cascaded: all, shown: all};
  const first = g?.length ? groups.find((group) => group.group_address === g[0]) : undefined;
  return first?.is_cascaded ? {cascaded: first, shown: first} : {shown: first ?? all};
}

export interface VersionText {
  text: string;
  color: 'white' | 'warning' | 'failure' | 'on';
}

export type Updates = Pick<DeviceState, 'fileVersion' | 'otaSndState' | 'otaRcvMasterProgress' | 'otaRcvSlaveProgress'>;

interface VersionSituation {
  isLink: boolean;
  /** Only those that are ticked get new firmware. */
  isTicked: boolean;
  /** what the last update has done with it */
  update?: NodeUpdate;
  isUpdatable(versions: {version: string; newVersion: string}): boolean;
}

/** The firmware of a node, what it could be, and how its update goes. */
export function versionTexts(
  entry: MeshNodeOta | undefined,
  {fileVersion, otaSndState, otaRcvMasterProgress, otaRcvSlaveProgress}: Updates,
  {isLink, isTicked, update, isUpdatable}: VersionSituation,
): VersionText[] {
  const {version = update?.version ?? UNKNOWN_VERSION, newVersion = fileVersion} = entry ?? {};
  const {progress, status}: Partial<MeshNodeOta> = update ?? entry ?? {};
  const canUpdate = isOfPhone() ? compareFwVer(fileVersion, version) !== 0 : isUpdatable({version, newVersion});
  const texts: VersionText[] = [
    canUpdate ? {text: `${version}->${newVersion}`, color: 'warning'} : {text: version, color: 'white'},
  ];
  const isIdle = otaSndState === 'idle';
  // Each has its own result, though others may be under way.
  if (status && (isIdle || update)) texts.push({text: ` ${t(status)}`, color: status === 'failure' ? 'failure' : 'on'});
  else if (isIdle) return texts;
  else if (progress !== undefined) texts.push({text: ` ${progress}%`, color: 'warning'});
  else if (update ? update.isUnderWay : isLink) texts.push({text: ` ${otaRcvMasterProgress}%`, color: 'failure'});
  else if (isTicked) texts.push({text: ` ${otaRcvSlaveProgress}%`, color: 'warning'});
  return texts;
}
