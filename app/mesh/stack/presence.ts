// Who is there? Nodes of the standard do not tell by themselves: what they answer to others says it too, and each is asked
// in turn while nobody wants anything else.

import {lampsOnView} from '../lampsOnView';
import {createLosses} from '../losses';
import {lightStringOpcodes, meshOpcodes} from '../opcodes';
import type {Session} from './session';

/** until each has been asked once */
const FIRST_MS = 1500;
/** The same for those that were not heard since the phone is linked, where no lamp on the way holds messages up. */
const UNHEARD_MS = 500;
const BETWEEN_MS = 2500;
/** when nothing has changed for some rounds */
const CALM_MS = 4000;
const CALM_ROUNDS = 3;
/** while no page shows lamps */
const UNSEEN_MS = 10_000;
const OFFLINE = -1;
const {G_ONOFF_GET, G_ONOFF_STATUS} = meshOpcodes;
const states: readonly number[] = [G_ONOFF_STATUS, lightStringOpcodes.VD_LIGHT_ONOFF_STATUS];

export function createPresence({events, queue, devices, ask, after, isLinked, isBegun, listen, messageMs}: Session) {
  /** questions in a row that a node has left unanswered */
  const misses = new Map<number, number>();
  const losses = createLosses();
  /** who has told its state since the phone is linked */
  const heard = new Set<number>();
  /** last state told of each node */
  const told = new Map<number, number>();
  let isRunning = false;
  let at = 0;
  let isSecondLook = true;
  /** questions since a node has last told something new */
  let calm = 0;

  function note(meshAddress: number, status: number) {
    if (told.get(meshAddress) === status) return;
    told.set(meshAddress, status);
    calm = 0;
    // What a node answers says itself that it is there.
    if (status === OFFLINE) events.emit('notificationOnlineStatus', [{meshAddress, status}]);
  }

  listen(({from, opcode, params, isConfiguration}) => {
    if (isConfiguration || !devices.has(from)) return;
    misses.delete(from);
    if (states.includes(opcode)) heard.add(from);
    if (opcode === G_ONOFF_STATUS) note(from, params[1] ?? params[0]);
  });

  const missesOf = (address: number) => misses.get(address) ?? 0;
  /** the one that was asked least */
  const unheard = () =>
    [...devices.keys()]
      .filter((address) => !heard.has(address) && told.get(address) !== OFFLINE)
      .sort((one, other) => missesOf(one) - missesOf(other))[0];

  /**
   * Those come first whose answer was lost when all were asked over the new link. Then every second question goes to a node that
   * has missed one, if there is any.
   */
  function next(): number | undefined {
    const first = unheard();
    if (first !== undefined) return first;
    isSecondLook = !isSecondLook;
    const missing = [...misses.keys()].find((address) => told.get(address) !== OFFLINE);
    return (isSecondLook ? missing : undefined) ?? [...devices.keys()][at++ % devices.size];
  }

  async function askNext(): Promise<void> {
    if (queue.length() || isBegun()) return;
    const to = next();
    if (to === undefined) return;
    const question = {to, opcode: G_ONOFF_GET, params: [], answerOpcode: G_ONOFF_STATUS, retries: 0, isQueued: true};
    const missed = misses.get(to) ?? 0;
    events.emit('lampAsked', {address: to});
    try {
      await ask(question);
      losses.note(missed + 1, 1);
    } catch {
      if (!isLinked()) return;
      misses.set(to, missed + 1);
      if (missed + 1 >= losses.tries()) note(to, OFFLINE);
    }
  }

  /** Everybody is asked in the first rounds, whatever is on view: commands go to those that are there. */
  const pause = () => {
    calm++;
    if (unheard() !== undefined && !messageMs()) return UNHEARD_MS;
    if (told.size < devices.size) return FIRST_MS;
    if (!lampsOnView.isAny()) return UNSEEN_MS;
    return calm > CALM_ROUNDS * devices.size ? CALM_MS : BETWEEN_MS;
  };

  const end = () => {
    isRunning = false;
  };
  const goOn = () => {
    isRunning = isLinked();
    if (isRunning) after(pause(), () => void askNext().finally(goOn), end);
  };

  events.add('deviceStatusLogin', () => {
    told.clear();
    misses.clear();
    heard.clear();
    if (!isRunning) goOn();
  });
}
