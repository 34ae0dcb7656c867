// Lamps that tell by themselves are not asked whether they have obeyed. What they were told last may have gone into a link
// that was dead already.

import {uptime} from '../../platform/uptime';

/** So long the phone may take a dead link for a living one. */
const DEAD_LINK_MS = 8000;

interface Said {
  at: number;
  lost(): void;
}

export function createUnasked<S extends object>() {
  let last: (S & Said)[] = [];
  const recent = (now: number) => last.filter(({at}) => at > now - DEAD_LINK_MS);

  return {
    said(message: S & Omit<Said, 'at'>): void {
      last = [...recent(uptime()), {...message, at: uptime()}];
    },
    /** Somebody was heard, so the link is alive. */
    heard(): void {
      last = [];
    },
    /** What to say again over the next link; `endedAt`: when that before it was missed. */
    takeBack(endedAt: number): S[] {
      const lost = recent(endedAt);
      last = [];
      return lost;
    },
    isAny: () => last.length > 0,
    /** There is no next link. */
    giveUp(endedAt: number): void {
      const lost = recent(endedAt);
      last = [];
      for (const message of lost) message.lost();
    },
  };
}
