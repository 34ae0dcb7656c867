// A lamp that stays silent may be out of hearing of the one that the phone is linked to, while another one hears it.

import type {MeshModule} from '../../common/meshModule';
import type {LampOrder, Order, Outcome} from './types';

type Give = (order: Order) => Promise<Outcome[]>;

/** Gives the order again to the lamps that the phone has found another way to. `isSilent`: nobody hears it by now. */
export function overAnyWay(driver: MeshModule, give: Give, isSilent: (address: number) => boolean): Give {
  /** the newest order of each lamp */
  const newest = new Map<number, LampOrder>();

  return async (order) => {
    const {netKey} = driver;
    const isNewest = (lamp: LampOrder) => newest.get(lamp.address) === lamp && driver.netKey === netKey;
    for (const lamp of order.lamps) newest.set(lamp.address, lamp);
    const reach = (lamps: readonly LampOrder[]) => driver.reach?.(lamps.map(({address}) => address));
    // Then the way is looked for while they are asked once more.
    const early = order.lamps.every(({address}) => isSilent(address)) ? reach(order.lamps) : undefined;
    const outcomes = await give(order);
    const silent = order.lamps.filter((_, place) => outcomes[place] === 'silent');
    const isFound = silent.length > 0 && (await (early ?? reach(silent)));
    return Promise.all(
      order.lamps.map(async (lamp, place): Promise<Outcome> => {
        if (!silent.includes(lamp)) return outcomes[place];
        if (!isNewest(lamp)) return 'overtaken';
        // Its answer may have come late, while the way was looked for.
        return isFound || !isSilent(lamp.address)
          ? (await give({...order, address: lamp.address, lamps: [lamp], messages: [lamp.send]}))[0]
          : 'silent';
      }),
    );
  };
}
