// What nodes say in the makers' own messages, after the driver has read it.

import {HalvaneController} from '../cloud/peers/HalvaneController';
import type {PeerGateway} from '../common/busNodes';
import type {ParsedVendorResponse, RawVendorResponse} from '../common/meshModule';
import type {SnoEntry} from '../common/records';
import {datasDataType} from '../common/scenes/codes';
import {lightStringScenes} from '../common/scenes/defaults';
import {noteFiles} from '../effects/keptFiles';
import {changeSceneDatasLostChunks} from '../effects/lostChunks';
import {warnOnce} from '../mesh/rubbish';
import type {StackEvents} from '../platform/meshStack/types';
import {toasts} from '../platform/toasts';
import type {MeshNodeOta, NodeFile} from '../store/device/runtimeRecords';
import {selectionIn} from '../store/selection';
import {logMeshDebugFwPrint} from '../utils/debugPrints';
import {byteArray2HexArray} from '../utils/hex';
import {byteArray2Text} from '../utils/textBytes';
import type {Context} from './context';
import {listOf, type Report} from './reports';
import type {States} from './states';

/**
 * Without a macAddress the sender is no member of the mesh; read adds it for members.
 */
export type Told = Partial<ParsedVendorResponse> & {macAddress?: string};
export type Readers = Readonly<Record<string, ((told: Told) => unknown) | undefined>>;

/**
 * The shape that a LOST_CHUNKS_STATUS is taken to have. It is cast and not checked, so a missing
 * list makes the reader throw, which vendorResponse catches.
 */
interface LostChunks {
  meshAddress: number;
  fileType: number;
  fileVersion: number;
  fileName: string;
  maxChunkLength: number;
  lostChunks: number[];
}

const SHORT_CIRCUIT_MS = 10_000;
const MONITOR_ANSWER_MS = 5000;
/** Files that hold an effect of the app, not one of the kind of light string that is open. */
const effectFiles: readonly unknown[] = [
  datasDataType.scenesParData,
  datasDataType.bulbsShapeV1,
  datasDataType.bulbsShapeV2,
];

/**
 * Messages go through read, which parses them with the driver and picks a reader by opcode. The
 * readers write to the store by the actions or to the states. Entries in more come last, so they
 * replace a reader of the same opcode here.
 */
