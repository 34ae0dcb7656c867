import {expect} from 'vitest';
import {logIn} from '../simulator/cloud/testApp';
import {journey} from './app';
import {until} from './home';

const lampsOn = () => globalThis.simulator?.building.state.devices.filter(({isOn}) => isOn).length;

journey('lamps of the building obey the cloud, as far as their gateways reach', {scenario: 'site'}, async (app) => {
  const {email, password} = app.cloud.account;
  const user = await logIn(app.cloud, email, password);
  const countOnline = async () =>
    (await user.get('networkListRequest')).rows.map(({lightOnlineCnt}: {lightOnlineCnt: number}) => lightOnlineCnt);
  await until(countOnline, [28, 21, 0]);
  const [map] = await user.get('areaMapListGET');
  for (const {id: areaId, gatewayOnlineCnt} of await user.get('areaListGET', {mapId: map.id})) {
    const {status} = await user.ask('areaCtrlPOST', {areaId, onOff: true, level: 30});
    expect(status).toBe(gatewayOnlineCnt ? 200 : 409);
  }
  await until(() => app.page.evaluate(lampsOn), 36);
});
