/*
 * Answers a reading of the device list only after a removal has gone through, to show that
 * readMembers drops the older list and reads once more.
 */
import {expect, test} from 'vitest';
import {scriptServer} from './scriptedServer';
import {deviceService} from './services/deviceService';
import {requests} from './vorenta/requests';

test('a list of devices that was on its way while some left or joined is read again', async () => {
  const {asked, end} = scriptServer();
  const next = async (count: number) => {
    await expect.poll(() => asked.length).toBe(count);
    return asked[count - 1];
  };
  const reading = deviceService.getDevConfig(7);
  const first = await next(1);
  void requests.fetchDelNodes({networkId: 7, nodeType: 'light', nodes: [{id: 3}]});
  (await next(2)).answer({data: {}});
  await expect.poll(() => asked.length).toBe(2);
  first.answer({data: {lights: [{id: 3}]}});
  (await next(3)).answer({data: {lights: []}});
  expect(await reading).toEqual({data: {lights: []}});
  // Two readings and one removal: nothing changed during the second reading, so it was the last.
  expect(asked).toHaveLength(3);
  end();
});
