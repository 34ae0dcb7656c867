import type {MeshModule} from '../../common/meshModule';
import type {MeshNode} from '../../common/records';
import {t} from '../../configs/t';
import {say} from '../../utils/say';
import {ordersOf} from '.';
import type {Order} from './types';

const reasons = {refused: 'LightDidNotObey', silent: 'DeviceOffline', unlinked: 'NotConnect'} as const;
const NAMES = 3;

/**
 * Hands the order over and waits for its end: gives the `nodes` that have obeyed, or why none of them has, as it stands
 * beside the switch. A lamp that was changed again meanwhile is no failure. The user is told who has not obeyed.
 */
export async function command<N extends MeshNode>(
  driver: MeshModule,
  order: Order,
  nodes: readonly N[],
): Promise<N[] | string> {
  const outcomes = await ordersOf(driver).give(order);
  const endedAs = (outcome: string) => nodes.filter((_, place) => outcomes[place] === outcome);
  const obeyed = endedAs('obeyed');
  const failures = (Object.keys(reasons) as (keyof typeof reasons)[]).filter((reason) => outcomes.includes(reason));
  if (!failures.length) return obeyed;
  const names = failures.flatMap(endedAs).map(({n}) => n);
  const others = names.length > NAMES ? ` +${names.length - NAMES}` : '';
  const more = failures.map((failure) => t(reasons[failure])).join(', ');
  say(names.slice(0, NAMES).join(', ') + others, {isError: true, more});
  if (obeyed.length) return obeyed;
  // A lamp out of reach is marked until it answers.
  return failures.every((failure) => failure === 'silent') ? '' : more;
}
