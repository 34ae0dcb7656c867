/*
 * Turns a vendor message of a light string into a record for the app. The opcode picks a reader
 * from a table, the reader takes the parameters apart by a packet layout, and the address of the
 * message is added at the end. A reader may give fields, an empty object for a message that is of
 * no interest, or undefined for one that makes no sense; of these, just the last is reported as
 * rubbish.
 */
import type {ParsedVendorResponse, RawVendorResponse} from '../../common/meshModule';
import {lightStringOpcodes as opcodes} from '../opcodes';
import {readWhole} from '../packets/fields';
import {bigDataScene, dataReports, lightStringPackets as packets} from '../packets/lightString';
import {reportRubbish} from '../rubbish';

type Fields = Omit<Partial<ParsedVendorResponse>, 'meshAddress'>;
/** Gives nothing for a message that makes no sense, such as one shorter than it says of itself. */
type Reader = (params: number[]) => Fields | undefined;

const FILES = 6;
const LOST_CHUNKS = 7;
const VERSION_REPORT = 1;

const readFiles: Reader = (params) => {
  const report = readWhole(dataReports.files, params);
  return report && {opcode: 'FILES_STATUS', fileType: report.fileType, files: report.files};
};

const readLostChunks: Reader = (params) => {
  const report = readWhole(dataReports.lostChunks, params);
  if (!report) return undefined;
  const {fileType, fileVersion, fileName, maxChunkLength, lostChunks} = report;
  return {opcode: 'LOST_CHUNKS_STATUS', fileType, fileVersion, fileName, maxChunkLength, lostChunks};
};

const readers: Record<number, Reader | undefined> = {
  // Some strings say nothing more than that they shine.
  [opcodes.VD_LIGHT_ONOFF_STATUS]: ([onOff]) => ({opcode: 'ONOFF_STATUS', isOnline: true, isOn: onOff !== 0}),
  [opcodes.VD_LIGHT_DATA_STATUS](params) {
    const [scene, kind] = params;
    // An empty message ends here too, as its first value is undefined, and so it is not reported.
    if (scene !== bigDataScene) return {};
    if (kind === FILES) return readFiles(params);
    return kind === LOST_CHUNKS ? readLostChunks(params) : {};
  },
  [opcodes.VD_LIGHT_SCENE_SYNC_STATUS](params) {
    // The time in the record is the clock of the phone at arrival, not something the string has
    // sent; scene 0 stands for no effect and gets 0.
    const report = readWhole(packets.syncSelect.reply, params);
    return (
      report && {
        opcode: 'SCENE_SYNC',
        isOnline: true,
        isOn: report.onOff !== 0,
        sceneID: report.scene,
        sceneSyncTime: report.scene ? Date.now() : 0,
      }
    );
  },
  [opcodes.VD_LIGHT_VERSION_STATUS](params) {
    const report = readWhole(packets.version.reply, params);
    // The `?.` lets a report that could not be read and one of another kind take the same way out.
    if (report?.kind !== VERSION_REPORT) return undefined;
    return {opcode: 'notificationDataGetVersion', version: String.fromCharCode(...report.version)};
  },
  [opcodes.VD_LIGHT_DEBUG_PRINT]: (params) => ({opcode: 'DEBUG_FW_PRINT', params}),
};

/** What light strings tell. A record without opcode says nothing. */
export function parseLightString(message: RawVendorResponse): Partial<ParsedVendorResponse> {
  const {opcode, meshAddress} = message;
  const read = readers[opcode];
  if (!read) return {};
  // Readers count on octets: a signed -1 becomes 255 here.
  const fields = read(message.params.map((value) => value & 0xff));
  if (!fields) reportRubbish(message);
  return fields ? {...fields, meshAddress} : {};
}
