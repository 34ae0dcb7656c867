/*
 * Runs `deleteGateway` in a started app against a scripted server, and checks the request, the
 * last toast and how many gateways are left. A 404 counts as deleted; after any other failure the
 * gateway stays.
 */
import {expect, test} from 'vitest';
import {scriptServer} from '../../../cloud/scriptedServer';
import {pass, startApp} from '../../../runtime/testPhone';
import {deleteGateway} from './deleteGateway';

test.each([
  ['takes it', 200, 'Success', 0],
  ['has never heard of it', 404, 'Success', 0],
  ['fails', 500, 'no', 1],
  ['is silent', undefined, 'Delete gateway on server failed', 1],
])('a gateway known by its serial number alone goes where the server %s', async (_, status, text, left) => {
  const app = await startApp('gatewayOffline', {
    prepare(mesh, entries) {
      Object.assign(mesh, {cloudId: 7});
      // Without an `id` the request has to go by serial number; the `cloudId` above makes the
      // server be asked at all.
      for (const gateway of mesh.gateways) delete gateway.id;
      entries.user = {secret: {token: 'T'}};
    },
  });
  const [gateway] = app.mesh().gateways;
  const server = scriptServer(({answer, fail}) => {
    if (status) answer(status === 200 ? {data: {}} : [{error: 'no'}], status);
    else fail();
  });
  deleteGateway({getState: app.store.getState, actions: app.actions}, gateway);
  // Nothing is sent until the warning is confirmed.
  app.alerts.at(-1)?.press('Confirm');
  await pass(1000);
  server.end();
  expect(server.asked.map(({url, method}) => [method, new URL(url).search])).toContainEqual([
    'DELETE',
    `?gatewaySN=${gateway.sn}`,
  ]);
  expect([app.shown.at(-1)?.text1, app.mesh().gateways.length]).toEqual([text, left]);
});
