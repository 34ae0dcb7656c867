import {journey} from './app';

const phoneHeardBy = (address: number) =>
  Object.keys(globalThis.simulator?.building.device(address).membership?.heard ?? {}).length > 0;

journey('the phone joins its mesh by itself, and again after it was far away', {scenario: 'furnished'}, async (app) => {
  await app.page.waitForFunction(phoneHeardBy, 1);
  const drop = () => {
    const {building, dropLink} = globalThis.simulator ?? {};
    const device = building?.device(1);
    if (device?.membership) device.membership.heard = {};
    dropLink?.();
  };
  await app.page.evaluate(drop);
  await app.page.waitForFunction(phoneHeardBy, 1);
});
