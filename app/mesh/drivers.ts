// Puts the drivers in place. They come with the mesh standard and its ciphers, which no page has to wait for.

import './builtInFirmware';
import {DaliMeshModule} from './dali';
import {LoRa} from './lora';
import {meshModuleTable} from './meshModuleTable';
import {ChipBtSig2} from './sigMesh';

Object.assign(meshModuleTable, {lora: LoRa, dali: DaliMeshModule, btsigChip: ChipBtSig2});
