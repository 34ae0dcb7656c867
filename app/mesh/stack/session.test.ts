// The app stops the stack when it changes the driver, and may start it again in another network.

import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {BleCentral} from '../../platform/bleCentral/types';
import {lightStringOpcodes, meshOpcodes} from '../opcodes';
import type {createTemperatures} from './lights';
import {createPresence} from './presence';
import {createReports} from './reports';
import {createSession, type Session} from './session';
import type {Heard} from './transport';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Advancing asynchronously lets promises settle between the timers, which a message needs on its
 * way through queue, speech and transport.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/**
 * The empty `dhmKey` makes setDevices keep the lamp at address 5 without a device key.
 */
const LAMP = {meshAddress: 5, macAddress: 'A4:C1:38:00:20:05', elementCnt: 1, dhmKey: [], nodeInfo: []};

/**
 * `prepare` gets the session before it has a network or link, so whatever it registers is there
 * for the first `deviceStatusLogin`.
 */
function open(prepare: (session: Session) => void = () => undefined) {
  const session = createSession({} as BleCentral);
  prepare(session);
  const out = vi.fn(async () => undefined);
  function start(netKey: string) {
    session.setMesh([netKey.repeat(16), 'K'.repeat(16), 100, [LAMP], 0, 1]);
    session.setLink(out);
    session.events.emit('deviceStatusLogin', {});
  }
  start('A');
  return {session, start, out};
}

test('lamps are heard after a stop between their answer and its report', async () => {
  let hear: (message: Heard) => void = () => undefined;
  const {session, start} = open((session) => {
    // Keeping the listener lets the test hand over messages in plain form, past keys and sequence
    // numbers.
    const listen: Session['listen'] = (listener) => {
      hear = listener;
    };
    createReports({...session, listen}, {} as ReturnType<typeof createTemperatures>);
  });
  const told = vi.fn();
  session.events.add('notificationDataGetOnOff', told);
  const answer = (onOff: number) =>
    hear({from: 5, to: 100, opcode: meshOpcodes.G_ONOFF_STATUS, params: [onOff], isConfiguration: false});
  answer(1);
  // No timer has run yet, so the 1 is never told. The 0 after the restart must be, exactly once.
  session.stop();
  start('A');
  answer(0);
  await pass(1000);
  expect(told.mock.calls).toEqual([[{meshAddress: 5, onOff: 0}]]);
});

test('who is there is asked again after a stop', async () => {
  const {session, start, out} = open(createPresence);
  session.stop();
  start('A');
  await pass(5000);
  expect(out).toHaveBeenCalled();
});

test('what was said again and again before a stop is not said in the next network', async () => {
  const {session, start, out} = open();
  const {G_ONOFF_SET_NOACK: opcode} = meshOpcodes;
  const without = () => ({address: 0xffff, params: [0], manner: {}});
  // Unanswered messages are due eight times, at least 100 ms apart, so the stop falls amid the
  // repetitions.
  void session.send(0xffff, opcode, [0, 1], {isUnanswered: true, without});
  await pass(100);
  session.stop();
  start('B');
  // From here on only the `isOnce` message may count; a repetition left over from A would make it
  // two or more.
  out.mockClear();
  void session.send(5, opcode, [1, 2], {isUnanswered: true, isOnce: true});
  await pass(5000);
  expect(out).toHaveBeenCalledTimes(1);
});

test('what holds messages up in one network does not in the next', async () => {
  const {session, start} = open();
  const lamp = createSession({} as BleCentral);
  // The lamp is a second session at address 5. It needs the same network key, or `receive` could
  // not open what it sends.
  lamp.setMesh(['A'.repeat(16), 'K'.repeat(16), LAMP.meshAddress, [], 0, 1]);
  lamp.setLink(async (pdu) => void session.receive(pdu));
  void session.say(LAMP.meshAddress, meshOpcodes.G_ONOFF_GET, []);
  await pass(3000);
  void lamp.say(100, lightStringOpcodes.VD_LIGHT_ONOFF_STATUS, [1]);
  await pass(10);
  expect(session.messageMs()).toBeGreaterThan(0);
  // There is no stop here: setMesh itself sees that the key differs and forgets the pace. After a
  // stop it would do so for the same key too, as `mesh` is undefined then.
  start('B');
  expect(session.messageMs()).toBe(0);
});
