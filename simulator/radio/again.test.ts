// Whoever logs out lets go of his lamps, at any moment, and finds them again when he logs in. The stack lives on meanwhile.

import {expect, test} from 'vitest';
import {VorentaController} from '../../app/cloud/vorenta';
import {startMeshRuntime} from '../../app/runtime';
import {startApp} from '../../app/runtime/testPhone';
import {createPhoneStack} from './phoneStack';
import {pass, until} from './testPhone';

const LAMP = 2;
const LOGINS = 20;

test('lamps obey and say so after each login', async () => {
  let login = () => {};
  let logout = () => {};
  const app = await startApp('furnished', {
    stackIn: createPhoneStack,
    // Keeps the parts of the first start, so that each login begins a new runtime on the same
    // ones.
    run(...parts) {
      login = () => {
        logout = startMeshRuntime(...parts).end;
      };
      login();
      // Reads `logout` when the app ends, since each login puts another function there.
      return {end: () => logout()};
    },
  });
  const press = (isOn: boolean) =>
    VorentaController.changeNodePower({...app.home(), node: {...app.node(LAMP), o: isOn ? 1 : 0}});
  const isOn = () => app.building.device(LAMP).isOn;
  for (let turn = 1; turn <= LOGINS; turn++) {
    // Moves the logout through the life of the connection: 373 ms after turn 1, 746 ms after turn
    // 2, 7460 ms after turn 20.
    await pass((turn * 373) % 9000);
    if (app.device().connected) void press(!isOn());
    await pass((turn * 37) % 400);
    logout();
    await pass(turn % 2 ? 0 : 3000);
    login();
    await until(() => app.device().connected, 15_000);
    await pass(3000);
    // Read afresh, because the press before the logout may or may not have reached the lamp.
    const wanted = !isOn();
    let hasObeyed: boolean | undefined;
    void press(wanted).then((is) => {
      hasObeyed = is;
    });
    await pass(6000);
    // The turn stands on both sides so that a failure names it; a press still open after 6 s
    // leaves `hasObeyed` undefined and fails too.
    expect([turn, hasObeyed, isOn(), app.online(LAMP)?.isOn]).toEqual([turn, true, wanted, wanted]);
  }
});
