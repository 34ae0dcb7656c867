// When the next message may go. One is said at a time: what follows waits until it has really gone out, and is chosen only
// then, so that the newest wish never stands behind old ones.

import type {MeshModule} from '../../common/meshModule';
import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {canAsk} from './canAsk';

/** A message that has not gone out by then hangs in a dead link. */
const STUCK_MS = 3000;

/** `next` gives the message for this turn, if there is one; `over` is called after each turn. */
export function createTurns(driver: MeshModule, next: () => (() => unknown) | undefined, over: () => void) {
  /** when the next message may go, with drivers that leave no pauses themselves */
  let freeAt = 0;
  /** the message on its way out */
  let saying: object | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let leaveLine: (() => void) | undefined;

  function say(send: () => unknown): void {
    const own = {};
    const end = () => {
      clearTimeout(stuck);
      if (saying !== own) return;
      saying = undefined;
      over();
    };
    freeAt = uptime() + driver.DELAY_MS_COMMAND;
    saying = own;
    const stuck = setTimeout(end, STUCK_MS);
    try {
      const out = send();
      // Drivers of lamps that tell by themselves give the answer here, which may never come.
      if (out instanceof Promise && canAsk(driver)) return void out.then(end, end);
    } catch (error) {
      LOG.extend('MESH').error('A lamp could not be told:', error);
    }
    clearTimeout(stuck);
    saying = undefined;
  }

  function turn(): void {
    leaveLine = undefined;
    const send = next();
    if (send) say(send);
    if (!saying) over();
  }

  /** The turn may come at once. */
  function queueUp({inTurn}: Required<Pick<MeshModule, 'inTurn'>>): void {
    let hasCome = false;
    const leave = inTurn(() => {
      hasCome = true;
      turn();
    }, true);
    if (!hasCome) leaveLine = leave;
  }

  function stop(): void {
    clearTimeout(timer);
    leaveLine?.();
    leaveLine = undefined;
  }

  return {
    /** Takes a turn when something is due, at the earliest when the air is free. */
    takeAt(dueAt: number): void {
      const {inTurn} = driver;
      const ms = (inTurn ? dueAt : Math.max(freeAt, dueAt)) - uptime();
      if (ms <= 0 && leaveLine) return;
      stop();
      if (saying || dueAt === Number.POSITIVE_INFINITY) return;
      if (ms > 0) timer = setTimeout(() => this.takeAt(dueAt), ms);
      else if (inTurn) queueUp({inTurn});
      else turn();
    },
    /** What was on its way has gone with the link. */
    stop(): void {
      stop();
      saying = undefined;
    },
  };
}
