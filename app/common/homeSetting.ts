import {config} from '../configs/config';
import {newAllGroup} from './newGroup';
import {allGroupAddressOf, type RegisterBody} from './newMesh';
import {devAttrParams} from './products';
import type {MeshGroup} from './records';

export interface HomeSetting {
  productId?: string;
  /** with the state that groups have in the editions whose lamps have channels */
  hasState?: boolean;
  /** lamps on the buses of gateways have addresses of another form */
  writeAddress?: (address: number) => string;
}

/** What a fresh installation of the editions that are made for homes starts from. */
export function genHomeSetting({productId = config.productId, hasState, writeAddress}: HomeSetting = {}): RegisterBody {
  const address = allGroupAddressOf(productId, devAttrParams);
  const all = newAllGroup(writeAddress ? (writeAddress(address) as unknown as number) : address);
  const {name, is_all_group, location_image, group_address, is_cascaded, b_program_lists} = all;
  const short: MeshGroup = {name, is_all_group, location_image, group_address, is_cascaded, b_program_lists};
  return {id2: productId, devCfg: {name: 'Home', b_screen_groups: [hasState ? all : short]}};
}
