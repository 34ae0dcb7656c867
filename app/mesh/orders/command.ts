import type {MeshModule} from '../../common/meshModule';
import type {MeshNode} from '../../common/records';
import {t} from '../../configs/t';
import {say} from '../../utils/say';
import {ordersOf} from '.';
import type {Order} from './types';

const reasons = {refused: 'LightDidNotObey', silent: 'DeviceOffline', unlinked: 'NotConnect'} as const;
const NAMES = 3;

interface Ends<N> {
  /** Gets the nodes that have obeyed. */
  note?(obeyed: N[]): void;
  /** Gets why none has, as it stands beside the switch. */
  rejected?(why: string): void;
}

/**
 * Hands the order over and waits for its end. False when none of the `nodes` has obeyed, which the user is told; a lamp
 * that was changed again meanwhile is no failure.
 */
export async function command<N extends MeshNode>(
  driver: MeshModule,
  order: Order,
  nodes: readonly N[],
  {note, rejected}: Ends<N> = {},
): Promise<boolean> {
  const tell = (failed: readonly N[], more: string) => {
    const names = failed.slice(0, NAMES).map(({n}) => n);
    const others = failed.length > NAMES ? ` +${failed.length - NAMES}` : '';
    say(names.join(', ') + others, {isError: true, more});
  };
  const lost = () => tell(nodes, t(reasons.unlinked));
  const outcomes = await ordersOf(driver).give({...order, lost});
  const endedAs = (outcome: string) => nodes.filter((_, place) => outcomes[place] === outcome);
  const obeyed = endedAs('obeyed');
  if (obeyed.length) note?.(obeyed);
  const failures = (Object.keys(reasons) as (keyof typeof reasons)[]).filter((reason) => outcomes.includes(reason));
  if (!failures.length) return true;
  const more = failures.map((failure) => t(reasons[failure])).join(', ');
  tell(failures.flatMap(endedAs), more);
  // A lamp out of reach is marked until it answers.
  if (!obeyed.length) rejected?.(failures.every((failure) => failure === 'silent') ? '' : more);
  return obeyed.length > 0;
}
