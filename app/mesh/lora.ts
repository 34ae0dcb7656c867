import {groupNumbers} from '../common/busNodes';
import {createBusDriver} from './busDriver';

/** LoRa lamps are reached through their gateway. The phone accepts every command for them and sends none. */
export const {driver: LoRa} = createBusDriver({
  MESH_ADDRESS_MIN: 0,
  MESH_ADDRESS_MAX: 32767,
  GROUP_ADDRESS_MIN: groupNumbers.lora[0],
  GROUP_ADDRESS_MAX: groupNumbers.lora[1],
});
