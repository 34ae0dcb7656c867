/*
 * Reads codes in several spellings through `readClaimCode` and compares each outcome: the MAC, or
 * a text with its time or error mark. The refusals come in the order of the checks in the code.
 */
import {expect, test} from 'vitest';
import {gateway} from '../../../simulator/building/furniture';
import {codeOf} from '../../../simulator/building/identity';
import {readClaimCode} from './claimCode';
import {startClaiming} from './testClaims';

const LAMP = {mac: 'A4:C1:38:00:10:10'};

test('a code means its device, or is refused with the reason', async () => {
  const app = await startClaiming({isCloudLogin: true});
  const {building, context, mesh} = app;
  const read = (code: string) => readClaimCode(context, {code, meshs: [mesh()]});
  const wrapping = gateway(0x10ff);
  const known = ['a4:c1:38:00:10:10', ' A4-C1-38-00-10-10\n', codeOf(building.device(LAMP.mac)), codeOf(wrapping)];
  expect(await Promise.all(known.map(read))).toEqual([LAMP, LAMP, LAMP, {mac: wrapping.mac}]);

  const invalid = {text: 'Invalid QR code', ms: 2000};
  const made = ['', '  ', 'A4C1380010', 'A4C1380010101', 'https://shop.example/lamp/12', 'GWM1A4C1380010XX-60'];
  expect(await Promise.all(made.map(read))).toEqual(made.map(() => invalid));
  // An owner in `meshs` ends the reading before login or server matter.
  expect(await read('A4C138001001')).toEqual({text: expect.stringMatching(/^Office .*own/i), ms: 5000});

  app.cloud.refusals.set('check', 'refused');
  expect(await read(LAMP.mac)).toEqual({text: 'no check', isError: true});
  // The mesh is still one created online, so the missing login is told before the server, which
  // would still refuse, is asked.
  const withoutLogin = {...context, view: () => ({...context.view(), isCloudLogin: false})};
  expect(await readClaimCode(withoutLogin, {code: LAMP.mac, meshs: []})).toMatchObject({ms: 3000});
});
