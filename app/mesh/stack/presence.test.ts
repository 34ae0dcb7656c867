/*
 * Counts how many questions `createPresence` asks in stretches of fake time, first with no page
 * showing lamps, then with one. The session is a stub whose `ask` answers at once through the
 * captured listener, and the captured login handler starts the rounds.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {lampsOnView} from '../lampsOnView';
import {meshOpcodes} from '../opcodes';
import {createPresence} from './presence';
import type {Session} from './session';
import type {Question} from './speech';
import type {Heard} from './transport';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('nodes are asked often while a page shows them and something changes, else seldom', async () => {
  let isOn = 0;
  let login = () => {};
  let hear: (message: Heard) => void = () => undefined;
  const ask = vi.fn(async ({to: from}: Question) =>
    hear({from, to: 1, opcode: meshOpcodes.G_ONOFF_STATUS, params: [isOn], isConfiguration: false}),
  );
  const emit = vi.fn();
  createPresence({
    ask,
    devices: new Map([1, 2, 3].map((address) => [address, {}])),
    events: {emit, add: (_: string, handler: typeof login) => (login = handler)},
    listen: (handler: typeof hear) => {
      hear = handler;
    },
    queue: {length: () => 0},
    after: (ms: number, run: () => void) => setTimeout(run, ms),
    isLinked: () => true,
    isBegun: () => false,
    messageMs: () => 0,
  } as unknown as Session);
  const askedIn = async (ms: number) => {
    ask.mockClear();
    await vi.advanceTimersByTimeAsync(ms);
    return ask.mock.calls.length;
  };
  login();
  expect(await askedIn(6000)).toBeGreaterThanOrEqual(3);
  expect(await askedIn(60_000)).toBeLessThan(8);

  const end = lampsOnView.begin();
  const calm = await askedIn(60_000);
  isOn = 1;
  // Long enough for a calm pause of 4 s and a question to each node, whose new state sets `calm`
  // back to 0.
  await askedIn(12_000);
  const busy = await askedIn(10_000);
  end();
  // A question every 2.5 s would make 24 a minute, so fewer than 20 shows the slower pace.
  expect(calm).toBeLessThan(20);
  expect(busy).toBe(4);
});
