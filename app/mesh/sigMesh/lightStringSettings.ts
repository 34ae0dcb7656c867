/*
 * Turns settings into byte messages for light strings. Each method fills in what the caller leaves
 * out, gathers the address and urgency in the rest object, and passes both with a packet layout to
 * one shared function, which hands the bytes straight to the stack and names no reply to wait for.
 */
import type {MeshModule} from '../../common/meshModule';
import {type Given, type Layout, writeFields} from '../packets/fields';
import {lightStringPackets as packets} from '../packets/lightString';
import type {Core} from './core';

/** What light strings keep in their flash: their place in a picture that several show, and what bulbs they have. */
export function lightStringSettings({driver, stack}: Core) {
  const write = <L extends Layout>(
    {opcode, request}: {opcode: number; request: L},
    {meshAddress, immediate = false}: {meshAddress: number; immediate?: boolean},
    values: Given<L>,
  ) => stack.sendCommand(opcode, meshAddress, writeFields(request, values), driver.OPCODE_INVALID, -1, immediate);

  return {
    // The defaults fit together: 4 nodes with 96 bulbs each make the 384 of the group.
    cascadeLightStringGroup({
      cascadeSeq = 1,
      groupNodes = 4,
      groupBulbs = 384,
      bulbOffset = 0,
      largestBulbs = 96,
      groupWidth = 0,
      groupHeight = 0,
      nodeX = 0,
      nodeY = 0,
      nodeWidth = 0,
      nodeHeight = 0,
      largestWidth = 0,
      largestHeight = 0,
      ...to
    }: Parameters<MeshModule['cascadeLightStringGroup']>[0]): unknown {
      return write(packets.cascade, to, {
        cascadeSeq,
        groupNodes,
        groupBulbs,
        bulbOffset,
        largestBulbs,
        groupWidth,
        groupHeight,
        nodeX,
        nodeY,
        nodeWidth,
        nodeHeight,
        largestWidth,
        largestHeight,
      });
    },

    // Writes the whole set each time: what is left out is sent as its default, not as what the
    // string has now. A call with just rgbSequence therefore also sends 96 bulbs, while
    // flashWriteAttrByUser sends the number of bulbs alone.
    flashWriteAttr({
      timeSequence = 1,
      nodeBulbs = 96,
      collideCenter = 40,
      flagPercent = 100,
      gamma_enable = 0,
      rgbSequence = 'rgb',
      ...to
    }: Parameters<MeshModule['flashWriteAttr']>[0]): void {
      // The number of bulbs is split over two bytes that are not neighbours: 1000 is 0x03e8, so
      // bulbsLow carries 0xe8 and bulbsHigh 3.
      write(packets.attributes, to, {
        bulbsLow: nodeBulbs,
        timeSequence,
        collideCenter,
        flagPercent,
        gamma: gamma_enable,
        bulbsHigh: nodeBulbs >> 8,
        colorOrder: driver.rgbSequence[rgbSequence] ?? 1,
      });
    },

    flashWriteAttrByUser({
      nodeBulbs = 96,
      ...to
    }: Parameters<NonNullable<MeshModule['flashWriteAttrByUser']>>[0]): void {
      write(packets.bulbs, to, {bulbs: nodeBulbs});
    },
  };
}
