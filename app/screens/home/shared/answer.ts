import {isToldByStore, tellUntold} from '../../../cloud/untoldFailure';
import {t} from '../../../configs/t';
import type {Callbacks} from '../../../store/commonActions';
import {failureText, ServerFailure} from '../../../store/serverFailure';

/** Why a request has failed, as it stands on the row of its lamp; empty when nobody waits for it any more. */
function whyFailed(reason: unknown, name: string): string {
  if (typeof reason === 'string') return reason;
  if (reason instanceof ServerFailure) return failureText(reason);
  tellUntold(reason, name);
  return isToldByStore(reason) ? '' : t('NetworkLinkError');
}

interface Taken {
  /** of the lamp or group */
  name: string;
  /** else the message goes into the mesh */
  isByCloud: boolean;
  /** the phone has a link into the mesh */
  connected: boolean;
}

/**
 * What came of a command. Over the cloud its callbacks tell, later than its result; on the way into the mesh the result
 * ends it. The user has seen a toast for each failure; the text is for its row.
 */
export function answerTo(
  command: (callbacks: Callbacks) => Promise<boolean>,
  {name, isByCloud, connected}: Taken,
): Promise<true | string> {
  return new Promise((answer, fail) => {
    let failure: string | undefined;
    const rejected = (reason: unknown) => {
      failure = whyFailed(reason, name);
      answer(failure);
    };
    command({resolved: () => answer(true), rejected}).then((isDone) => {
      if (isDone && isByCloud) return;
      answer(isDone || (failure ?? (isByCloud || connected ? '' : t('NotConnect'))));
    }, fail);
  });
}
