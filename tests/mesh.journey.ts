import {journey} from './app';
import {untilLinked} from './home';

journey('the phone joins its mesh by itself, and again after it was far away', {scenario: 'furnished'}, async (app) => {
  await untilLinked(app, 1);
  const drop = () => {
    const {building, dropLink} = globalThis.simulator ?? {};
    const device = building?.device(1);
    if (device?.membership) device.membership.heard = {};
    dropLink?.();
  };
  await app.page.evaluate(drop);
  await untilLinked(app, 1);
});
