/*
 * Plays the part of a light string: each message is read by its packet layout, changes the
 * string's state or the device's, and may give a reply. The exported table wraps the handlers so
 * that they run only for a device that has a string and does not refuse. A scene message whose
 * scene is `bigDataScene` goes on to a second table, picked by its speed. A file arrives through
 * that table in chunks, which gather in `string.chunks` until a save message joins them into
 * `string.files` or reports what is missing.
 */
import {effectOf} from '../../../app/common/scenes/effectTable';
import {lightStringOpcodes} from '../../../app/mesh/opcodes';
import {layoutOfForm} from '../../../app/mesh/packets/effects';
import {readFields, writeFields} from '../../../app/mesh/packets/fields';
import {
  type addressTail,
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

/** in a list of addresses: every string */
const EVERYBODY = 0xff;
const BLINKS_MS = 3000;

/** A message to all strings names those that are meant by their low bytes. */
const isMeant = ({membership}: Device, addresses: number[] | undefined) =>
  !addresses?.length || addresses.includes(EVERYBODY) || addresses.includes((membership?.address ?? 0) & 0xff);

/**
 * The list of addresses sits in the layout of the effect's form, so the form has to be known
 * before the list can be read. A scene without an entry or a form counts as meant for every
 * string.
 */
function isEffectMeant(device: Device, scene: number, params: number[]): boolean {
  const form = effectOf(scene)?.form;
  return !form || isMeant(device, readFields(layoutOfForm[form] as typeof addressTail, params).addresses);
}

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
      // The places are filled with null because flatMap skips holes, and unfilled places would not
      // be counted as lost on saving. With a count of 3 and a first chunk at index 1, the list
      // becomes [null, chunk, null].
      string.chunks = Array(chunksCount).fill(null);
    }
    string.chunks[chunksIndex] = chunk;
    return undefined;
  },
  2: (string, params, device) => {
    const {speed, addresses} = readFields(bigDataSteps.show, params);
    if (!isMeant(device, addresses)) return undefined;
    // The effect is kept raw from the third byte on. The speed comes from this step's own layout
    // and is not the number that chose the step.
    Object.assign(string, {scene: bigDataScene, speed, effect: params.slice(2)});
    device.isOn = true;
    return syncStatus(string, device);
  },
  4: (string, params, device) => {
    const {name, addresses} = readFields(bigDataSteps.remove, params);
    // Goes by name alone, so files of different types under one name all disappear; saving
    // compares the type too.
    if (isMeant(device, addresses)) string.files = string.files.filter((file) => file.name !== name);
    return undefined;
  },
  5: (string, params, device) => {
    const {fileType, addresses} = readFields(bigDataSteps.list, params);
    return isMeant(device, addresses) ? filesReport(string, fileType) : undefined;
  },
};

const answers: Record<number, StringAnswer> = {
  [packets.onOff.opcode]: (_, params, device) => {
    const {onOff, addresses} = readFields(packets.onOff.request, params);
    if (!isMeant(device, addresses)) return undefined;
    device.isOn = onOff !== 0;
    return onOffStatus(device);
  },
  [packets.postConnect.opcode]: (_string, _params, device) => onOffStatus(device),
  [packets.brightness.opcode]: (string, params) => {
    string.brightness = readFields(packets.brightness.request, params).level;
    return undefined;
  },
  [packets.scene.opcode]: (string, params, device) => {
    const {scene, speed, rest} = readFields(packets.scene.request, params);
    // The speed field is the number of a step here; one without an entry in `bigData` is dropped
    // in silence.
    if (scene === bigDataScene) return bigData[speed]?.(string, params, device);
    if (!isEffectMeant(device, scene, params)) return undefined;
    // Choosing a scene drops the bulbs being tried out, so a later edit starts again from
    // `custom`.
    Object.assign(string, {scene, speed, effect: rest, edited: undefined});
    Object.assign(device, {isOn: true, blinksUntil: undefined});
    return syncStatus(string, device);
  },
  [packets.saveData.opcode]: (string, params, device) => {
    const {fileType, fileVersion, name, maxChunkLength, addresses} = readFields(packets.saveData.request, params);
    if (!isMeant(device, addresses)) return undefined;
    // With chunks [a, null, c] this gives [1]: the report names that place alone, and the others
    // stay gathered for the next try.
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
    // Emptied so that the next file starts afresh; another save without new chunks is answered
    // with an empty list of lost ones.
    string.chunks = [];
    return filesReport(string, fileType);
  },
  // The address is noted by whichever string gets the message, but `syncStatus` lets only the node
  // that has it reply, now and after later scenes.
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
    // A sequence of 0 clears the stored place.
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
  // The first edit copies `custom` and later ones build on `edited`, each appending its items, so
  // `custom` is untouched until the edits are saved.
  [packets.customEdit.opcode]: (string, params, device) => {
    const {scene, speed, items} = readFields(packets.customEdit.request, params);
    // Bulbs that are not named stay as they are.
    Object.assign(string, {scene, speed, edited: [...(string.edited ?? string.custom ?? []), ...items]});
    device.isOn = true;
    return undefined;
  },
  // Without edits this keeps what was saved before. `edited` stays, so further edits go on from
  // it.
  [packets.customSave.opcode]: (string) => {
    string.custom = string.edited ?? string.custom;
    return undefined;
  },
  [packets.remind.opcode]: (_string, _params, device) => {
    device.blinksUntil = Date.now() + BLINKS_MS;
    return undefined;
  },
};

export const lightStringAnswers: Record<number, Answer> = Object.fromEntries(
  Object.entries(answers).map(([opcode, answer]): [string, Answer] => [
    opcode,
    (device, params, {isRefused}) => (device.string && !isRefused ? answer(device.string, params, device) : undefined),
  ]),
);
