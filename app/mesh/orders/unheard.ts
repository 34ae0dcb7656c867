// What lamps were told last, while nobody was heard: it may have gone into a link that was dead already. Lamps that tell by
// themselves are not even asked whether they have obeyed.

import {uptime} from '../../platform/uptime';
import type {Order} from './types';

/** So long the phone may take a dead link for a living one. */
const DEAD_LINK_MS = 8000;

export function createUnheard<Message extends Pick<Order, 'lost'>>() {
  let last: {message: Message; at: number}[] = [];

  /** What went out shortly before this. */
  function takeBack(endedAt: number): Message[] {
    const lost = last.filter(({at}) => at > endedAt - DEAD_LINK_MS);
    last = [];
    return lost.map(({message}) => message);
  }

  return {
    said(message: Message): void {
      const at = uptime();
      last = [...last.filter((each) => each.at > at - DEAD_LINK_MS), {message, at}];
    },
    /** Somebody was heard, so the link is alive. */
    heard(): void {
      last = [];
    },
    isAnyDone: () => last.some(({message}) => message.lost),
    takeBack,
    /** There is no next link to say it over. */
    giveUp(endedAt: number): void {
      for (const {lost} of takeBack(endedAt)) lost?.();
    },
  };
}
