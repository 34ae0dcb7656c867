// The network layer: who speaks to whom, hidden from everybody without the key of the network.

import {concatBytes} from '@noble/ciphers/utils.js';
import {ciphers} from '../../platform/ciphers';
import {u16be, u24be, u32be, writeFields} from '../packets/fields';
import {aesBlock, type NetworkKeys} from './derive';

export const isUnicast = (address: number) => address > 0 && address < 0x8000;

export interface NetworkPdu {
  /** Control messages carry a longer check value, and are not for the access layer. */
  isControl: boolean;
  ttl: number;
  seq: number;
  src: number;
  dst: number;
  /** IV index that it was secured with */
  ivIndex: number;
  transport: Uint8Array;
}

const HEADER = 7;
const CONTROL = 0x80;
const MIC = {control: 8, access: 4};
/** Shorter ones hold no transport layer at all. */
const SHORTEST = HEADER + 2 + 1 + MIC.access;

/** `proxy`: between a phone and the node that it is linked to, never passed on */
export type Bearer = 'network' | 'proxy';

const flagsOf = ({isControl, ttl}: Pick<NetworkPdu, 'isControl' | 'ttl'>) => (isControl ? CONTROL : 0) | ttl;

function nonceOf({seq, src, ivIndex, ...pdu}: NetworkPdu, bearer: Bearer): Uint8Array {
  const head = bearer === 'network' ? [0, flagsOf(pdu)] : [3, 0];
  const layout = {seq: u24be, src: u16be, pad: u16be, ivIndex: u32be};
  return Uint8Array.from([...head, ...writeFields(layout, {seq, src, pad: 0, ivIndex})]);
}

/** Hides flags, number and sender, or shows them again. */
function hide(header: Uint8Array, sealed: Uint8Array, ivIndex: number, {privacyKey}: NetworkKeys): Uint8Array {
  const random = sealed.subarray(0, 7);
  const block = concatBytes(new Uint8Array(5), Uint8Array.from(writeFields({ivIndex: u32be}, {ivIndex})), random);
  const pecb = aesBlock(privacyKey, block);
  return header.map((byte, i) => byte ^ pecb[i]);
}

export function sealNetwork(pdu: NetworkPdu, keys: NetworkKeys, bearer: Bearer = 'network'): Uint8Array {
  const {seq, src, dst, ivIndex, transport, isControl} = pdu;
  const {data, tag = new Uint8Array(0)} = ciphers.encrypt(
    {
      algorithm: 'aes-128-ccm',
      key: keys.encryptionKey,
      iv: nonceOf(pdu, bearer),
      authTagLength: isControl ? MIC.control : MIC.access,
    },
    concatBytes(Uint8Array.from(writeFields({dst: u16be}, {dst})), transport),
  );
  const sealed = concatBytes(data, tag);
  const header = Uint8Array.from([flagsOf(pdu), ...writeFields({seq: u24be, src: u16be}, {seq, src})]);
  return concatBytes(Uint8Array.of(((ivIndex & 1) << 7) | keys.nid), hide(header, sealed, ivIndex, keys), sealed);
}

/**
 * Nothing for what is foreign, damaged or made up. `ivIndex`: the one in use; a PDU may still have been secured with the
 * one before, which its first bit tells.
 */
export function openNetwork(
  data: Uint8Array,
  keys: NetworkKeys,
  ivIndex: number,
  bearer: Bearer = 'network',
): NetworkPdu | undefined {
  if (data.length < SHORTEST || (data[0] & 0x7f) !== keys.nid) return undefined;
  const usedIndex = (ivIndex & 1) === data[0] >> 7 ? ivIndex : ivIndex - 1;
  if (usedIndex < 0) return undefined;
  const sealed = data.subarray(HEADER);
  const [flags, s0, s1, s2, from0, from1] = hide(data.subarray(1, HEADER), sealed, usedIndex, keys);
  const isControl = flags >= CONTROL;
  const head = {
    isControl,
    ttl: flags & 0x7f,
    seq: (s0 << 16) | (s1 << 8) | s2,
    src: (from0 << 8) | from1,
    ivIndex: usedIndex,
  };
  const micLength = isControl ? MIC.control : MIC.access;
  if (sealed.length < 2 + 1 + micLength) return undefined;
  const end = sealed.length - micLength;
  try {
    const plain = ciphers.decrypt(
      {
        algorithm: 'aes-128-ccm',
        key: keys.encryptionKey,
        iv: nonceOf({...head, dst: 0, transport: data}, bearer),
        authTagLength: micLength,
      },
      sealed.subarray(0, end),
      sealed.subarray(end),
    );
    return {...head, dst: (plain[0] << 8) | plain[1], transport: plain.subarray(2)};
  } catch {
    return undefined;
  }
}
