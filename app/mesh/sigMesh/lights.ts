/*
 * Turns wishes for power, brightness and colour into commands. The type of a node picks the way
 * for power and brightness: lamps go through the stack's own methods, light strings get packets
 * with levels bent by a gamma table. Several strings can also be told at once; such a message
 * carries a manner, through which nodes that are told something else can drop out of it.
 */
import type {MeshModule} from '../../common/meshModule';
import type {Message} from '../../platform/meshStack/types';
import {writeFields} from '../packets/fields';
import {lightStringPackets as packets} from '../packets/lightString';
import type {Core} from './core';
import {isLightString, messageToStrings, usualParVer} from './lightStringNodes';

const FULL = 0xffff;
/** Each string answers each time, and whoever has missed it says so when it is asked. */
const POWER_TIMES = 5;
/**
 * Scales 0..max to a 16-bit word: 180 of 360 gives 32767.5, cut to 32767. Nothing is clamped, so
 * value must not exceed max.
 */
const toWord = (value: number, max: number) => Math.trunc((FULL * value) / max);

export function lights({driver, stack}: Core) {
  /** The lowest ones would round to darkness. */
  const levelParams = (value: number) =>
    writeFields(packets.brightness.request, {level: driver.gamma[value] || Math.sign(value)});

  return {
    isOnline: (status: number) => status !== driver.NODE_STATUS_OFFLINE,
    isOn: (status: number) => status === driver.NODE_STATUS_ON,

    /** Lets a node, or the nodes of a group, show itself. */
    remind({meshAddress, immediate}: Parameters<MeshModule['remind']>[0]): void {
      driver.sendCommand({opcode: packets.remind.opcode, meshAddress, valueArray: [], immediate});
    },

    /** Unlike other commands it overtakes what waits, unless told otherwise. */
    async changePower({
      meshAddress,
      meshAddresses = [],
      value,
      type,
      parVer = usualParVer(driver),
      immediate = true,
    }: Parameters<MeshModule['changePower']>[0]): Promise<unknown> {
      // For a lamp only the address and the value count; the lists, parVer and immediate have no
      // effect.
      if (!isLightString(driver, type)) return stack.changePower(meshAddress, value);
      const {opcode, request, replyOpcode} = packets.onOff;
      // Undefined and an empty list differ: undefined leaves the list out, so the message is just
      // the on/off byte, while an empty list is written with a count of 0.
      const addresses = parVer === driver.PAR_VER_useAddressesInsteadOfGroup ? meshAddresses : undefined;
      return driver.sendCommandRsp({
        opcode,
        meshAddress,
        valueArray: writeFields(request, {onOff: value, addresses}),
        rspOpcode: replyOpcode,
        immediate,
      });
    },

    /** Light strings take a level of 0..255, the others percent. */
    changeBrightness({meshAddress, value, type, immediate = false}: Parameters<MeshModule['changeBrightness']>[0]) {
      if (!isLightString(driver, type)) {
        stack.changeBrightness(meshAddress, value);
        return;
      }
      // While this is false the level is dropped without an error, so the caller is not told.
      if (!driver.allowSceneCadence) return;
      driver.isSceneCadenceBusy = true;
      stack.sendCommand(
        packets.brightness.opcode,
        meshAddress,
        levelParams(value),
        driver.OPCODE_INVALID,
        -1,
        immediate,
        {
          topic: 'level',
          isUnanswered: true,
        },
      );
    },

    /** Sound frames do not hold it up, as somebody has pressed. */
    tellStrings(command: Parameters<NonNullable<MeshModule['tellStrings']>>[0]): unknown {
      const {addresses, isAgain} = command;
      const all = driver.defaultAllGroupAddress;
      // Takes a function and not a finished message, because the bytes are written anew when nodes
      // drop out: if [3, 4] were meant and 4 has since been told something else, write runs again
      // with [3].
      const say = (opcode: number, to: readonly number[], write: (meant: readonly number[]) => Message) => {
        const {address, params, manner} = messageToStrings(driver, to, write);
        return stack.sendCommand(opcode, address, params, driver.OPCODE_INVALID, -1, false, {...manner, isAgain});
      };
      if ('isOn' in command) {
        const {isOn} = command;
        const {opcode, request} = packets.onOff;
        const onOff = isOn ? driver.NODE_STATUS_ON : driver.NODE_STATUS_OFF;
        // Where something holds messages up, the answers alone take seconds.
        const times = stack.messageMs?.() ? 1 : POWER_TIMES;
        // The message goes to the group of all, and the list in its params says who is meant.
        return say(opcode, addresses, (meant) => ({
          address: all,
          params: writeFields(request, {onOff, addresses: [...meant]}),
          manner: {topic: 'power', isOn, meant, times},
        }));
      }
      // A level names nobody.
      const params = levelParams(command.level);
      // The first address becomes the target and the rest travel in the manner: [3, 4, 7] gives
      // address 3 and alsoTo [4, 7]. An empty list goes to everybody.
      const dim = (to: readonly number[]) =>
        say(packets.brightness.opcode, to, ([address = all, ...alsoTo]) => ({
          address,
          params,
          manner: {topic: 'level', alsoTo},
        }));
      // A stack that works in turn gets one message for all addresses. Otherwise each address gets
      // its own, and then there is no single result to return.
      if (stack.inTurn || addresses.length < 2) return dim(addresses);
      for (const address of addresses) dim([address]);
      return undefined;
    },

    changeColorTemp: ({meshAddress, value}: Parameters<MeshModule['changeColorTemp']>[0]) =>
      stack.changeColorTemp(meshAddress, value),

    changeColor: ({meshAddress, hue = 0, saturation = 0, value}: Parameters<MeshModule['changeColor']>[0]) =>
      stack.changeColor(
        meshAddress,
        toWord(hue, driver.HUE_MAX),
        toWord(saturation, driver.SATURATION_MAX),
        toWord(value, driver.BRIGHTNESS_MAX),
      ),
  };
}
