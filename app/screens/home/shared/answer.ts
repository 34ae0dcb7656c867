import {isToldByStore, tellUntold} from '../../../cloud/untoldFailure';
import {t} from '../../../configs/t';
import type {Callbacks} from '../../../store/commonActions';
import {failureText, isRefused, isUnanswered, ServerFailure} from '../../../store/serverFailure';
import {eventEmitter} from '../../../utils/eventEmitter';
import {say} from '../../../utils/say';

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

interface Target {
  /** whether the record shows it as it was told to be */
  hasObeyed(): boolean;
  read(): Promise<unknown>;
}

/** Without an answer of the server nobody knows, unless the target itself is looked at. */
export async function hasObeyedAfterAll({hasObeyed, read}: Target): Promise<boolean> {
  // A report may have told already.
  if (!hasObeyed()) await read().catch(() => undefined);
  return hasObeyed();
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
  const {isByCloud, connected} = taken;
  return new Promise((answer, fail) => {
    let isRejected = false;
    const rejected = (reason: unknown) => {
      isRejected = true;
      whyFailed(reason, taken).then(answer, fail);
    };
    command({resolved: () => answer(true), rejected}).then((isDone) => {
      if (isRejected || (isDone && isByCloud)) return;
      answer(isDone || (isByCloud || connected ? '' : t('NotConnect')));
    }, fail);
  });
}
