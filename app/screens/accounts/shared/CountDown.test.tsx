/*
 * Runs the button on fake timers through a full count and through a sleep longer than the count.
 */
import {act, createRef} from 'react';
import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {CountDown, type CountDownHandle} from './CountDown';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Wrapped in `act`, so that what the ticks set is drawn before the next expectation.
 */
const pass = (seconds: number) => act(async () => vi.advanceTimersByTimeAsync(seconds * 1000));

it('counts to 0 and then offers another code, also when the phone slept in between', async () => {
  const {draw, text, find} = await drawing();
  const handle = createRef<CountDownHandle>();
  await draw(<CountDown ref={handle} onPress={() => undefined} />);
  const start = () => act(async () => handle.current?.startCountDown(120));

  await start();
  expect(text()).toBe('120Second');
  await pass(20);
  expect(text()).toBe('100Second');
  // The clock jumps without a tick; the next one finds 51 seconds gone, 120 - 51 = 69.
  vi.setSystemTime(Date.now() + 30_000);
  await pass(1);
  expect(text()).toBe('69Second');
  await pass(69);
  expect(text()).toBe('0Second');
  expect(find('0Second')?.getAttribute('aria-disabled')).toBe('true');
  // At 0 the button is still locked; -1 ends the count.
  await pass(1);
  expect(text()).toBe('Get the verifying code');

  await start();
  vi.setSystemTime(Date.now() + 200_000);
  await pass(1);
  expect(text()).toBe('Get the verifying code');
});
