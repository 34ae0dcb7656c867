/*
 * Drives the TCP bridge with a fake bus driver in place of real sockets and buses. Frames go in as
 * hex through receive; what the bridge writes to peers lands in written, and what it sends to a
 * bus lands in onBus. Both are emptied before each test, so every expectation covers the whole
 * traffic of its test.
 */
import {beforeEach, expect, test} from 'vitest';
import {config} from '../configs/config';
import {buildWith} from '../configs/testBuild';
import {byteArray2HexString, hexString2ByteArray} from '../utils/hex';
import {externalTcpDali as bridge, type DaliBusDriver, type DaliBusEvent} from './externalTcpDali';

const listed = {remoteAddress: '10.0.0.2', remotePort: 5000};
/**
 * Differs from the listed peer in its address alone, which is what the bridge compares with the
 * allowed peers.
 */
const stranger = {remoteAddress: '10.0.0.3', remotePort: 5000};
const bytes = (hex: string) => hexString2ByteArray(hex.replaceAll(' ', ''));

let written: [address: string, frame: string][];
let driver: DaliBusDriver;
const onBus: object[] = [];

beforeEach(() => {
  buildWith({externalTcpDaliAllowedPeers: [listed.remoteAddress]});
  // Its parts come back as single bytes: 1, 2 and 34 are 01 02 22 in the answer.
  buildWith({package: {...config.package, version: '1.2.34'}});
  written = [];
  onBus.length = 0;
  driver = {
    externalTcpDaliSockets: [stranger, listed],
    daliBusAmount: 4,
    socketWrite: ({socket, data}) => written.push([socket.remoteAddress, byteArray2HexString(data)]),
    sendCommand: ({bus, valueArray, sender}) => onBus.push({port: bus.port, valueArray, sender}),
  };
});

const receive = (hex: string, socket = listed) =>
  bridge.onExternalTcpDaliData.call(driver, {data: Uint8Array.from(bytes(hex)), socket});

test.each([
  ['the version', '55 F0 01 00 00 00 00 00 00 66', '55F0010000AA01022266'],
  ['a fixed value', '55 F0 02 00 00 00 00 00 00 66', '55F0020000AA00008B66'],
  ['the number of buses', '55 F0 03 00 00 00 00 00 00 66', '55F0030000AA00000466'],
])('a listed peer learns %s', (_, question, answer) => {
  receive(question);
  expect(written).toEqual([[listed.remoteAddress, answer]]);
});

// The unknown question has a valid shape but no reply. The damaged frame ends in 67 instead of 66,
// the short one has nine bytes, and the last is a good frame from the wrong peer.
test.each([
  ['an unknown question', '55 F0 04 00 00 00 00 00 00 66', listed],
  ['a damaged frame', '55 F1 FF 00 00 CC 02 00 00 67', listed],
  ['a short frame', '55 F1 FF 00 00 CC 02 00 66', listed],
  ['another peer', '55 F1 FF 00 00 CC 02 00 00 66', stranger],
])('%s is left without an answer', (_, hex, socket) => {
  receive(hex, socket);
  expect([written, onBus]).toEqual([[], []]);
});

// In the first row byte 7 is 0, so the peer gets its own frame back with F1 turned into E0. In the
// second it is 1, so an E1 frame carries bus 1, status 0 and the value 9 that came back.
test.each([
  ['55 F1 FF 00 00 CC 02 00 00 66', 'write', [0xff, 0], 2, '55E0FF0000CC02000066'],
  ['55 F1 C1 10 20 BB 01 01 00 66', 'read', [0xc1, 0x10, 0x20], 1, '55E1C11020BB01000966'],
])('%s goes to its bus, and the outcome back', (hex, type, valueArray, port, outcome) => {
  receive(hex);
  const sender = '10.0.0.2:5000';
  expect(onBus).toEqual([{port, valueArray, sender}]);
  expect(bridge.getExternalTcpDaliDataType(bytes(hex))).toBe(type);
  const event: DaliBusEvent = {
    opcode: 'daliPassthrough',
    sender,
    isQuery: type === 'read',
    forwordFrame: valueArray,
    backwordFrame: 9,
    busIndex: port,
    busStatus: 0,
    externalTcpDaliData: bytes(hex),
  };
  bridge.onBusForExternalTcpDali.call(driver, event);
  // The same address with another port is another sender, so this outcome finds no socket and adds
  // nothing to written.
  bridge.onBusForExternalTcpDali.call(driver, {...event, sender: '10.0.0.2:5001'});
  expect(written).toEqual([[listed.remoteAddress, outcome]]);
});

test('listed peers see the traffic of every bus', () => {
  // The empty frame and the one of four bytes are passed over, which leaves two messages, both for
  // the listed peer.
  for (const data of [[0xff, 0], [0x12], [], [1, 2, 3, 4]]) {
    bridge.onBusForExternalTcpDali.call(driver, {opcode: 'daliMonitor', data, busIndex: 0});
  }
  expect(written).toEqual([
    [listed.remoteAddress, '55F2FF0000CC00000066'],
    [listed.remoteAddress, '55F2120000EE00000066'],
  ]);
});
