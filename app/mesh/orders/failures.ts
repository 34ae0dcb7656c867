// Tells the user which lamps have not done what he pressed, and why.

import type {MeshNode} from '../../common/records';
import {inFront} from '../../utils/inFront';
import {say} from '../../utils/say';
import {someNames} from '../../utils/texts';

/** He has pressed a while ago, and is just coming back. */
const LATE_MS = 5000;

/** lamps by the reason, until he can read it */
const untold = new Map<string, Set<MeshNode>>();

function tell(ms?: number): void {
  const lamps = new Set([...untold.values()].flatMap((failed) => [...failed]));
  say(someNames([...lamps]), {isError: true, more: [...untold.keys()].join(', '), ms});
  untold.clear();
}

export function sayFailure(failed: readonly MeshNode[], why: string): void {
  const isFirst = !untold.size;
  const ms = inFront.isIt() ? undefined : LATE_MS;
  untold.set(why, new Set([...(untold.get(why) ?? []), ...failed]));
  if (isFirst) inFront.when(() => tell(ms));
}
