import type {MeshModule} from '../common/meshModule';
import './builtInFirmware';
import {DaliMeshModule} from './dali';
import {LoRa} from './lora';
import {ChipBtSig2} from './sigMesh';

/** Drivers by the key that products name. */
export const meshModuleTable: Readonly<Record<string, MeshModule | undefined>> = {
  lora: LoRa,
  dali: DaliMeshModule,
  btsigChip: ChipBtSig2,
};
