/** A firmware image and the node type that it is for. */
export interface FirmwareImage {
  type: number;
  source: Uint8Array;
}

/**
 * The images to choose from. `app` holds those that ship with the app, put here by the mesh room when it has deciphered
 * them; `fs` has one place, for a file picked on the phone.
 */
export const otaFirmwareTable: {app: FirmwareImage[]; fs: [FirmwareImage]} = {
  app: [],
  fs: [{type: 0, source: new Uint8Array()}],
};
