import {lightStringOpcodes} from '../../../app/mesh/opcodes';
import {readFields, writeFields} from '../../../app/mesh/packets/fields';
import {
  bigDataScene,
  bigDataSteps,
  dataReports,
  lightStringPackets as packets,
} from '../../../app/mesh/packets/lightString';
import type {Device, LightString} from '../device';
import type {Answer, Reply} from './reply';

type StringAnswer = (string: LightString, params: number[], device: Device) => Reply | undefined;

const dataStatus = (params: number[]): Reply => ({opcode: lightStringOpcodes.VD_LIGHT_DATA_STATUS, params});

const onOffStatus = ({isOn}: Device): Reply => ({
  opcode: packets.onOff.replyOpcode,
  params: writeFields(packets.onOff.reply, {onOff: Number(isOn)}),
});

/** The node chosen for it tells what is shown. */
const syncStatus = ({syncAddress, scene}: LightString, {isOn, membership}: Device): Reply | undefined =>
  syncAddress === membership?.address
    ? {
        opcode: packets.syncSelect.replyOpcode,
        params: writeFields(packets.syncSelect.reply, {onOff: Number(isOn), scene}),
      }
    : undefined;

function filesReport({files}: LightString, fileType: number): Reply {
  const ofType = files.filter(({type}) => type === fileType);
  return dataStatus(writeFields(dataReports.files, {count: ofType.length, fileType, files: ofType}));
}

const bigData: Record<number, StringAnswer> = {
  0: (string, params) => {
    const {chunksCount, chunksIndex, lostRetry, chunk} = readFields(bigDataSteps.transfer, params);
    // A chunk that is there already, and is not sent once more, belongs to another file.
    if (string.chunks.length !== chunksCount || (!lostRetry && string.chunks[chunksIndex])) {
      string.chunks = Array(chunksCount).fill(null);
    }
    string.chunks[chunksIndex] = chunk;
    return undefined;
  },
  2: (string, params, device) => {
    const {speed, name} = readFields(bigDataSteps.show, params);
    Object.assign(string, {scene: bigDataScene, speed, effect: Array.from(name, (letter) => letter.charCodeAt(0))});
    return syncStatus(string, device);
  },
  4: (string, params) => {
    const {name} = readFields(bigDataSteps.remove, params);
    string.files = string.files.filter((file) => file.name !== name);
    return undefined;
  },
  5: (string, params) => filesReport(string, readFields(bigDataSteps.list, params).fileType),
};

const answers: Record<number, StringAnswer> = {
  [packets.onOff.opcode]: (_, params, device) => {
    const {onOff, addresses} = readFields(packets.onOff.request, params);
    const isMeant = !addresses?.length || addresses.includes(device.membership?.address ?? 0);
    if (isMeant) device.isOn = onOff !== 0;
    return isMeant ? onOffStatus(device) : undefined;
  },
  [packets.postConnect.opcode]: (_string, _params, device) => onOffStatus(device),
  [packets.brightness.opcode]: (string, params) => {
    string.brightness = readFields(packets.brightness.request, params).level;
    return undefined;
  },
  [packets.scene.opcode]: (string, params, device) => {
    const {scene, speed, rest} = readFields(packets.scene.request, params);
    if (scene === bigDataScene) return bigData[speed]?.(string, params, device);
    Object.assign(string, {scene, speed, effect: rest});
    device.isOn = true;
    return syncStatus(string, device);
  },
  [packets.saveData.opcode]: (string, params) => {
    const {fileType, fileVersion, name, maxChunkLength} = readFields(packets.saveData.request, params);
    const lostChunks = string.chunks.flatMap((chunk, index) => (chunk ? [] : [index]));
    if (!string.chunks.length || lostChunks.length) {
      return dataStatus(
        writeFields(dataReports.lostChunks, {
          fileType,
          fileVersion,
          fileName: name,
          maxChunkLength,
          // An empty list says that nothing has come.
          lostChunks: lostChunks.length === string.chunks.length ? [] : lostChunks,
        }),
      );
    }
    const content = string.chunks.flatMap((chunk) => chunk ?? []);
    string.files = [
      ...string.files.filter((file) => file.name !== name || file.type !== fileType),
      {
        type: fileType,
        version: fileVersion,
        name,
        content,
      },
    ];
    string.chunks = [];
    return filesReport(string, fileType);
  },
  [packets.syncSelect.opcode]: (string, params, device) => {
    string.syncAddress = readFields(packets.syncSelect.request, params).address;
    return syncStatus(string, device);
  },
  [packets.version.opcode]: (_string, _params, {version}) => ({
    opcode: packets.version.replyOpcode,
    params: writeFields(packets.version.reply, {kind: 1, version: [version.charCodeAt(0), version.charCodeAt(1)]}),
  }),
  [packets.cascade.opcode]: (string, params) => {
    const place = readFields(packets.cascade.request, params);
    string.cascade = place.cascadeSeq ? place : undefined;
    return undefined;
  },
  [packets.attributes.opcode]: (string, params) => {
    string.attributes = readFields(packets.attributes.request, params);
    return undefined;
  },
  [packets.bulbs.opcode]: (string, params) => {
    string.bulbs = readFields(packets.bulbs.request, params).bulbs;
    return undefined;
  },
  [packets.customEdit.opcode]: (string, params) => {
    const {scene, speed, items} = readFields(packets.customEdit.request, params);
    Object.assign(string, {scene, speed, effect: items});
    return undefined;
  },
  [packets.customSave.opcode]: (string) => {
    string.custom = string.effect;
    return undefined;
  },
};

export const lightStringAnswers: Record<number, Answer> = Object.fromEntries(
  Object.entries(answers).map(([opcode, answer]): [string, Answer] => [
    opcode,
    (device, params, {isRefused}) => (device.string && !isRefused ? answer(device.string, params, device) : undefined),
  ]),
);
