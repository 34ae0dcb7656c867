/*
 * Sends light commands through the driver and looks at what the simulated nodes show. A node
 * without a type counts as a lamp and is served by the stack's own commands; the type of the
 * string leads to the packets for strings.
 */
import {describe, expect, test} from 'vitest';
import {pass, startPhone, startWithLightString} from './testPhone';

test('lamps are switched, dimmed and coloured by the stack', async () => {
  const {driver, building} = await startPhone();
  const lamp = building.device(2);
  await driver.changePower({meshAddress: 2, value: driver.NODE_STATUS_ON});
  driver.changeBrightness({meshAddress: 2, value: 42});
  driver.changeColorTemp({meshAddress: 2, value: 30});
  driver.changeColor({meshAddress: 2, hue: 180, saturation: 50, value: 42});
  await pass(1000);
  // Colours arrive as 16-bit words, cut off and not rounded: 180 of 360 and 50 of 100 give 32767,
  // 42 of 100 gives 27524.
  expect(lamp).toMatchObject({isOn: true, levels: [42, 42], colorTemp: 30, color: [32767, 32767, 27524]});
  await driver.changePower({meshAddress: 2, value: driver.NODE_STATUS_OFF});
  await pass(500);
  expect(lamp.isOn).toBe(false);
});

describe('a light string', () => {
  // The third byte is the number of named nodes, 2 or 0, and with none 0xff follows; another
  // parVer leaves the whole list out.
  test.each([
    ['with the nodes that are meant', {meshAddresses: [3, 4]}, [1, 2, 2, 3, 4]],
    ['with nobody named', {}, [1, 2, 0, 0xff]],
    ['without a list', {parVer: 1}, [1]],
  ])('is switched %s', async (_, more, params) => {
    const {driver, device, sent} = await startWithLightString();
    const answer = driver.changePower({meshAddress: 4, value: 1, type: device.type, ...more});
    await pass(1000);
    expect(await answer).toMatchObject({params: [1]});
    expect([sent.at(-1)?.params, device.isOn]).toEqual([params, true]);
  });

  test('is dimmed along the curve of the eye, but not while an effect begins', async () => {
    const {driver, device, string} = await startWithLightString();
    const {type} = device;
    const shown = [];
    for (const value of [255, 128, 18, 0]) {
      driver.changeBrightness({meshAddress: 4, value, type});
      await pass(300);
      shown.push(string.brightness);
    }
    expect(shown).toEqual([255, 49, 1, 0]);
    driver.allowSceneCadence = false;
    // Returns before anything is sent, so the string stays at the 0 of the last round.
    driver.changeBrightness({meshAddress: 4, value: 255, type});
    await pass(300);
    expect([string.brightness, device.levels]).toEqual([0, [100]]);
  });
});
