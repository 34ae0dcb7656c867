/*
 * Drives the gateway list through a test building and checks what toggle and close do to the link.
 * A press with nothing connected links, a press while linked lets go, and closing must leave
 * neither a noted held device nor an open connection.
 */
import {expect, test, vi} from 'vitest';
import {heldElsewhere} from '../../../mesh/deviceLink/heldDevice';
import type {LinkState} from '../../../mesh/deviceLink/linkState';
import {openBuilding, pass, speaker} from '../../../mesh/deviceLink/testBuilding';
import {bleCentral} from '../../../platform/bleCentral';
import {createGatewayList} from './gatewayList';

const held = () => heldElsewhere('another page', '');

test('a press connects to a gateway, a press on another one only lets go of it', async () => {
  openBuilding('site');
  const open = vi.fn(() => true);
  let state = {} as LinkState;
  const list = createGatewayList({...speaker, open, changed: (next) => (state = next)});
  await pass(1000);
  const [first, second] = state.peripherals.map(({id}) => id);
  expect(state.peripherals.every(({name}) => name.startsWith('BLE-GATEWAY'))).toBe(true);

  void list.toggle(first);
  await pass(3000);
  expect(open).toHaveBeenCalledOnce();
  expect(held()).toMatchObject({id: first});
  // The first gateway is still connected, so toggle releases it without looking at the id it was
  // given. Linking to the second one therefore takes another press.
  void list.toggle(second);
  await pass(10_000);
  expect([state.connectedId, held(), await bleCentral.isConnected(first)]).toEqual(['', undefined, false]);
  expect(state.isScanning).toBe(false);
  void list.toggle(second);
  await pass(3000);
  expect(state.connectedId).toBe(second);
  list.close();
  await pass(1000);
  expect([held(), await bleCentral.isConnected(second)]).toEqual([undefined, false]);
});
