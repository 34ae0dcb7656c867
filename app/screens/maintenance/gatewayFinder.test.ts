import {expect, test} from 'vitest';
import {openBuilding, pass} from '../../mesh/deviceLink/testBuilding';
import {bleCentral} from '../../platform/bleCentral';
import {eventEmitter} from '../../utils/eventEmitter';
import {type FinderMode, findGateway} from './gatewayFinder';

const GATEWAY = 'A4:C1:38:00:20:0A';

function start() {
  const {building} = openBuilding('fresh');
  // The runtime keeps all devices around the phone awake.
  building.startBeacon(GATEWAY);
  const modes: FinderMode[] = [];
  const events: string[] = [];
  const note = (name: string) => () => void events.push(name);
  const [gone, back] = [note('gone'), note('back')];
  eventEmitter.on('DisconnectedPeripheral', gone);
  eventEmitter.on('ConnectedPeripheral', back);
  let isTabOnTop = true;
  const open = ({name}: {name: string}) => {
    if (isTabOnTop) events.push(name);
    const wasOnTop = isTabOnTop;
    isTabOnTop = false;
    return wasOnTop;
  };
  const stop = findGateway({mac: GATEWAY, open, changed: (mode) => modes.push(mode)});
  const end = () => {
    stop();
    eventEmitter.off('DisconnectedPeripheral', gone);
    eventEmitter.off('ConnectedPeripheral', back);
  };
  return {building, modes, events, end};
}

test('its settings open once, and hear of a link that was lost and found again', async () => {
  const {events, modes, end} = start();
  await pass(5000);
  expect([events, modes]).toEqual([['BLE-GATEWAY-00200A'], ['connected']]);
  await bleCentral.disconnect(GATEWAY);
  await pass(5000);
  expect(events.slice(1)).toEqual(['gone', 'back']);
  end();
  await pass(5000);
  expect([events.length, await bleCentral.isConnected(GATEWAY)]).toEqual([3, false]);
});

test('a gateway without power, or one that takes no connection, is not searched for ever', async () => {
  const dark = start();
  dark.building.change(GATEWAY, {isPowered: false});
  await pass(11_000);
  expect([dark.modes, dark.events]).toEqual([['scanError'], []]);
  dark.end();
  const busy = start();
  busy.building.order({kind: 'refused', of: 'connect'});
  await pass(5000);
  expect([busy.modes, busy.events]).toEqual([['scanError'], []]);
  busy.end();
});
