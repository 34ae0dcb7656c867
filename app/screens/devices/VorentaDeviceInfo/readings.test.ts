import {expect, test} from 'vitest';
import {pass, shown, startSite} from '../../../cloud/vorenta/testSite';
import {type Block, createReader, type Reading} from './readings';

async function openPage(mac: string) {
  const site = await startSite();
  const {getState} = site.store;
  const {actions} = site.props();
  const link = (connected: boolean) =>
    site.store.dispatch({type: 'SET_MESH_CONNECT_STATUS', meta: {data: {connected, connectMeshAddress: 1}}});
  const readings: Partial<Record<Block, Reading>> = {};
  const reader = createReader({
    getState,
    actions,
    mac,
    told: (block, reading) => Object.assign(readings, {[block]: reading}),
    gotProfile: () => undefined,
  });
  return {...site, link, readings, reader};
}

const isNew = {isNew: true};

test('each block says why it could not be read, and one press reads all of them again', async () => {
  const {link, readings, reader, building} = await openPage('A4:C1:38:00:10:02');
  link(false);
  await reader.getAllDeviceInfo();
  const failure = 'Not yet connected, can be retried later';
  expect(readings).toEqual({profile: {failure}, telemetry: {failure}, identity: {failure}});
  expect(shown).toContain(failure);

  link(true);
  const again = reader.readAgain('telemetry');
  expect(readings.profile).toEqual({isRunning: true});
  await pass(3000);
  await again;
  expect(readings).toEqual({profile: isNew, telemetry: isNew, identity: isNew});

  building.device(2).isPowered = false;
  const silent = reader.readIdentity();
  await pass(8000);
  await silent;
  expect(readings.identity).toEqual({failure: 'Timeout, please try again'});
});
