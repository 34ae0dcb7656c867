// Claims, as the simulated radio takes them. The marks to keep to stand behind the figures.

import {test} from 'vitest';
import {openApp} from '../app';
import {figure} from '../figure';

const RUNS = 3;
const LISTED = ['A4:C1:38:00:20:01', 'A4:C1:38:00:20:02', 'A4:C1:38:00:20:03'];
const CODED = 'A4:C1:38:00:20:06';

test('claims', async () => {
  const [listed, coded]: number[][] = [[], []];
  for (let run = 0; run < RUNS; run++) {
    // A new app for each run, since lamps claimed in the last one would already hold their key.
    const {page, press, see, close} = await openApp({scenario: 'fresh'});
    /** from a press until the lamps hold the key of the application */
    const timeOf = async (button: string, macs: readonly string[]) => {
      const start = performance.now();
      await press(button);
      await page.waitForFunction(
        (wanted) => wanted.every((mac) => globalThis.simulator?.building.device(mac).membership?.appKey),
        macs,
      );
      // Time for one lamp: three lamps claimed in 9000 ms count as 3000.
      return (performance.now() - start) / macs.length;
    };
    await press('Serverless mode');
    await press('Confirm');
    await press('Device', 'tab');
    await press('Add mesh');
    await press('SAVE');
    await page.getByRole('button', {name: 'Claim device', exact: true}).last().click();
    // The address is only part of the checkbox's name, so a pattern looks for it.
    for (const mac of LISTED) await page.getByRole('checkbox', {name: new RegExp(mac)}).click();
    listed.push(await timeOf('Confirm', LISTED));
    // The first claim has to be over before the next begins; this wait is not in the measured
    // time.
    await see('Claim successfully');
    await press('QR code');
    // Holds the code of the fourth lamp up to the simulator, before the press from which its time
    // is taken.
    await page.evaluate((shown) => globalThis.simulator?.showCode(shown), CODED);
    coded.push(await timeOf('Claim', [CODED]));
    await close();
  }
  figure('a lamp is claimed from the list (3000)', listed, 'ms');
  figure('a lamp is claimed from its code on (5000)', coded, 'ms');
});
