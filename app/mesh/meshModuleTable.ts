import type {MeshModule} from '../common/meshModule';
import './builtInFirmware';
import {LoRa} from './lora';
import {ChipBtSig2} from './sigMesh';

/** Drivers by the key that products name. */
export const meshModuleTable: Readonly<Record<string, MeshModule | undefined>> = {
  lora: LoRa,
  btsigChip: ChipBtSig2,
};
