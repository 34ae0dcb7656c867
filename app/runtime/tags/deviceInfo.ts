// The record that tells which device a tag belongs to. Factories write a short one as JSON; the device puts a complete
// one in its place, from which it can be claimed.

import {NodeInfo} from '../../mesh/nodeInfo';
import {bytes, gap, type Layout, readFields, u8, u32} from '../../mesh/packets/fields';
import {nfc} from '../../platform/nfc';
import type {NfcTag} from '../../platform/nfc/types';
import {byteArray2HexString} from '../../utils/hex';
import {isNfcRwReadyForPhone} from '../../utils/nfcReadiness';
import {byteArrayToTextUtf8} from '../../utils/textBytes';
import {MESH_INFO_BLOCK} from './meshInfo';
import {lengthOf, open, SEAL_LENGTH, seal, writeVerified} from './sealed';

const LENGTH_BLOCK = 1;
const RECORD_BLOCK = 2;
const MOST_BYTES = (MESH_INFO_BLOCK - RECORD_BLOCK) * 4;

export const deviceInfoLayout = {
  nfcClaimProtocolVer: u8,
  /** product category of the host */
  hostPid: u8,
  reserved: gap(2),
  mac: bytes(6),
  nodeInfo: bytes(),
} satisfies Layout;

/** Up to the composition data, in bytes. */
const NODE_INFO_HEAD = 22;

interface FactoryRecord {
  model?: unknown;
  /** MAC without colons */
  sn?: unknown;
}

export interface ClaimableRecord {
  nfcClaimProtocolVer: number;
  hostPid: number;
  /** MAC as 12 upper-case hex digits */
  sn: string;
  nodeInfo: NodeInfo;
}

type NfcDeviceInfoRecord = FactoryRecord | ClaimableRecord;

/** The device's firmware is at work on the tag, or the tag has gone. */
export class TagNotReady extends Error {
  name = 'TagNotReady';
}

function factoryRecord(plain: number[]): FactoryRecord | undefined {
  try {
    const parsed: unknown = JSON.parse(byteArrayToTextUtf8(plain));
    return typeof parsed === 'object' && parsed ? parsed : undefined;
  } catch {
    return undefined;
  }
}

function claimableRecord(plain: number[]): ClaimableRecord {
  const {mac, nodeInfo: info, ...head} = readFields(deviceInfoLayout, plain);
  const nodeInfo = NodeInfo.from(info);
  if (info.length < NODE_INFO_HEAD + nodeInfo.cpsDataLen || !nodeInfo.cpsData.elements?.length) {
    throw new Error('The record of the tag is too short.');
  }
  return {nfcClaimProtocolVer: head.nfcClaimProtocolVer, hostPid: head.hostPid, sn: byteArray2HexString(mac), nodeInfo};
}

/** Rejects with `TagNotReady`, or with what is wrong with the record. */
export async function readNfcDeviceInfoRecord(tag: NfcTag): Promise<NfcDeviceInfoRecord> {
  if (!(await isNfcRwReadyForPhone(tag))) throw new TagNotReady();
  const {length} = readFields({length: u32}, await nfc.read(tag, LENGTH_BLOCK));
  if (length < SEAL_LENGTH || length > MOST_BYTES) throw new Error('The tag holds no record.');
  const plain = await open(tag, await nfc.read(tag, RECORD_BLOCK, length));
  return factoryRecord(plain) ?? claimableRecord(plain);
}

/** The length comes first: a record that was written in part does not open. */
export async function writeNfcDeviceInfoRecord(
  tag: NfcTag,
  plain: ArrayLike<number>,
): Promise<'written' | 'lengthFailed' | 'recordFailed'> {
  const sealed = await seal(tag, plain);
  if (sealed.length > MOST_BYTES) throw new RangeError('The record is too long for the tag.');
  if (!(await writeVerified(tag, LENGTH_BLOCK, lengthOf(sealed)))) return 'lengthFailed';
  return (await writeVerified(tag, RECORD_BLOCK, sealed)) ? 'written' : 'recordFailed';
}
