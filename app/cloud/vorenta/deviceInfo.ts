// What devices know of themselves: identity, readings and settings. Over the mesh the answers reach the store by
// themselves; those of the server are put there.

import type {MeshModule} from '../../common/meshModule';
import type {MeshNode} from '../../common/records';
import {t} from '../../configs/t';
import {asRecord} from '../../store/device/input';
import type {Actions, NodeReport} from '../actions';
import {dynamicInfo2ReduxParam} from '../telemetry';
import {channelsIn, knowsChannels, unitsIn, withChannels} from './channels';
import {messageTo, queued} from './messages';
import {askForGenCfg, type GenCfgReading} from './replies';
import {goesByCloud, hasLink, type Road} from './roadChoice';
import {staticInfo2ReduxParam} from './staticInfo';
import {expectTelemetry} from './telemetry';

interface InfoRequest extends Road {
  actions: Pick<Actions, 'getNodeStaticInfo' | 'addMeshNodesOnline' | 'saveMeshNode'>;
  node: MeshNode;
  meshModule: MeshModule;
  /** One request to the server brings identity and readings: that for the readings does it. */
  isOneApiCall?: boolean;
}

interface Detail {
  status: string;
  dynamicInfo: unknown;
  staticInfo: unknown;
  profileCfg: unknown;
}

function takeReadings({actions, node, isOneApiCall}: InfoRequest, detail: Partial<Detail>) {
  const {status, dynamicInfo, staticInfo, profileCfg} = detail;
  const report: NodeReport = {macAddress: node.m, isOnline: status === 'online'};
  if (dynamicInfo) {
    const channels = channelsIn(profileCfg);
    if (channels && !knowsChannels(node)) actions.saveMeshNode(withChannels(node, channels));
    Object.assign(report, dynamicInfo2ReduxParam({dynamicInfo, unitName: unitsIn(profileCfg)}));
  }
  if (isOneApiCall && staticInfo) Object.assign(report, staticInfo2ReduxParam(staticInfo));
  actions.addMeshNodesOnline([report]);
}

/** `fwHeadFile` names the layout of the node's readings. Gives whether a request went out. */
export function getNodeDynamicInfo({fwHeadFile, ...request}: InfoRequest & {fwHeadFile: string}): boolean {
  const {actions, node, meshModule} = request;
  if (goesByCloud(request, node)) {
    actions.getNodeStaticInfo({
      node,
      resolved: ({data}) => {
        if (data) takeReadings(request, asRecord<Detail>(data));
      },
    });
    return true;
  }
  if (!hasLink(request)) return false;
  expectTelemetry(node.a, fwHeadFile);
  meshModule.sendCommand(queued(messageTo(node.a, 'VD_NODE_DYNAMIC_INFO_GET', {})));
  return true;
}

export function getNodeStaticInfo(request: InfoRequest): boolean | undefined {
  const {actions, node, meshModule, isOneApiCall} = request;
  if (goesByCloud(request, node)) {
    if (isOneApiCall) return undefined;
    actions.getNodeStaticInfo({
      node,
      resolved: ({data}) => {
        const {staticInfo} = asRecord<Detail>(data);
        if (staticInfo) actions.addMeshNodesOnline([{macAddress: node.m, ...staticInfo2ReduxParam(staticInfo)}]);
      },
    });
    return true;
  }
  if (!hasLink(request)) return false;
  meshModule.sendCommand(queued(messageTo(node.a, 'VD_NODE_STATIC_INFO_GET', {})));
  return true;
}

/** Tells and throws when a message into the mesh would go nowhere. */
export function requireLink(road: Road): void {
  if (!hasLink(road)) throw new Error(t('NotConnect'));
}

/** Settings as bytes; of a laser light the first one tells whether it is on. The server cannot ask for them. */
export async function getNodeGenCfg(request: Road & {node: MeshNode; meshModule: MeshModule}): Promise<GenCfgReading> {
  const {node, meshModule} = request;
  if (goesByCloud(request, node)) throw new Error(t('NotSupported'));
  requireLink(request);
  return askForGenCfg(meshModule, node.a);
}
