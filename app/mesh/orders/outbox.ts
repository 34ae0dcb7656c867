// What lamps are to be told, in turn.

import type {MeshModule} from '../../common/meshModule';
import {uptime} from '../../platform/uptime';
import {canAsk} from './canAsk';
import type {Lamp} from './lamp';
import type {Lamps} from './lamps';
import {letGoOfLate} from './letGo';
import {CROWD} from './questions';
import type {Order} from './types';
import {createUnheard} from './unheard';

/** Of more lamps than this nobody waits for the last one, */
const MANY = 10;
/** once so much time has passed since they were told. */
const ENOUGH_MS = 3000;
/** Another way to some of them is found by then, or hardly ever. */
const SOUGHT_MS = 8000;
const ENOUGH_AGAIN_MS = 200;
/** so often a lamp is told again that cannot say whether it has heard */
const ECHOES = 2;

type Send = () => unknown;

interface Sending extends Pick<Order, 'later' | 'forUnknown'> {
  messages: readonly Send[];
  lamps: Lamp[];
  /** so many of the messages are out */
  out?: number;
  /** when the first message went out */
  startedAt?: number;
  /** Others have heard it already. */
  isRest?: boolean;
  /** Somebody else speaks against it. */
  isHeld?: boolean;
}

/** `areManySought`: the phone looks for another way to a part of them. */
export function createOutbox(
  driver: MeshModule,
  lamps: Lamps,
  areManySought: (told: readonly Lamp[]) => boolean,
  over: () => void,
) {
  let queue: Sending[] = [];
  /** what lamps were told, with all messages, until each of them has answered */
  let unanswered: Sending[] = [];
  /** said again in the next turns, if nothing else wants them */
  let echoes: {message: Send; lamp: Lamp; left: number}[] = [];
  const unheard = createUnheard<Sending>();
  const isOpen = (lamp: Lamp) => lamps.isCurrent(lamp) && lamp.stage !== 'known';

  function drop(sending: Sending): void {
    queue = queue.filter((each) => each !== sending);
  }

  function letGo(sending: Sending): void {
    const {lamps: told, startedAt = 0} = sending;
    // Those out of hearing are told later than the others: until then it is not done.
    const isUnderWay = uptime() < startedAt + (areManySought(told) ? SOUGHT_MS : ENOUGH_MS);
    const rest = isUnderWay ? undefined : letGoOfLate(told);
    if (rest) void rest.then(sending.later);
    else setTimeout(letGo, ENOUGH_AGAIN_MS, sending);
  }

  /** Some lamps tell by themselves. */
  function allTold(sending: Sending, message: Send): void {
    const {lamps: told, forUnknown = [], startedAt = uptime()} = sending;
    const areAsked = canAsk(driver) && told.length <= CROWD;
    for (const lamp of told.filter(lamps.isCurrent)) {
      lamps.told(lamp, areAsked);
      if (lamps.mayHaveMissed(lamp)) echoes.push({message, lamp, left: ECHOES});
    }
    for (const each of forUnknown) echoes.push({message: each, lamp: told[0], left: 1});
    const answering = told.filter(({stage, order}) => stage === 'told' && order?.again);
    if (answering.length) lamps.asked(answering);
    if (told.length > MANY && !sending.isRest) setTimeout(letGo, startedAt + ENOUGH_MS - uptime(), sending);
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
    put(sending: Sending): void {
      queue.push(sending);
      unanswered = unanswered.filter((each) => each.lamps.some(isOpen));
      unanswered.push(sending);
    },
    putFirst: (sending: Sending): void => void queue.unshift(sending),
    isEmpty: () => !queue.length && !echoes.length,

    /** The message for this turn, if there is one. */
    next(): Send | undefined {
      dropOldEchoes();
      queue = queue.filter((sending) => sending.lamps.some(lamps.isCurrent));
      const [sending] = queue;
      if (!sending) return nextEcho();
      const {messages, out = 0} = sending;
      const message = messages[out];
      sending.out = out + 1;
      sending.startedAt ??= uptime();
      unheard.said({...sending, messages: [message], out: 0});
      if (sending.out >= messages.length) {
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
    /**
     * Those of a group that another link was looked for are told over that: together, or each its own where all were told so.
     * Where one of the group was told something newer, which this would undo, they are asked first.
     */
    tellSought(): void {
      const isNewest = (lamp: Lamp) =>
        lamps.isCurrent(lamp) || (lamp.state.isOn !== undefined && !lamps.get(lamp.address)?.order);
      for (const sending of unanswered) {
        const sought = sending.lamps.filter(
          (lamp) =>
            isOpen(lamp) &&
            // Some time after the press somebody else may have pressed, out of hearing of this phone.
            (lamp.wasSought || uptime() < lamp.since + SOUGHT_MS) &&
            lamp.state.isOn === undefined &&
            !lamp.order?.again,
        );
        if (sought.length < 2) continue;
        sending.startedAt = uptime();
        if (!sending.lamps.every(isNewest)) continue;
        const areAlike = sending.messages.length < sending.lamps.length;
        const messages = areAlike ? sending.messages : sought.flatMap(({order}) => order?.send ?? []);
        for (const lamp of sought) lamp.company = sought.length;
        queue.unshift({messages, lamps: sought, isRest: true});
      }
    },
    /**
     * Somebody else tells these lamps otherwise at the same time. They are told once more after so many ms, with their group,
     * unless he has pressed again by then.
     */
    insist(held: readonly Lamp[], ms: number): void {
      for (const lamp of held) lamp.stage = 'waiting';
      for (const sending of unanswered) {
        if (sending.isHeld || !sending.lamps.some((lamp) => held.includes(lamp))) continue;
        sending.isHeld = true;
        // What has yet to begin is said all the same: the other one shall hear of it.
        if (sending.out) drop(sending);
        setTimeout(() => {
          drop(sending);
          const left = sending.lamps.filter(isOpen);
          if (!left.length) return;
          for (const lamp of left) lamp.since = uptime();
          queue.push(Object.assign(sending, {isHeld: false, out: 0}));
          // One by one the others would be told too late. Who was told something newer here hears that again instead.
          for (const {address} of sending.lamps.filter((lamp) => !lamps.isCurrent(lamp))) {
            const newer = lamps.get(address);
            if (!newer?.order) continue;
            newer.stage = 'waiting';
            queue.push({messages: [newer.order.send], lamps: [newer]});
          }
          over();
        }, ms);
      }
    },
    /** Somebody was heard whom nobody asks. */
    heard: unheard.heard,

    dropEchoes(): void {
      echoes = [];
    },
    clear(): void {
      queue = [];
      unanswered = [];
      echoes = [];
      unheard.heard();
    },
  };
}