export function createVendorReports({view, actions, timers}: Context, states: States, more: Readers) {
  let isShortCircuitTold = false;

  const print = (meshAddress: number, string: string, bytes?: string) => {
    // Asked at each print, so switching the setting works at once.
    if (!view().debugFwPrint) return;
    logMeshDebugFwPrint({appendDebugFwPrint: actions.appendDebugFwPrint, meshAddress, string, bytes});
  };

  /** Only members count. */
  function state(told: Told, isServers = false): void {
    const {macAddress, meshAddress = 0} = told;
    // The message is not dropped altogether: its content is left out, but the address is still
    // reported as online.
    if (!macAddress) warnOnce(`Ignored: ${told.opcode} of @${meshAddress}, which is no member`);
    // Another phone may know it.
    states.report([macAddress ? (told as Report) : {meshAddress, isOnline: true}], isServers);
  }
  /** Whoever has pressed hears it in any case. */
  const answer = (told: Told) => state(told, view().isCloudCtrl);
  /** Under cloud control the server's word counts. */
  const localState = (told: Told) => (view().isCloudCtrl ? undefined : state(told));

  // Reached in two ways, by a parsed version message and directly by onDataGetVersionNotify. The
  // version is noted for any address; the node's own info follows only for a member that has info,
  // and while there is a driver.
  function version(told: Pick<MeshNodeOta, 'meshAddress' | 'version'>): void {
    actions.addMeshNodesOta(told);
    const {byAddress, device} = view();
    const node = byAddress.get(told.meshAddress);
    if (!node?.i || !device.meshModule) return;
    const nodeInfo = device.meshModule.getNodeInfoWithNewFwVer({nodeInfo: node.i, newFwVer: told.version ?? ''});
    // Info that comes back unchanged is not written, which spares the store an update for each
    // repeated answer.
    if (nodeInfo !== node.i) actions.updateMeshNodeInfo({macAddress: node.m, nodeInfo});
  }

  async function lostChunks(told: Told): Promise<void> {
    const {meshAddress, fileType, fileVersion, fileName, maxChunkLength, lostChunks} = told as unknown as LostChunks;
    // An empty list means that all packets were lost, not none. So [3, 7] prints a count of 2 with
    // "3,7", while [] prints the text for all of them.
    const count = lostChunks.length;
    print(meshAddress, `保存 ${fileName} 文件时丢了${count ? ` ${count} 个包！` : '所有的包'}`, lostChunks.join(','));
    // Taken before the await, so the work goes on with the selection of this moment. The fields
    // after the spread take the place of those in it, among them the scenes when the file holds an
    // effect of the app.
    const selection = selectionIn(view());
    await changeSceneDatasLostChunks({
      ...selection,
      fileName,
      fileType,
      fileVersion,
      maxChunkLength,
      lostChunks,
      nodeSelected: {a: meshAddress},
      nodesOta: view().device.meshOta,
      scenes: effectFiles.includes(fileType) ? lightStringScenes : selection.scenes,
    });
  }

  function shortCircuit({busIndex}: Told): void {
    // The flag is never reset, so one toast is shown for as long as these reports live, whichever
    // bus comes first.
    if (isShortCircuitTold) return;
    isShortCircuitTold = true;
    const text1 = `DALI bus[${busIndex}] in shortcircuit!!!`;
    toasts.show({type: 'centerText', text1, visibilityTime: SHORT_CIRCUIT_MS});
  }

  /** Two bytes that a bus monitor asks every gateway to repeat. */
  function busMonitor({data}: Told): void {
    const [first, second] = data as number[];
    const {device, gateways, textile} = view();
    // Just the pair 255, 0 is answered, and not while the timer of the last answer runs: after an
    // answer at 0 s, a pair at 3 s is ignored and one at 6 s is answered again.
    if (first !== 255 || second !== 0 || timers.isRunning('daliMonitor') || !device.meshModule) return;
    // The timer has no work to do; that it is running is the whole point. It is set before
    // sending, so that a repeat arriving meanwhile finds it.
    timers.set('daliMonitor', MONITOR_ANSWER_MS, () => undefined);
    HalvaneController.sendDaliCommand2Gateway({
      gatewayPeer: textile.ipfsPeer,
      valueArray: [first, second],
      gateways: gateways as unknown as PeerGateway[],
      meshModule: device.meshModule,
    });
  }

  const readers: Readers = {
    ONOFF_STATUS: answer,
    SCENE_SYNC: state,
    DYNAMIC_INFO: localState,
    STATIC_INFO: localState,
    FILES_STATUS(told) {
      const list = told as {meshAddress: number; fileType: number; files: NodeFile[]};
      // The list is kept in two places, with the effects and in the store, and both get the same
      // one.
      noteFiles(list.meshAddress, list.files);
      actions.addMeshNodeFiles(list);
    },
    LOST_CHUNKS_STATUS: lostChunks,
    notificationDataGetVersion: (told) => version(told as MeshNodeOta),
    DEBUG_FW_PRINT: ({meshAddress = 0, params}) =>
      print(meshAddress, byteArray2Text(params as number[]), byteArray2HexArray(params as number[])),
    /** Which sequence numbers a node has seen: the phone goes on above them. */
    RPL_INFO: ({snos}) => actions.getSnos({justSave: true, justSavePayload: {data: {snos: snos as SnoEntry[]}}}),
    daliShortCircuitWarning: shortCircuit,
    daliMonitor: busMonitor,
    ...more,
  };

  async function read(message: RawVendorResponse): Promise<void> {
    // No driver, or one that cannot parse such messages, gives undefined here, and the message is
    // dropped without a warning. So is an opcode that has no reader.
    const parsed = view().device.meshModule?.parseVendorResponse?.(message);
    const reader = readers[parsed?.opcode ?? ''];
    if (!parsed || !reader) return;
    // The member is looked up after parsing, as only the parsed message tells the address used
    // here.
    const node = view().byAddress.get(parsed.meshAddress ?? 0);
    await reader(node ? {...parsed, macAddress: node.m} : parsed);
  }

  return {
    onDataGetVersionNotify: version,
    /** Each message has its own fate. */
    vendorResponse(messages: StackEvents['notificationVendorResponse']): void {
      for (const message of listOf(messages)) {
        // Not awaited, so a slow reader does not hold up the messages after it. Since read is
        // async, an error thrown at once by a reader also ends up in this catch.
        read(message).catch((error) =>
          warnOnce(`A message of @${message?.meshAddress} could not be read`, `: ${error}`),
        );
      }
    },
  };
}
