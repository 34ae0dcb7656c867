import {readFields, u32, writeFields} from '../../app/mesh/packets/fields';
import {deviceInfoLayout} from '../../app/runtime/tags/deviceInfo';
import {MESH_INFO_BLOCK, meshInfoLayout} from '../../app/runtime/tags/meshInfo';
import {lengthOf, open, seal} from '../../app/runtime/tags/sealed';
import {hexString2ByteArray} from '../../app/utils/hex';
import type {Building} from './building';
import {type Device, kindOf} from './device';
import type {TagMemory} from './doors/nfc';
import {compositionOf, nodeInfoFor} from './identity';
import {deviceKeyOf, settle} from './newDevice';

const BLOCK = 4;
const BLOCKS = 256;
const BUSY_REGISTER = 0xa2;
const WRITTEN_REGISTER = 0xe9;
const PHONE_HAS_WRITTEN = 0x10;
const PROTOCOL = 1;
/** what a flexible module says to drive */
const LIGHT = 1;

const textOf = (codes: number[]) => String.fromCharCode(...codes);

/** The tag in a device. Its chip is read like any other; the firmware looks at it when it is told to. */
export async function createTag(building: Building, device: Device): Promise<TagMemory> {
  const serial = device.mac.replaceAll(':', '');
  const tag = {id: `${serial}02E0`};
  const bytes = new Uint8Array(BLOCKS * BLOCK);
  const refuses = (of: Parameters<Building['strike']>[2]) => !!building.strike('refused', device, of);

  const complete = writeFields(deviceInfoLayout, {
    nfcClaimProtocolVer: PROTOCOL,
    hostPid: kindOf(device) === 'flexModule' ? LIGHT : device.type & 0xff,
    mac: hexString2ByteArray(serial),
    nodeInfo: nodeInfoFor(compositionOf(device), 0, deviceKeyOf(device)).toVCNodeInfo(),
  });
  const sealed = await seal(tag, device.wrongRecord ? new TextEncoder().encode(device.wrongRecord) : complete);
  bytes.set(lengthOf(sealed), BLOCK);
  bytes.set(sealed, 2 * BLOCK);

  /** The phone has written, and the firmware has not looked since. */
  let isNews = false;

  const openAt = async (start: number) => {
    const {length} = readFields({length: u32}, bytes.subarray(start));
    return open(tag, bytes.slice(start + BLOCK, start + BLOCK + length)).catch(() => undefined);
  };

  /** What the factory has written gives way to a complete record, unless it is of another device. */
  async function check() {
    const text = textOf((await openAt(BLOCK)) ?? []);
    device.wrongRecord = text.startsWith('{') && JSON.parse(text).sn !== serial ? text : undefined;
    building.touch();
  }

  /** Takes keys and address from the record that the phone has left; any other record changes nothing. */
  async function join() {
    isNews = false;
    const plain = await openAt(MESH_INFO_BLOCK * BLOCK);
    if (!plain) return;
    const {netKey, appKey, address} = readFields(meshInfoLayout, plain);
    settle(device, {netKey: textOf(netKey), appKey: textOf(appKey)}, address);
    building.touch();
  }

  return {
    ...tag,
    bytes,
    changed() {
      isNews = true;
    },
    async released() {
      if (!isNews) return;
      await check();
      await join();
    },
    outcome: (work) => (['refused', 'lost'] as const).find((kind) => building.strike(kind, device, work)),
    readRegister: (register) => Uint8Array.of(register === BUSY_REGISTER && refuses('tagAsk') ? 1 : 0),
    async writeRegister(register, [value]) {
      if (refuses('tagSignal')) throw new Error('The tag refused.');
      if (register === WRITTEN_REGISTER && value === PHONE_HAS_WRITTEN) await join();
    },
  };
}
