// Members that the app has no record of are let go, so that they can be claimed again: after each new link, and as soon as one
// of them is heard.

import {LOG} from '../../utils/log';
import {messageOf} from '../../utils/messageOf';
import type {ClaimNote} from './claimNotes';
import type {LostMembers} from './lostMembers';
import type {Session} from './session';
import type {createTurns, Limit} from './turns';

const log = LOG.extend('MESH');

interface Parts {
  lost: LostMembers;
  inTurn: ReturnType<typeof createTurns>;
  letGo(note: ClaimNote, limit: Limit, mayLink?: boolean): Promise<void>;
  isChanging(): boolean;
}

export function createTidying(session: Session, {lost, inTurn, letGo, isChanging}: Parts) {
  let isTidying = false;
  /** Lost members that have spoken over this link: once is enough to tell one that will not leave. */
  const heard = new Set<number>();

  /** `speaker`: the lost member that has just spoken; the other lost members are not asked then. */
  async function tidy(speaker?: number): Promise<void> {
    if (isTidying) return;
    isTidying = true;
    for (const note of await lost.look().catch(() => [])) {
      const isLost = () =>
        lost.addressOf(note.mac) !== undefined && !lost.inHand.has(note.mac) && session.isLinked() && !isChanging();
      await inTurn(async () => {
        if (!note.asks || !isLost() || (speaker ?? note.address) !== note.address) return;
        await lost.noteAsked(note.mac);
        await letGo(note, {has: isLost}, false);
      }).catch((error) => log.warn('A lost device did not answer:', messageOf(error)));
    }
    isTidying = false;
  }

  // A device that was removed while it had no power has it back, and answers a question to all.
  session.listen(({from}) => {
    if (isChanging() || isTidying || heard.has(from) || !lost.isLost(from)) return;
    heard.add(from);
    void tidy(from);
  });

  return {
    isUnderWay: () => isTidying,
    /** The phone is linked to the mesh. */
    linked(): void {
      heard.clear();
      void tidy();
    },
  };
}
