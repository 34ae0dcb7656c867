// Single nodes: scans, claims, groups, alarms, and control over the cloud.

import type {MeshNode} from '../../common/records';
import {pick} from '../../store/device/keep';
import {type GroupMembers, type LightControl, type MeshNodeClaimRequest, meshService} from '../services/meshService';
import type {DriverDevice} from './changes';
import {request} from './creators';
import {nodeEdits, nodeFields} from './nodeEdits';

const withData = <D>(data: D) => ({data});

const claimed = (device: DriverDevice) => pick(nodeFields(device), ['n', 'm', 'sn', 'a', 'k', 'e', 'i', 't', 'p']);
const released = (device: DriverDevice) => pick(nodeFields(device), ['n', 'm', 'id', 'a', 'k', 't']);

const alarmFields = [
  'meshAddress',
  'alarmId',
  'status',
  'action',
  'type',
  'month',
  'dayOrweek',
  'hour',
  'minute',
  'second',
  'sceneId',
] as const;

interface Quiet {
  /** Nobody has pressed anything, so a failure is not shown. */
  isAgain?: boolean;
  /** Where the server gives no answer the phone tells it later, or says itself whom that concerns. */
  isNoted?: boolean;
}

const hidden = ({isAgain, isNoted}: Quiet) =>
  (isAgain || isNoted) && {suppressErrorToast: isAgain || ('unanswered' as const)};

export const meshActions = {
  ...nodeEdits,
  refreshMeshNodesUnclaimed: request('REFRESH_MESH_NODES_UNCLAIMED', meshService.startScan),
  refreshMeshNodesClaimed: request('REFRESH_MESH_NODES_CLAIMED', meshService.startScan),
  claimMeshNode: request('CLAIM_MESH_NODE', meshService.configNode, ({node, network}) =>
    withData({...claimed(node), network}),
  ),
  unclaimMeshNode: request(
    'UNCLAIM_MESH_NODE',
    (asked: MeshNodeClaimRequest) => meshService.configNode(asked),
    ({node, isCloudLogin = true}) => withData({...released(node), isCloudLogin}),
  ),
  getTotalOfGroupIndex: request('GET_TOTAL_OF_GROUP_INDEX', meshService.getTotalOfGroupIndex),
  setNodeGroupAddr: request('SET_NODE_GROUP_ADDR', meshService.setNodeGroupAddr, ({name, macAddress, groupAddresses}) =>
    withData({name, macAddress, groupAddresses}),
  ),
  setMeshAlarm: request('SET_MESH_ALARM', meshService.setAlarm, (given) => withData(pick(given, alarmFields))),
  getMeshAlarm: request('GET_MESH_ALARM', meshService.getAlarm, ({meshAddress}) => withData({meshAddress})),
  testMeshOpcode: request('TEST_MESH_OPCODE', meshService.testMeshOpcode, ({opcode, address, value}) =>
    withData({opcode, address, value}),
  ),

  cloudGroupAddNodes: request(
    'CLOUD_GROUP_ADD_NODES',
    (asked: GroupMembers & {offlineNodesInAs?: MeshNode[]} & Quiet) => meshService.cloudGroupAddNodes(asked),
    ({groupId, groupAddress, nodes, offlineNodesInAs, ...quiet}) => ({
      ...withData({groupId, groupAddress, nodes, offlineNodesInAs}),
      ...hidden(quiet),
    }),
  ),
  cloudGroupRemoveNodes: request(
    'CLOUD_GROUP_REMOVE_NODES',
    (asked: GroupMembers & {offlineNodeIds?: number[]} & Quiet) => meshService.cloudGroupRemoveNodes(asked),
    ({groupId, nodes, offlineNodeIds, ...quiet}) => ({
      ...withData({groupId, nodes, offlineNodeIds}),
      ...hidden(quiet),
    }),
  ),
  blinkNode: request('BLINK_NODE', meshService.blinkNode, ({node}) => ({subject: node.n})),
  rebootNode: request('REBOOT_NODE', meshService.rebootNode),
  getNodeStaticInfo: request('GET_NODE_STATIC_INFO', meshService.getNodeStaticInfo),
  ctrlLight: request(
    'CTRL_LIGHT',
    (asked: LightControl) => meshService.ctrlLight(asked),
    ({node, lightId, onOff, level, levels}) => ({
      ...withData({lightId, onOff, level, levels}),
      subject: node?.n,
      // The lamp may have obeyed: whoever has pressed looks at it first.
      suppressErrorToast: 'unanswered',
    }),
  ),
};
