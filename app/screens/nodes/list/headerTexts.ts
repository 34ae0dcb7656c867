import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import type {MeshNodeListProps} from './props';

export function titleOf({isClaimed, nodesInGroup, isNodesOut, headerTitle}: MeshNodeListProps): string {
  if (!nodesInGroup) return t(isClaimed ? 'MyDevice' : 'ScanNewDevice');
  if (!isNodesOut) return t(headerTitle ?? 'GroupMember');
  return t(config.mutexGroup ? 'NotGroupedMember' : 'NotGroupMember');
}
