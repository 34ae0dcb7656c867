// What lamps were told last, while nobody was heard: it may have gone into a link that was dead already.

import {uptime} from '../../platform/uptime';

/** So long the phone may take a dead link for a living one. */
const DEAD_LINK_MS = 8000;

export function createUnheard<Message>() {
  let last: {message: Message; at: number}[] = [];

  return {
    said(message: Message): void {
      const at = uptime();
      last = [...last.filter((each) => each.at > at - DEAD_LINK_MS), {message, at}];
    },
    /** Somebody was heard, so the link is alive. */
    heard(): void {
      last = [];
    },
    /** What went out shortly before this. */
    takeBack(endedAt: number): Message[] {
      const lost = last.filter(({at}) => at > endedAt - DEAD_LINK_MS);
      last = [];
      return lost.map(({message}) => message);
    },
  };
}
