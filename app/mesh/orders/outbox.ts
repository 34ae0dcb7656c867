// What lamps are to be told, in turn.

import type {MeshModule} from '../../common/meshModule';
import {uptime} from '../../platform/uptime';
import {canAsk} from './canAsk';
import type {Lamp} from './lamp';
import type {Lamps} from './lamps';
import {letGoOfLate} from './letGo';
import type {Order} from './types';
import {createUnheard} from './unheard';

/** Nobody asks more lamps than this: their answers would fill the air for seconds. */
const CROWD = 100;
/** Of more lamps than this nobody waits for the last one, */
const MANY = 10;
/** once so much time has passed since they were told. */
const ENOUGH_MS = 3000;
const ENOUGH_AGAIN_MS = 200;
/** so often a lamp is told again that cannot say whether it has heard */
const ECHOES = 2;

type Send = () => unknown;

interface Sending extends Pick<Order, 'later'> {
  messages: Send[];
  lamps: Lamp[];
  /** when the first message went out */
  startedAt?: number;
}

export function createOutbox(driver: MeshModule, lamps: Lamps) {
  let queue: Sending[] = [];
  /** said again in the next turns, if nothing else wants them */
  let echoes: {message: Send; lamp: Lamp; left: number}[] = [];
  const unheard = createUnheard<Sending>();

  function letGo(sending: Sending): void {
    const rest = letGoOfLate(sending.lamps);
    if (rest) void rest.then(sending.later);
    else setTimeout(letGo, ENOUGH_AGAIN_MS, sending);
  }

  /** Some lamps tell by themselves. */
  function allTold(sending: Sending, message: Send): void {
    const {lamps: told, startedAt = uptime()} = sending;
    const areAsked = canAsk(driver) && told.length <= CROWD;
    for (const lamp of told.filter(lamps.isCurrent)) {
      lamps.told(lamp, areAsked);
      if (lamps.mayHaveMissed(lamp)) echoes.push({message, lamp, left: ECHOES});
    }
    const answering = told.filter(({stage, order}) => stage === 'told' && order?.again);
    if (answering.length) lamps.asked(answering);
    if (told.length > MANY) setTimeout(letGo, startedAt + ENOUGH_MS - uptime(), sending);
  }

  /** Who has been told something newer must not hear the old once more. */
  function dropOldEchoes(): void {
    echoes = echoes.filter(({lamp, left}) => left && lamps.isCurrent(lamp));
  }

  function nextEcho(): Send | undefined {
    const [echo] = echoes;
    if (echo) echo.left--;
    dropOldEchoes();
    return echo?.message;
  }

  return {
    put: (sending: Sending): void => void queue.push(sending),
    putFirst: (sending: Sending): void => void queue.unshift(sending),
    isEmpty: () => !queue.length && !echoes.length,

    /** The message for this turn, if there is one. */
    next(): Send | undefined {
      dropOldEchoes();
      queue = queue.filter((sending) => sending.lamps.some(lamps.isCurrent));
      const [sending] = queue;
      const message = sending?.messages.shift();
      if (!message) return nextEcho();
      sending.startedAt ??= uptime();
      unheard.said({...sending, messages: [message]});
      if (!sending.messages.length) {
        queue.shift();
        allTold(sending, message);
      }
      return message;
    },

    /** The link before was dead already before it ended. Gives who is told again. */
    sayAgain(endedAt: number): Set<Lamp> {
      // What was given up, as the user has read, is not carried out later.
      const isDue = ({lamps: told}: Sending) => !canAsk(driver) || told.some(({stage}) => stage !== 'known');
      const due = unheard.takeBack(endedAt).filter(isDue);
      queue.unshift(...due);
      return new Set(due.flatMap(({lamps: told}) => told));
    },
    /** Somebody was heard whom nobody asks. */
    heard: unheard.heard,

    dropEchoes(): void {
      echoes = [];
    },
    clear(): void {
      queue = [];
      echoes = [];
      unheard.heard();
    },
  };
}
