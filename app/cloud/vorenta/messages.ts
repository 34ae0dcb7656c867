// Messages to the lamps, sensors and modules of the mesh, from the rows of the packet table.

import type {MeshCommand} from '../../common/meshModule';
import {type Given, type Layout, writeFields} from '../../mesh/packets/fields';
import {vorentaPackets} from '../../mesh/packets/vorenta';

type PacketName = keyof typeof vorentaPackets;
type RequestOf<N extends PacketName> = Given<(typeof vorentaPackets)[N]['request']>;

/** It goes out at once, in place of whatever the driver has waiting. */
export function messageTo<N extends PacketName>(meshAddress: number, name: N, values: RequestOf<N>): MeshCommand {
  const {opcode, request} = vorentaPackets[name];
  const valueArray = writeFields(request as Layout, values as Given<Layout>);
  return {opcode, meshAddress, valueArray, immediate: true};
}

/** It waits for its turn. */
export const queued = (message: MeshCommand): MeshCommand => ({...message, immediate: false});
