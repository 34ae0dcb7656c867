// Devices that the server names, as records of the phone.

import type {
  CloudGateway,
  CloudLight,
  CloudMobile,
  CloudNetwork,
  CloudSensor,
  CloudStaticInfo,
} from '../../common/cloudRecords';
import {modelType, typeIndicateOldGateway, typeIndicateOldLight, typeIndicateUnknown} from '../../common/models';
import {defaultChnCfg} from '../../common/newGroup';
import {checkNodeIsFlexModule, cpsDataPid2Type, flexModuleDeviceType} from '../../common/nodeKinds';
import type {MeshNode} from '../../common/records';
import {moduleStatus} from '../../common/status';
import {settings} from '../../configs/settings';
import {hexString2ByteArray, macOfSerial} from '../../utils/hex';
import {padArrayToLength} from '../../utils/lists';
import {asInteger, asRecords, asText} from './input';
import {defined} from './keep';

const {valid, invalid} = moduleStatus.virtualScreen;

/** Stand in for devices whose node info the server lacks: address 2 or 43, one element, product id 1. */
const placeholderOfNode = `02000100${settings.defaultDeviceKey}1800E502010001000002030000000301000000100210E5020001`;
const placeholderOfGateway = `2B000100${settings.defaultGatewayDeviceKey}1400E50201000100FF000300000001010000E5020001`;

/** Up to the product id, in bytes: address 2, elements 1, reserved 1, device key 16, length 2, company 2, product 2. */
const SHORTEST_NODE_INFO = 26;

type Keys = Pick<MeshNode, 'k' | 'e' | 'i' | 'if'>;

/** What identifies a device in the mesh, and the product id of its composition data. */
function keysIn(nodeInfo: unknown, isPlaceholder = false): (Keys & {pid: number}) | undefined {
  const i = asText(nodeInfo);
  if (i.length < 2 * SHORTEST_NODE_INFO) return undefined;
  const bytes = hexString2ByteArray(i.slice(0, 2 * SHORTEST_NODE_INFO));
  return {k: i.slice(8, 40), e: bytes[2] || 1, i, if: isPlaceholder ? 1 : 0, pid: bytes[24] | (bytes[25] << 8)};
}

/** The device key, when it is told. */
export const keyIn = (nodeInfo: unknown): string | undefined => keysIn(nodeInfo)?.k;

/** The server's node info; else what the phone knows, which may be the only place that holds the device key. */
const keysOf = (nodeInfo: unknown, known: MeshNode | undefined, placeholder: string) =>
  keysIn(nodeInfo) ??
  (known?.if ? undefined : (keysIn(known?.i) ?? keyAlone(known))) ??
  (keysIn(placeholder, true) as Keys & {pid: number});

/** Of a device whose claim did not come to its end. */
const keyAlone = (known: MeshNode | undefined): (Keys & {pid: number}) | undefined =>
  known?.k ? {k: known.k, e: known.e, i: known.i, if: 0, pid: known.t} : undefined;

const versionsOf = (staticInfo: CloudStaticInfo | undefined) =>
  asRecords<{type: string; model: string}>(staticInfo?.version);
const modelOf = (staticInfo: CloudStaticInfo | undefined, part: 'BASE' | 'COMPONENT') =>
  modelType(versionsOf(staticInfo).find(({type}) => type === part)?.model);

/** Composition data of early devices names no model; their static information may. */
const namesNoModel = (type: number, marker: number) => type === marker || type === 1;

/** What a row leaves out is as it was. */
const identity = (device: Partial<CloudSensor>, network: CloudNetwork, before?: MeshNode) => ({
  id: device.id ?? before?.id,
  sn: device.sn ?? before?.sn,
  n: asText(device.name) || before?.n || macOfRow(device),
  m: macOfRow(device),
  a: asInteger(device.unicastAddress) || (before?.a ?? 0),
  mid: network.id,
  mn: network.name,
  s: valid.val as number,
});

/** The serial number of a device is its MAC without the colons. */
export const macOfRow = ({macAddress, sn}: Partial<CloudSensor>): string =>
  asText(macAddress) || macOfSerial(asText(sn));

interface Known {
  network: CloudNetwork;
  /** a record that exists only on this phone: its levels and groups stay */
  local?: MeshNode;
  /** the record from an earlier answer */
  earlier?: MeshNode;
}

