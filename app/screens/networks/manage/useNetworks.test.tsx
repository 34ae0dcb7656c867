/*
 * Draws the dialog of useNetworks in a bare component and checks which name it offers for a new
 * network. A name whose creation failed is offered again, until an update from the server lists a
 * network of that name.
 */
import {act} from 'react';
import {Provider} from 'react-redux';
import {expect, it} from 'vitest';
import {drawing} from '../../../../tools/drawing';
import {startHome} from '../../home/shared/testHome';
import {useNetworks} from './useNetworks';

const page = await drawing();
let networks: ReturnType<typeof useNetworks>;
const Networks = () => {
  networks = useNetworks();
  return networks.dialog;
};

it('offers the name of a network that was not made again, unless the server has listed it since', async () => {
  const row = {id: 9, name: 'Cellar', netKey: 'A1B2C3D4E5F60718293A4B5C6D7E8F90'};
  const home = startHome({reply: ({method, fail}) => (method === 'POST' ? fail() : {data: {rows: [row]}})});
  await page.draw(
    <Provider store={home.store}>
      <Networks />
    </Provider>,
  );
  const offered = async () => {
    await act(async () => networks.showModalCreateMeshName());
    return (page.find('Name') as HTMLInputElement).value;
  };
  await offered();
  await page.type('Name', 'Cellar');
  await page.press('SAVE');
  expect(await offered()).toBe('Cellar');
  await page.press('CANCEL');
  // The failed POST left Cellar remembered. This update gets the row with that name instead, so
  // isNameTaken finds it and the dialog falls back to Mesh and digits.
  await act(async () => {
    home.context.actions.updateDevices({});
    await home.pass(0);
  });
  expect(await offered()).toMatch(/^Mesh\d+$/);
  await page.draw();
});
