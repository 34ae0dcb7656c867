/*
 * Turns the light calls of the app into mesh commands, through the one `sendCommand` it is given.
 * The methods differ only in opcode, matching status and field layout; `set` puts these into the
 * argument order of `sendCommand`.
 */
import {meshOpcodes} from '../../../app/mesh/opcodes';
import {u8, u16, writeFields} from '../../../app/mesh/packets/fields';
import {sigStates, toWord} from '../answers/sig';
import type {createCommands} from './chipCommands';

const NO_TID = -1;

/** The light operations that the stack turns into messages of the standard models. */
export function createLights({sendCommand}: ReturnType<typeof createCommands>) {
  const set = (address: number, opcode: number, status: {opcode: number}, params: number[]) =>
    sendCommand(opcode, address, params, status.opcode, NO_TID, false);

  return {
    changePower: (address: number, onOff: number) =>
      set(address, meshOpcodes.G_ONOFF_SET, sigStates.onOff, writeFields({onOff: u8}, {onOff})),
    // Percent is scaled by `toWord` to fill the 16-bit field, as for the colour temperature.
    changeBrightness: (address: number, percent: number) =>
      set(address, meshOpcodes.G_LEVEL_SET, sigStates.level, writeFields({level: u16}, {level: toWord(percent)})),
    changeColorTemp: (address: number, percent: number) =>
      set(
        address,
        meshOpcodes.LIGHT_CTL_TEMP_SET,
        sigStates.temperature,
        writeFields({temperature: u16}, {temperature: toWord(percent)}),
      ),
    // Unlike the percentages, these three are written as they come, so callers pass them in the
    // units of the status layout.
    changeColor: (address: number, hue: number, saturation: number, lightness: number) =>
      set(
        address,
        meshOpcodes.LIGHT_HSL_SET,
        sigStates.color,
        writeFields(sigStates.color.layout, {hue, saturation, lightness}),
      ),
  };
}
