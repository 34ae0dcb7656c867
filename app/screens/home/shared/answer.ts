import {isToldByStore, tellUntold} from '../../../cloud/untoldFailure';
import {type LightState, shinesLike} from '../../../common/lightState';
import {t} from '../../../configs/t';
import type {Callbacks} from '../../../store/commonActions';
import {failureText, isRefused, isUnanswered, ServerFailure} from '../../../store/serverFailure';
import {eventEmitter} from '../../../utils/eventEmitter';
import {say} from '../../../utils/say';
import {sleepWhile} from '../../../utils/timing';

interface Taken {
  /** of the lamp or group */
  name: string;
  /** else the message goes into the mesh */
  isByCloud: boolean;
  /** the phone has a link into the mesh */
  connected: boolean;
  /** Over the cloud: the target itself. */
  target?: Target;
}

export interface Target {
  wanted: LightState;
  /** as the record shows it */
  now(): LightState | undefined;
  read(): Promise<unknown>;
}

function hasObeyed({wanted, now}: Target): boolean {
  const state = now();
  return !!state && shinesLike(state, wanted);
}

/** Without an answer of the server nobody knows, unless the target itself is looked at. */
export async function hasObeyedAfterAll(target: Target): Promise<boolean> {
  // A report may have told already.
  if (!hasObeyed(target)) await target.read().catch(() => undefined);
  return hasObeyed(target);
}

const LOOK_MS = 200;
const MOST_MS = 10_000;

/**
 * Ends when a report tells that the target has obeyed, which may be long before the answer. That it was switched tells
 * nothing: somebody else may have done that, and the next command would overtake this one. But nobody sets the same level.
 */
async function untilReported(target: Target, isOver: () => boolean): Promise<boolean> {
  const {wanted, now} = target;
  const before = now();
  if (!before || !wanted.isOn || shinesLike({...before, isOn: true}, wanted)) return false;
  await sleepWhile(() => !isOver() && !hasObeyed(target), MOST_MS, LOOK_MS);
  return !isOver() && hasObeyed(target);
}

/** Somebody else may have deleted the lamp, or emptied the group: counts and lists are old then, too. */
export function readIfRefused(failure: unknown): void {
  if (isRefused(failure)) eventEmitter.emit('ReportsMissed', {toleratedMs: 0});
}

/** Why a request has failed, as it stands on the row of its lamp; empty when nobody waits for it any more. */
async function whyFailed(reason: unknown, {name, target}: Taken): Promise<true | string> {
  if (typeof reason === 'string') return reason;
  if (target && isUnanswered(reason)) {
    if (await hasObeyedAfterAll(target)) return true;
    const text = failureText(reason);
    say(text, {isError: true, about: name});
    return text;
  }
  readIfRefused(reason);
  if (reason instanceof ServerFailure) return failureText(reason);
  tellUntold(reason, name);
  return isToldByStore(reason) ? '' : t('NetworkLinkError');
}

/**
 * What came of a command. Over the cloud its callbacks tell, later than its result; on the way into the mesh the result
 * ends it. The user has seen a toast for each failure; the text is for its row.
 */
export function answerTo(command: (callbacks: Callbacks) => Promise<boolean>, taken: Taken): Promise<true | string> {
  const {isByCloud, connected, target} = taken;
  return new Promise((answer, fail) => {
    let isOver = false;
    const resolved = () => {
      isOver = true;
      answer(true);
    };
    const rejected = (reason: unknown) => {
      if (isOver) return;
      isOver = true;
      whyFailed(reason, taken).then(answer, fail);
    };
    if (target) void untilReported(target, () => isOver).then((isReported) => isReported && resolved());
    command({resolved, rejected}).then((isDone) => {
      if (isOver || (isDone && isByCloud)) return;
      answer(isDone || (isByCloud || connected ? '' : t('NotConnect')));
    }, fail);
  });
}
