import {expect, test} from 'vitest';
import {openBuilding, pass, speaker} from '../../mesh/deviceLink/testBuilding';
import {bleCentral} from '../../platform/bleCentral';
import {eventEmitter} from '../../utils/eventEmitter';
import {type FinderMode, findGateway} from './gatewayFinder';

const GATEWAY = 'A4:C1:38:00:20:0A';

function start() {
  const {building} = openBuilding('fresh');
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
  const finder = findGateway({...speaker, mac: GATEWAY, open, changed: (mode) => modes.push(mode)});
  const end = () => {
    finder.close();
    eventEmitter.off('DisconnectedPeripheral', gone);
    eventEmitter.off('ConnectedPeripheral', back);
  };
  return {building, finder, modes, events, end};
}

test('its settings open once, and hear of a link that was lost and found again', async () => {
  const {events, modes, end} = start();
  await pass(10_000);
  expect([events, modes]).toEqual([['BLE-GATEWAY-00200A'], ['connected']]);
  await bleCentral.disconnect(GATEWAY);
  await pass(5000);
  expect(events.slice(1)).toEqual(['gone', 'back']);
  end();
  await pass(5000);
  expect([events.length, await bleCentral.isConnected(GATEWAY)]).toEqual([3, false]);
});

test.each([0, 60_000])('a gateway that was away for %s ms is there again as soon as it is heard', async (awayMs) => {
  const {building, events, end} = start();
  await pass(10_000);
  // Behind the link it has fallen asleep.
  await pass(120_000);
  if (awayMs) building.change(GATEWAY, {isInReach: false});
  else await bleCentral.disconnect(GATEWAY);
  await pass(awayMs);
  building.change(GATEWAY, {isInReach: true});
  await pass(2500);
  expect(events.at(-1)).toBe('back');
  end();
});

test('a gateway without power is searched again when the user wants it, one that takes no connection is given up', async () => {
  const dark = start();
  dark.building.change(GATEWAY, {isPowered: false});
  await pass(16_000);
  expect([dark.modes, dark.events]).toEqual([['scanError'], []]);
  dark.building.change(GATEWAY, {isPowered: true});
  dark.finder.tryAgain();
  await pass(10_000);
  expect([dark.modes, dark.events]).toEqual([['scanError', 'scan', 'connected'], ['BLE-GATEWAY-00200A']]);
  dark.end();
  const busy = start();
  busy.building.order({kind: 'refused', of: 'connect'});
  await pass(10_000);
  expect([busy.modes, busy.events]).toEqual([['scanError'], []]);
  busy.end();
});
