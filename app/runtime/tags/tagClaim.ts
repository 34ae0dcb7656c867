// A device is claimed by holding the phone to it: the phone leaves keys and address in the device's tag, and knows key and
// composition of the device from there.

import type {NodeChange} from '../../cloud/actions';
import {VorentaController} from '../../cloud/vorenta';
import {getInfoOfDevice, getMeshNameOfLightClaimed} from '../../common/meshQueries';
import {typeIndicateOldLight} from '../../common/models';
import {networkKey} from '../../common/networkKey';
import {payload2Node} from '../../common/newNode';
import {checkNodeIsGateway, cpsDataPid2Type, getModelIdStringType} from '../../common/nodeKinds';
import type {MeshConfig, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import {CompositionData} from '../../mesh/compositionData';
import {reasonText} from '../../mesh/driverFailure';
import {NodeInfo} from '../../mesh/nodeInfo';
import type {NfcTag} from '../../platform/nfc/types';
import {pick} from '../../store/device/keep';
import {eventEmitter} from '../../utils/eventEmitter';
import {byteArray2HexString, macOfSerial} from '../../utils/hex';
import {LOG} from '../../utils/log';
import {setNfcWritedIrqForFw} from '../../utils/nfcReadiness';
import {Reason} from '../../utils/reason';
import {sleepMs} from '../../utils/timing';
import {chooseAddress, keepOrRelease, noteJoining, whileJoining} from '../claims/claimDevice';
import type {ClaimContext} from '../claims/context';
import {readBack} from '../claims/readBack';
import {checkPermission, claimRefusal, refusalTexts} from '../claims/refusals';
import {isRegistered, registerNode} from '../claims/registration';
import {type ClaimableRecord, readNfcDeviceInfoRecord, TagNotReady} from './deviceInfo';
import {MESH_INFO_BLOCK, meshInfoRecord} from './meshInfo';
import {writeVerified} from './sealed';

const log = LOG.extend('NFC');

const CLAIMING_MS = 3000;
const SERVER_MS = 9000;

export interface TagMessage {
  text: string;
  ms: number;
  isError?: boolean;
  /** takes all touches while it stands */
  isModal?: boolean;
}

/** Ends a claim with a word to the user. */
class Refusal extends Reason {
  constructor(
    text: string,
    readonly look: Omit<TagMessage, 'text'>,
  ) {
    super(text);
  }
}

const refuse = (text: string, ms = 2000) => new Refusal(text, {ms});
const fail = (text: string, ms = 2000) => new Refusal(text, {ms, isError: true});
/** Rejects with the same text, as this page shows it. */
const failing = <T>(work: Promise<T>): Promise<T> =>
  work.catch((failure) => {
    throw fail(reasonText(failure));
  });

async function readDevice(tag: NfcTag): Promise<ClaimableRecord> {
  try {
    const record = await readNfcDeviceInfoRecord(tag);
    if ('nodeInfo' in record && record.nodeInfo instanceof NodeInfo) return record;
    throw new Error('The tag has a factory record only.');
  } catch (failure) {
    log.warn('onDiscoverTag:', failure);
    throw fail(t('FailedPleaseTapTheDeviceAgain'), failure instanceof TagNotReady ? 3000 : 2000);
  }
}

function nodeOf({sn, hostPid, nodeInfo: {cpsData, deviceKey}}: ClaimableRecord, a: number): MeshNode {
  const info = NodeInfo.of(CompositionData.toBytes(cpsData), a, deviceKey);
  const m = macOfSerial(sn);
  return payload2Node({
    shortAddressHexAsName: config.shortAddressHexAsName,
    payload: {
      dhmKey: byteArray2HexString(deviceKey),
      elementCnt: info.elementCnt,
      nodeInfo: byteArray2HexString(info.toVCNodeInfo()),
      type: cpsData.pid,
    },
    data: {n: m, m, a, t: typeIndicateOldLight, p: {t: hostPid}},
  });
}

export interface TagOutcome {
  node?: MeshNode;
  /** The page goes on with the next tag. */
  isNextWelcome: boolean;
}

export interface TagClaimOptions extends ClaimContext {
  tell(message: TagMessage): void;
  /** how some pages differ */
  way?: {
    /** They say nothing while they are at work. */
    isQuiet?: boolean;
    /** The mesh takes any number of gateways, and flexible modules before them. */
    isUnlimited?: boolean;
    /** The device looks at its tag by itself. */
    leavesSignal?: boolean;
    /** What the server has of the device from an earlier mesh is deleted there. */
    forgetsOlder?: boolean;
    /** The server is asked for the whole mesh after each claim. */
    readsBack?: boolean;
  };
}

export function createTagClaim({tell, way = {}, ...context}: TagClaimOptions) {
  const {view, actions} = context;
  let isBusy = false;
  let isClosed = false;
  /** By MAC, those that were claimed here: a phone that is held on finds the same tag again. */
  const claimed = new Map<string, MeshNode>();
  const say = (message: TagMessage) => {
    if (!isClosed) tell(message);
  };

  /** From here on the device may join at any time: it must be on record before anything else can fail. */
  async function handOver(tag: NfcTag, node: MeshNode, mesh: MeshConfig): Promise<void> {
    await failing(noteJoining(actions, pick(node, ['n', 'm', 'a', 'i', 'k', 'e', 't', 'p']) as NodeChange));
    const record = await meshInfoRecord(tag, mesh.c_client_config, node.a);
    const isWritten = await writeVerified(tag, MESH_INFO_BLOCK, record);
    if (!isWritten || !(way.leavesSignal || (await setNfcWritedIrqForFw(tag)))) {
      log.warn('数据写入验证失败!');
      throw refuse(t('Fail'), 500);
    }
    const {
      n: name,
      m: macAddress,
      a: meshAddress,
      i: nodeInfo,
      k: dhmKey,
      e: elementCnt,
      t: type,
      p: particular,
    } = node;
    actions.addMeshNodesClaimed({
      name,
      macAddress,
      meshAddress,
      nodeInfo,
      dhmKey,
      elementCnt,
      type,
      particular,
      network: networkKey(mesh),
    });
    await failing(keepOrRelease(context, node, mesh));
  }

  /** To be called before the device is on record in its new mesh. */
  function olderRecord(macAddress: string): (() => Promise<unknown>) | undefined {
    const {ndata: meshs} = view().device;
    const {device: node, mesh} = getInfoOfDevice({meshs, macAddress}) ?? {};
    if (node?.id === undefined) return undefined;
    return () =>
      VorentaController.fetchDelNodes({
        networkId: mesh?.cloudId,
        nodeType: getModelIdStringType({node}),
        nodes: [node],
      }).catch((failure) => log.warn('fetchDelNodes', failure));
  }

  /** A member would leave its groups. One that the server does not know yet is claimed to its end. */
  function refuseMember(mac: string, mesh: MeshConfig): void {
    const {device: node} = getInfoOfDevice({meshs: [mesh], macAddress: mac}) ?? {};
    const owner = getMeshNameOfLightClaimed({mac, meshs: [mesh]});
    if (!node || !owner || (view().isCloudLogin && !isRegistered(context, mesh, node))) return;
    throw refuse(`${owner} ${t('MeshNetworkAlreadyOwnThisDeviceMaybeYouNeedDeleteItFirst')}`, 3000);
  }

  async function claim(tag: NfcTag): Promise<MeshNode> {
    if (!way.isQuiet) say({text: t('Claiming'), ms: CLAIMING_MS, isModal: true});
    const device = await readDevice(tag);
    const {cpsData} = device.nodeInfo;
    const type = cpsDataPid2Type({cpsDataPid: cpsData.pid, typeWhenScan: typeIndicateOldLight});
    const refusal = claimRefusal({t: type}, view());
    if (refusal && (refusal === 'gatewayNeedsLogin' || !way.isUnlimited)) throw refuse(refusalTexts[refusal]());
    const {isCloudLogin, mesh} = view();
    if (!mesh) throw new Reason(t('PleaseAddMeshFirst'));
    const mac = macOfSerial(device.sn);
    if (!way.forgetsOlder) {
      const known = claimed.get(mac);
      if (known) return known;
      refuseMember(mac, mesh);
    }
    if (isCloudLogin) await failing(checkPermission(mac));
    const address = await failing(chooseAddress(context, mac, cpsData.elements?.length));
    const node = nodeOf(device, address);
    const forgetOlder = way.forgetsOlder ? olderRecord(mac) : undefined;
    return whileJoining(context, async () => {
      await handOver(tag, node, mesh);
      if (!isCloudLogin) return node;
      await forgetOlder?.();
      return registerNode(context, node, mesh, 'AddDeviceOnServerFailedPleaseTryAgain', () => undefined);
    });
  }

  return {
    /** To be called for every tag. One that comes while another is being claimed is passed over. */
    async found(tag: NfcTag): Promise<TagOutcome | undefined> {
      if (isBusy || isClosed) return undefined;
      const {isCloudLogin, mesh} = view();
      if (!isCloudLogin && mesh?.createType !== 'offlineCreated') {
        say({text: t('ClaimDeviceInCurrentMeshNeedLoginFirst'), ms: 3000});
        return {isNextWelcome: false};
      }
      isBusy = true;
      // By then the device has its keys; the user reads what is waited for.
      const timer = setTimeout(
        () => isCloudLogin && !way.isQuiet && say({text: t('AccessingServer'), ms: SERVER_MS}),
        CLAIMING_MS,
      );
      try {
        const node = await claim(tag);
        claimed.set(node.m, node);
        say({text: t('ClaimSuccess'), ms: 1500});
        await sleepMs(200);
        if (isCloudLogin && (way.readsBack || node.id === undefined)) readBack(context);
        const isGateway = checkNodeIsGateway({node});
        if (isGateway) eventEmitter.emit('DeviceClaimedOneGateway', node.m);
        return {node, isNextWelcome: !isGateway};
      } catch (failure) {
        const look = failure instanceof Refusal ? failure.look : {ms: 3000, isError: true};
        if (!(failure instanceof Refusal)) log.warn('nfcWriteMeshInfo:', failure);
        say({text: reasonText(failure, undefined, 'FailedPleaseTapTheDeviceAgain'), ...look});
        return {isNextWelcome: true};
      } finally {
        clearTimeout(timer);
        isBusy = false;
      }
    },
    /** Nothing more is told; a claim that has begun goes on to its end. */
    close(): void {
      isClosed = true;
    },
  };
}
