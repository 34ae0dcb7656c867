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

const chosen = {from: 'app' as keyof typeof otaFirmwareTable, index: 0};

/** The one that goes out next. */
export const chooseFirmware = (from: keyof typeof otaFirmwareTable, index = 0): void =>
  void Object.assign(chosen, {from, index});
export const chosenFirmware = () => otaFirmwareTable[chosen.from][chosen.index]?.source;
export const isOfPhone = () => chosen.from === 'fs';
