import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {whileLeaving} from '../../mesh/holdRadio';
import {sleepMs} from '../../utils/timing';
import {followSearch} from './searchStages';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a device is not called out of reach before the phone has looked for it', async () => {
  const actions = {setMeshConfigStatus: () => undefined};
  void whileLeaving({actions}, () => sleepMs(15_000));
  let shown = '';
  const end = followSearch(actions, (stage) => {
    shown = stage;
  });
  const stages: string[] = [];
  for (const ms of [14_000, 2000, 6000, 2000]) {
    await vi.advanceTimersByTimeAsync(ms);
    stages.push(shown);
  }
  end();
  expect(stages).toEqual(['waits', 'looks', 'looks', 'late']);
});
