// What devices know of themselves: identity, readings and settings. Over the mesh the answers reach the store by
// themselves; those of the server are put there.

import type {MeshModule} from '../../common/meshModule';
import type {MeshNode} from '../../common/records';
import {isOnlineStatus} from '../../common/serverHealth';
import {t} from '../../configs/t';
import type {Callbacks} from '../../store/commonActions';
import {asRecord} from '../../store/device/input';
import {Reason} from '../../utils/reason';
import type {Actions, NodeReport} from '../actions';
import {dynamicInfo2ReduxParam} from '../telemetry';
import {channelsIn, knowsChannels, unitsIn, withChannels} from './channels';
import {askForGenCfg, askForInfo, type GenCfgReading} from './replies';
import {goesByCloud, hasLink, type Road, untilLinked} from './roadChoice';
import {staticInfo2ReduxParam} from './staticInfo';
import {expectTelemetry} from './telemetry';

/** Whoever wants to know how it ended hands in `resolved` and `rejected`. */
interface InfoRequest extends Road, Callbacks {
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

/** Over the mesh. Gives whether a request went out. */
function askNode(request: InfoRequest, name: Parameters<typeof askForInfo>[2]): boolean {
  const {node, meshModule, resolved, rejected} = request;
  const isLinked = hasLink(request);
  if (isLinked) askForInfo(meshModule, node.a, name).then(resolved, (failure) => rejected?.(failure));
  else rejected?.(new Reason(t('NotConnect')));
  return isLinked;
}

function takeReadings({actions, node, isOneApiCall}: InfoRequest, detail: Partial<Detail>) {
  const {status, dynamicInfo, staticInfo, profileCfg} = detail;
  const report: NodeReport = {macAddress: node.m, isOnline: isOnlineStatus(status)};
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
  const {actions, node, connected, resolved, rejected} = request;
  if (goesByCloud(request, node)) {
    actions.getNodeStaticInfo({
      node,
      resolved: ({data}) => {
        if (data) takeReadings(request, asRecord<Detail>(data));
        resolved?.(data);
      },
      rejected,
    });
    return true;
  }
  if (connected) expectTelemetry(node.a, fwHeadFile);
  return askNode(request, 'VD_NODE_DYNAMIC_INFO_GET');
}

export function getNodeStaticInfo(request: InfoRequest): boolean | undefined {
  const {actions, node, isOneApiCall, resolved, rejected} = request;
  if (goesByCloud(request, node)) {
    if (isOneApiCall) return undefined;
    actions.getNodeStaticInfo({
      node,
      resolved: ({data}) => {
        const {staticInfo} = asRecord<Detail>(data);
        if (staticInfo) actions.addMeshNodesOnline([{macAddress: node.m, ...staticInfo2ReduxParam(staticInfo)}]);
        resolved?.(data);
      },
      rejected,
    });
    return true;
  }
  return askNode(request, 'VD_NODE_STATIC_INFO_GET');
}

/** Tells and throws when a message into the mesh would go nowhere. */
export async function requireLink(road: Road & {meshModule: MeshModule}): Promise<void> {
  if (!(await untilLinked(road))) throw new Reason(t('NotConnect'));
}

/** Settings as bytes; of a laser light the first one tells whether it is on. The server cannot ask for them. */
export async function getNodeGenCfg(request: Road & {node: MeshNode; meshModule: MeshModule}): Promise<GenCfgReading> {
  const {node, meshModule} = request;
  if (goesByCloud(request, node)) throw new Reason(t('NotSupported'));
  await requireLink(request);
  return askForGenCfg(meshModule, node.a);
}