export function nodeOfLight(light: Partial<CloudLight>, {network, local, earlier}: Known): MeshNode {
  const {pid, ...keys} = keysOf(light.nodeInfo, local ?? earlier, placeholderOfNode);
  const typeByPid =
    local && !light.nodeInfo ? local.t : cpsDataPid2Type({cpsDataPid: pid, typeWhenScan: typeIndicateOldLight});
  const model = namesNoModel(typeByPid, typeIndicateOldLight) ? modelOf(light.staticInfo, 'BASE') : undefined;
  const t = model ?? typeByPid;
  const isFlexModule = checkNodeIsFlexModule({node: {t}});
  const kind = isFlexModule && light.deviceType ? flexModuleDeviceType[light.deviceType] : undefined;
  const {chn, chnMaxLimit, chnSumLimit} = {...defaultChnCfg(), ...defined({...light.chnCfg})};
  const shares = local?.cl ?? chn;
  const c = (local?.c || light.profileCfg?.channel) ?? (isFlexModule ? shares.length : null);
  // The server may not know how many channels there are; a lamp obeys only who does.
  const fitted = (list: number[]) => (c ? padArrayToLength({arr: list, targetLength: c, fillValue: 100}) : list);
  const sumLimit = local?.cs ?? chnSumLimit;
  return defined({
    ...local,
    ...identity(light, network, local ?? earlier),
    ...keys,
    t,
    l: local?.l ?? (light.level === undefined ? 100 : asInteger(light.level)),
    c,
    cl: fitted(shares),
    cm: fitted(local?.cm ?? chnMaxLimit),
    cs: c ? Math.min(sumLimit, c * 100) : sumLimit,
    d: light.transitionTime ?? null,
    p: {...local?.p, ...(kind && {t: kind})},
    g: local?.g ?? [],
  });
}

export function nodeOfSensor(sensor: Partial<CloudSensor>, {network, local, earlier}: Known): MeshNode {
  const {pid, ...keys} = keysOf(sensor.nodeInfo, local ?? earlier, placeholderOfNode);
  return defined({
    ...local,
    ...identity(sensor, network, local ?? earlier),
    ...keys,
    t: local && !sensor.nodeInfo ? local.t : cpsDataPid2Type({cpsDataPid: pid, typeWhenScan: typeIndicateUnknown}),
    p: local?.p ?? {},
    g: local?.g ?? [],
  });
}

const MAC_OF_NOBODY = 'A5:5A:F0:0B:A4:A5';

/** Some gateways are known by their serial number alone. */
export const macOfGateway = (gateway: Partial<CloudGateway>): string => macOfRow(gateway) || MAC_OF_NOBODY;

export function nodeOfGateway(gateway: Partial<CloudGateway>, {network, earlier}: Known): MeshNode {
  const {pid, ...keys} = keysOf(gateway.nodeInfo, earlier, placeholderOfGateway);
  const {staticInfo} = gateway;
  // A gateway of two parts is told by the second.
  const part = versionsOf(staticInfo).length === 2 ? 'COMPONENT' : 'BASE';
  const typeByPid = cpsDataPid2Type({cpsDataPid: pid, typeWhenScan: typeIndicateOldGateway});
  const {chn: cl, chnMaxLimit: cm, chnSumLimit: cs} = defaultChnCfg();
  return defined({
    ...identity(gateway, network, earlier),
    m: macOfGateway(gateway),
    ...keys,
    t: (namesNoModel(typeByPid, typeIndicateOldGateway) ? modelOf(staticInfo, part) : undefined) ?? typeByPid,
    l: 100,
    cl,
    cm,
    cs,
    // The server learns it when the gateway has reported for the first time.
    p: defined({t: modelOf(staticInfo, 'BASE') ?? earlier?.p?.t}),
    g: [],
  });
}

const PHONE = 1949;

export const nodeOfPhone = (phone: Partial<CloudMobile>, network: CloudNetwork): MeshNode =>
  defined({
    ...identity(phone, network),
    s: phone.isValid ? valid.val : invalid.val,
    k: '',
    e: 1,
    i: '',
    if: 1,
    t: PHONE,
    p: {},
    g: [],
  });
