/*
 * Checks how the phone links to a mesh, links again after a loss, and explains itself when the one
 * lamp in reach is taken.
 */
import {journey} from './app';
import {untilLinked} from './home';

journey('the phone joins its mesh by itself, and again after it was far away', {scenario: 'furnished'}, async (app) => {
  await untilLinked(app, 1);
  const drop = () => {
    const {building, dropLink} = globalThis.simulator ?? {};
    const device = building?.device(1);
    // Emptied before the link drops, so the second joining does not start from what was heard
    // during the first.
    if (device?.membership) device.membership.heard = {};
    dropLink?.();
  };
  await app.page.evaluate(drop);
  await untilLinked(app, 1);
});

journey('who finds only a lamp that another phone has is told so', {scenario: 'furnished'}, async (app) => {
  await untilLinked(app, 1);
  await app.page.evaluate(async () => {
    const {building, dropLink, occupy} = globalThis.simulator ?? {};
    if (!building || !dropLink || !occupy) return;
    const [taken, ...others] = building.state.devices.filter(({membership}) => membership);
    // With the other members out of reach, the phone cannot get around the occupied lamp.
    for (const {mac} of others) building.change(mac, {isInReach: false});
    dropLink();
    await occupy(taken.mac);
  });
  await app.see('The devices nearby take no connection. If another phone uses them, close the app there');
  await app.shoot('mesh-taken');
});
