import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {buildWith} from '../configs/testBuild';
import {provide} from '../platform/backing';
import type {DaliBusHandlers} from '../platform/daliBus/types';
import type {TcpPeer, TcpServerHandlers} from '../platform/tcpServer/types';
import {DaliMeshModule as driver} from './dali';
import {externalTcpDali} from './externalTcpDali';

const sent: [port: number, frame: number[]][] = [];
const told: object[] = [];
let bus: DaliBusHandlers;
let server: TcpServerHandlers;
let takeBack: () => void;
const note = (events: object[]) => void told.push(...events);

beforeEach(async () => {
  sent.length = told.length = 0;
  takeBack = provide({
    daliBus: {
      available: true,
      busCount: 2,
      async send(port, frame) {
        if (port > 1) throw new Error('no bus');
        sent.push([port, [...frame]]);
        return frame.length === 3 ? 7 : undefined;
      },
      listen(handlers) {
        bus = handlers;
        return () => undefined;
      },
    },
    tcpServer: {
      available: true,
      async listen(_, handlers) {
        server = handlers;
        return () => undefined;
      },
    },
  });
  buildWith({externalTcpDaliAllowedPeers: ['10.0.0.2']});
  Object.assign(driver, externalTcpDali);
  driver.addListener('notificationVendorResponse', note as never);
  driver.doInit();
});
afterEach(() => {
  driver.removeListener('notificationVendorResponse', note as never);
  driver.doDestroy();
  takeBack();
});

test('frames go to their bus, and what is seen there is told', () => {
  driver.sendCommand({bus: {port: 1}, valueArray: [255, 0]});
  driver.sendCommand({valueArray: [1, 2]});
  expect(sent).toEqual([[1, [255, 0]]]);
  bus.seen(0, [255, 0]);
  bus.shortCircuit(1);
  expect(told).toEqual([
    {opcode: 'daliMonitor', data: [255, 0], busIndex: 0},
    {opcode: 'daliShortCircuitWarning', busIndex: 1},
  ]);
  expect(told.map((event) => driver.parseVendorResponse?.(event as never))).toEqual(told);
});

test('an outside controller gets the outcome of its frames, however they arrive', async () => {
  const written: number[][] = [];
  const peer: TcpPeer = {
    remoteAddress: '10.0.0.2',
    remotePort: 5,
    write: (data) => void written.push([...data]),
    close: () => undefined,
  };
  server.connected?.(peer);
  const query = [0x55, 0xf1, 0xc1, 0x10, 0x20, 0xbb, 0, 1, 0, 0x66];
  const lost = [0x55, 0xf1, 0xff, 0, 0, 0xcc, 3, 1, 0, 0x66];
  const both = Uint8Array.from([0, 0x55, ...query, 0x66, ...lost]);
  server.received(peer, both.slice(0, 13));
  server.received(peer, both.slice(13));
  await vi.waitFor(() => expect(written).toHaveLength(2));
  expect(sent).toEqual([[0, [0xc1, 0x10, 0x20]]]);
  expect(written).toEqual([
    [0x55, 0xe1, 0xc1, 0x10, 0x20, 0xbb, 0, 0, 7, 0x66],
    [0x55, 0xe1, 0xff, 0, 0, 0xcc, 3, 1, 0, 0x66],
  ]);
  server.closed?.(peer);
  expect(driver.externalTcpDaliSockets).toEqual([]);
});
