/*
 * Plays a camera and a user at the seed page, in one long story whose steps build on each other.
 * The permission and the camera are replaced through provide, and toasts are caught by a mock. The
 * entered seed stays in the repository between presses, which the last steps rely on.
 */
import {act} from 'react';
import {afterEach, expect, it, vi} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {enteredSeed, enterSeed} from '../../../cloud/peers/repository';
import {provide} from '../../../platform/backing';
import {SetTextileSeed} from '.';

let end = () => {};
afterEach(() => end());

it('takes a code of the right length from the camera, and hands it over once', async () => {
  let seen: (text: string) => void = () => undefined;
  end = provide({
    permissions: {request: async () => true},
    // Keeps the reader's callback, so that scan can report any text as if the camera had read it.
    codeSource: (report) => {
      seen = report;
      return () => undefined;
    },
  });
  const toast = vi.fn();
  const {draw, press, find, text} = await drawing();
  await draw(<SetTextileSeed actions={{toast}} />);
  await press('Scan QRCode to get account');

  const scan = (text: string) => act(async () => seen(text));
  // One character short of 48. The same wrong code twice must give one toast, not two.
  await scan('x'.repeat(47));
  await scan('x'.repeat(47));
  expect(toast.mock.calls).toEqual([['Invalid QR code']]);
  // 50 characters with the blanks, 48 once trimmed.
  await scan(` ${'s'.repeat(48)} `);
  expect((find('Input account by hand') as HTMLInputElement).value).toBe('s'.repeat(48));

  await press('Enter account');
  expect(enteredSeed()).toBe('s'.repeat(48));
  // The field is empty by now, but a seed has been entered, so the press is answered with the
  // waiting text.
  await press('Enter account');
  expect(toast.mock.calls.slice(1)).toEqual([['Loading, please wait'], ['Loading, please wait']]);
  // With no entered seed left, the same press on the empty field is refused.
  enterSeed('');
  await press('Enter account');
  expect(text()).toContain('Invalid account');
});
