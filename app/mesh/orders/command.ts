import type {MeshModule} from '../../common/meshModule';
import type {MeshNode} from '../../common/records';
import {t} from '../../configs/t';
import {inFront} from '../../utils/inFront';
import {offerPermission} from '../../utils/nextStep';
import {say} from '../../utils/say';
import {someNames} from '../../utils/texts';
import {ordersOf} from '.';
import {sayFailure} from './failures';
import type {Order, Outcome} from './types';

const reasons = {refused: 'LightDidNotObey', silent: 'DeviceOffline', unlinked: 'NotConnect'} as const;
/** Whoever has pressed is told after this long that there is no link yet. */
const PATIENCE_MS = 2000;
type Failure = keyof typeof reasons;
const textOf = (failures: Failure[]) => failures.map((failure) => t(reasons[failure])).join(', ');

interface Ends<N> {
  /** Gets the nodes that have obeyed. */
  note?(obeyed: N[]): void;
  /** They were noted when the app was put aside, and none of them has heard anything. */
  takeBack?(): void;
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
  {note, takeBack, rejected}: Ends<N> = {},
): Promise<boolean> {
  const endedAs = (outcomes: Outcome[], outcome: Outcome) => nodes.filter((_, place) => outcomes[place] === outcome);
  /** Tells the user who has failed, and gives why. */
  function sayFailures(outcomes: Outcome[]): Failure[] {
    const failures = (Object.keys(reasons) as Failure[]).filter((reason) => outcomes.includes(reason));
    const failed = failures.flatMap((failure) => endedAs(outcomes, failure));
    const isUnlinked = failures.includes('unlinked');
    // A lamp that another phone has is heard only when it speaks to others. That may take a minute, and who stands in front of
    // it has waited long enough.
    const hint =
      isUnlinked && orders.isLinkDue() && inFront.isIt() ? `\n${t('MaybeAnotherPhoneHoldsTheDevice').trim()}` : '';
    if (failures.length) sayFailure(failed, textOf(failures) + hint);
    if (isUnlinked) void offerPermission();
    return failures;
  }

  const orders = ordersOf(driver);
  const waiting = setInterval(() => {
    if (!orders.isLookingForLink()) return;
    clearInterval(waiting);
    if (inFront.isIt()) say(someNames(nodes), {more: t('Connecting')});
  }, PATIENCE_MS);
  const outcomes = await orders.give({
    ...order,
    later(ends) {
      if (ends.every((end) => end === 'silent' || end === 'unlinked')) takeBack?.();
      sayFailures(ends);
    },
  });
  clearInterval(waiting);
  const obeyed = endedAs(outcomes, 'obeyed');
  if (obeyed.length) note?.(obeyed);
  const failures = sayFailures(outcomes);
  if (!failures.length) return true;
  // A lamp out of reach is marked until it answers.
  if (!obeyed.length) rejected?.(failures.every((failure) => failure === 'silent') ? '' : textOf(failures));
  return obeyed.length > 0;
}
