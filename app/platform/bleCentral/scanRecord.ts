/** Parts of an advertisement that hold a message or a beacon of a Bluetooth mesh. */
export const MESH_MESSAGE = 0x2a;
export const MESH_BEACON = 0x2b;

/** The first part of this type. Each begins with its length, that of the type included. */
export function partOf(record: Uint8Array, type: number): Uint8Array | undefined {
  for (let at = 0; record[at]; at += record[at] + 1) {
    if (record[at + 1] === type) return record.subarray(at + 2, at + 1 + record[at]);
  }
  return undefined;
}
