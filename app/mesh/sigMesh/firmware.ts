import type {MeshModule} from '../../common/meshModule';
import {byteArray2HexString, hexString2ByteArray} from '../../utils/hex';
import {isFirmwareOf} from '../driverConstants';
import {meshOpcodes} from '../opcodes';
import {writeFields} from '../packets/fields';
import {lightStringPackets as packets} from '../packets/lightString';
import type {Core} from './core';

// Places in the bytes of the node info, each with a digit beyond which the text must reach to hold it.
const PRODUCT_ID = {at: 24, digits: 52};
const VERSION = {at: 26, digits: 56};

function withBytes(nodeInfo: string, {at, digits}: typeof VERSION, replacement: number[]): string {
  if (nodeInfo.length <= digits) return nodeInfo;
  const bytes = hexString2ByteArray(nodeInfo);
  bytes.splice(at, replacement.length, ...replacement);
  return byteArray2HexString(bytes);
}

/** Versions of firmware, and how a node gets another one. */
export function firmware({driver, stack}: Core) {
  return {
    getNodeInfoWithNewType: ({nodeInfo = '', newType = 0xa5a5}: {nodeInfo?: string; newType?: number}) =>
      withBytes(nodeInfo, PRODUCT_ID, [newType & 0xff, newType >> 8]),
    getFwVerInNodeInfo({nodeInfo = ''}: {nodeInfo?: string}): string {
      // Asked of every node at the start.
      const [first = 0, second = 0] = hexString2ByteArray(nodeInfo.slice(2 * VERSION.at, 2 * VERSION.at + 4));
      return String.fromCharCode(first, second);
    },
    getNodeInfoWithNewFwVer: ({nodeInfo = '', newFwVer = ''}: {nodeInfo?: string; newFwVer?: string}) =>
      newFwVer.length === 2 ? withBytes(nodeInfo, VERSION, [newFwVer.charCodeAt(0), newFwVer.charCodeAt(1)]) : nodeInfo,

    /** Answers come as events. */
    getFirmwareVersion({
      meshAddress = driver.defaultAllGroupAddress,
      immediate = false,
    }: Parameters<MeshModule['getFirmwareVersion']>[0]): void {
      if (driver.canMeshOta) {
        const {FIRMWARE_UPDATE_INFORMATION_GET: opcode, FIRMWARE_UPDATE_INFORMATION_STATUS: answer} = meshOpcodes;
        // from the first image, one at most
        stack.sendCommand(opcode, meshAddress, [0, 1], answer, -1, immediate);
        return;
      }
      const {opcode, request, replyOpcode: rspOpcode} = packets.version;
      driver
        .sendCommandRsp({opcode, meshAddress, valueArray: writeFields(request, {}), rspOpcode, immediate})
        .catch(() => undefined);
    },
    /** Versions of test firmware begin with a small letter. */
    isTestFw: ({fwVer}: {fwVer: string}) => /^[a-z]/.test(fwVer),
    isValidFirmware: isFirmwareOf(0x26, 0x56),

    /** To one node over its own connection, or to several through the mesh. */
    startOta: ({mac = '', meshAddresses, firmware: image}: Parameters<MeshModule['startOta']>[0]) =>
      meshAddresses ? stack.startMeshOTA(meshAddresses, image) : stack.startOta(mac, image),
    stopMeshOta: () => stack.stopMeshOTA(),
    // The stack keeps its updates going by itself.
    getOtaState: () => undefined,
    setOtaMode: () => undefined,
    pauseMeshOta: () => undefined,
    continueMeshOta: () => undefined,

    getTypeFromUuid: <T extends number | string>(id: T) => id,
  };
}
