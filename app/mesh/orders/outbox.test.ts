/*
 * Checks the outbox with real lamp records but without an app or a link: a group message is put in
 * and, because another phone speaks against it, is repeated after a delay although one of its
 * lamps has already obeyed. Fake timers drive that delay.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {MeshModule} from '../../common/meshModule';
import {createHearing} from './hearing';
import {createLamps} from './lamps';
import {createLevelTrust} from './levelTrust';
import {createOutbox} from './outbox';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const GROUP = 0xc001;
const INSIST_MS = 1200;

test('a lamp that has obeyed does not count as silent when its group is told again, as another phone has pressed too', async () => {
  const nothing = () => undefined;
  const lamps = createLamps({
    trust: createLevelTrust(() => ({tellsLevel: nothing, learned: nothing, isMixed: () => false})),
    hearing: createHearing(() => 0),
    lineMs: () => 0,
    tellAgain: nothing,
  });
  const outbox = createOutbox({} as MeshModule, lamps, () => false, nothing);
  const told = [1, 2].map((address) =>
    lamps.order({address, isOn: true, send: nothing}, {group: GROUP, company: 2}, nothing),
  );
  const message = () => undefined;
  outbox.put({messages: [message], lamps: told});
  // Comes before the first `next`, so the message still goes out now and once more after the
  // delay. Lamp 2 stays open, which is what makes the repetition due.
  outbox.insist(told, INSIST_MS);
  outbox.next();
  lamps.asked(told);
  lamps.happen(told[0], 'lamp is as it shall be');
  await vi.advanceTimersByTimeAsync(INSIST_MS);
  expect(outbox.next()).toBe(message);
  expect(lamps.isSilent(1)).toBe(false);
});
