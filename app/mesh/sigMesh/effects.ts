/*
 * Shows scenes on nodes: light strings get a message built from the whole command, other nodes the
 * standard recall of a scene. changeScene holds back sound frames, names the reporting string,
 * builds the message and then either collects it or sends it: at once, in the queue, or with a
 * wait for the answer. Its state lies on the driver: the collected list, the last string chosen
 * and the flag that lets sound frames go on. Collecting runs from startCreateScenePar to
 * stopCreateScenePar, which returns the file.
 */
import type {MeshModule} from '../../common/meshModule';
import type {SceneCommand} from '../../common/sceneCommand';
import type {Manner} from '../../platform/meshStack/types';
import {sleepMs} from '../../utils/timing';
import {lightStringOpcodes, meshOpcodes} from '../opcodes';
import {writeFields} from '../packets/fields';
import {displaySettings, lightStringPackets as packets} from '../packets/lightString';
import {ledFilterBurnGreen} from './bulbColors';
import {holdCadence} from './cadence';
import type {Core} from './core';
import {type EffectMessage, toEffectMessage} from './effectMessages';
import {isLightString, messageToStrings, usualParVer} from './lightStringNodes';
import {arrayList2Data} from './sceneList';

const NO_TID = -1;
/** where the standard message has its transaction id */
const RECALL_TID = 2;
/** A sound frame before that would disturb the new effect. */
const EFFECT_STARTS_IN_TURNS = 3;

/** Effects: on light strings by messages of their own, on other nodes as scenes that they keep. */
export function effects({driver, stack}: Core) {
  // Goes straight to the stack, past the queue of driver.sendCommand.
  const sendAtOnce = (
    opcode: number,
    meshAddress: number,
    params: number[],
    immediate = false,
    {tid = NO_TID, ...manner}: {tid?: number} & Manner = {},
  ) => stack.sendCommand(opcode, meshAddress, params, driver.OPCODE_INVALID, tid, immediate, manner);

  async function send(message: EffectMessage, command: SceneCommand) {
    const {meshAddress, meshAddresses, immediate, relayTimes, retryCnt, colorSequence, times} = command;
    const {opcode = lightStringOpcodes.VD_LIGHT_SCENE_SET, params: valueArray, by} = message;
    if (by === 'queue') await driver.sendCommand({opcode, meshAddress, valueArray, immediate, isOnce: !times, times});
    else if (by === 'answer') {
      const rspOpcode = packets.saveData.replyOpcode;
      await driver.sendCommandRsp({opcode, meshAddress, valueArray, rspOpcode, relayTimes, retryCnt, immediate});
    } else {
      // Of the effects for the same strings only the newest matters; some come in several messages.
      const isWhole = message.isCollected && colorSequence === undefined;
      const manner = {topic: 'effect', isOn: true, isUnanswered: true, meant: meshAddresses};
      const isNaming = (command.parVer ?? usualParVer(driver)) === driver.PAR_VER_useAddressesInsteadOfGroup;
      // Only a whole effect that names its strings and goes to the group of all needs
      // messageToStrings. One with a colorSequence is sent without a manner, so that its parts are
      // not taken for rival effects.
      if (!isWhole || !isNaming || meshAddress !== driver.defaultAllGroupAddress) {
        sendAtOnce(opcode, meshAddress, valueArray, immediate, isWhole ? manner : undefined);
        return;
      }
      // The callback builds the message again for the strings it is handed, so that the addresses
      // in the parameters agree with those in meant.
      const whole = messageToStrings(driver, meshAddresses ?? [], (meant) => ({
        address: meshAddress,
        params: toEffectMessage(driver, {...command, meshAddresses: [...meant]})?.params ?? valueArray,
        manner: {...manner, meant},
      }));
      sendAtOnce(opcode, meshAddress, valueArray, immediate, whole.manner);
    }
  }

  /** The string that is chosen reports what is shown. */
  async function selectNodeToResponseSceneId({
    sceneSyncMeshAddress: address,
    immediate,
  }: {
    sceneSyncMeshAddress?: number;
    immediate?: boolean;
  }): Promise<void> {
    if (!driver.needSceneSync || address === undefined || address === driver.lastSceneSyncMeshAddress) return;
    driver.lastSceneSyncMeshAddress = address;
    const {opcode, request} = packets.syncSelect;
    sendAtOnce(opcode, driver.defaultAllGroupAddress, writeFields(request, {address}), immediate);
  }

  return {
    ledFilterBurnGreen,
    selectNodeToResponseSceneId,

    /** While scenes are collected it ends before it returns. Fails when nobody answers that a file is saved. */
    async changeScene(command: SceneCommand): Promise<void> {
      const {meshAddress, scene, type, immediate, isEditingCustom, sceneSyncMeshAddress} = command;
      // An await here while scenes are collected would let stopCreateScenePar run before the push,
      // and the file would lack the scene.
      if (driver.isSceneCadenceBusy && !driver.isCreatingSceneParList) await holdCadence(driver);

      const isString = isLightString(driver, type);
      // There is no await inside selectNodeToResponseSceneId, so its message goes out before the
      // effect although its promise is not awaited.
      if (isString && !isEditingCustom) void selectNodeToResponseSceneId({sceneSyncMeshAddress});
      const message = isString ? toEffectMessage(driver, command) : undefined;
      // Edits of a custom effect and the file steps that are not collected go out even while a
      // list is being made.
      if (message?.isCollected && driver.isCreatingSceneParList) {
        driver.sceneParList.push(message.params);
        return;
      }
      if (message) await send(message, command);
      else sendAtOnce(meshOpcodes.SCENE_RECALL, meshAddress, [scene], immediate, {tid: RECALL_TID});
      // With turns of 240 ms that is 720 ms, after which sound frames may go on.
      if (!driver.allowSceneCadence) await sleepMs(EFFECT_STARTS_IN_TURNS * driver.DELAY_MS_COMMAND);
      driver.allowSceneCadence = true;
    },

    saveCustomScene({meshAddress, immediate}: Parameters<NonNullable<MeshModule['saveCustomScene']>>[0]): void {
      sendAtOnce(packets.customSave.opcode, meshAddress, [], immediate);
    },

    setScene2d({
      meshAddress = driver.defaultAllGroupAddress,
      meshAddresses = [],
      scene = 11,
      isScene2d = true,
      parVer = usualParVer(driver),
      immediate,
    }: {
      meshAddress?: number;
      meshAddresses?: number[];
      scene?: number;
      isScene2d?: boolean;
      parVer?: number;
      immediate?: boolean;
    }): void {
      // An empty list is still written under this parVer; under another one the field stays out.
      const addresses = parVer === driver.PAR_VER_useAddressesInsteadOfGroup ? meshAddresses : undefined;
      const valueArray = writeFields(displaySettings.flat, {scene, isFlat: Number(isScene2d), addresses});
      driver.sendCommand({opcode: lightStringOpcodes.VD_LIGHT_DISPLAY_SET, meshAddress, valueArray, immediate});
    },

    startCreateScenePar(): void {
      driver.sceneParList = [];
      driver.isCreatingSceneParList = true;
    },
    stopCreateScenePar(): number[] {
      driver.isCreatingSceneParList = false;
      // Two scenes of 12 and 16 bytes give a head of 10 bytes and then the 28 bytes themselves;
      // without scenes the file is 0, 0.
      const file = arrayList2Data(driver.sceneParList);
      driver.sceneParList = [];
      return file;
    },
    arrayList2Data,
  };
}
