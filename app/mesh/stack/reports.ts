// What nodes say becomes events of the stack. Answers to one question come in crowds: those of a short while are handed
// over together.

import type {StackEvents, StackReading} from '../../platform/meshStack/types';
import {meshOpcodes} from '../opcodes';
import {type Layout, readFields, u8, u16, type Values} from '../packets/fields';
import {percentOf, type Temperatures} from './lights';
import type {Session} from './session';
import type {Heard} from './transport';

const BUNCH_MS = 50;
const VENDOR_FROM = 0x10000;
/**
 * Moves a signed level, read as u16, into 0 to 0xffff: 0x8000 (the lowest) becomes 0, 0 becomes
 * 0x8000, and 0x7fff becomes 0xffff.
 */
const SIGNED = 0x8000;

type Reading =
  | {
      /**
       * Keeps the names of events whose payload may be a list of readings; the others turn into
       * `never` and drop out of the union.
       */
      [E in keyof StackEvents]: StackReading[] extends StackEvents[E] ? E : never;
    }[keyof StackEvents]
  | 'notificationDataGetOnOff';

/** While a lamp changes by degrees, the state that it goes to follows on the present one, with an octet for the time left. */
function targetIn(params: number[]): number[] {
  // Two states of equal size and one octet make an odd length: 5 octets give size 2, and the slice
  // starts at the target. A lone level of 2 octets gives 0.5 and a lone on/off octet gives 0, so
  // both stay whole.
  const size = (params.length - 1) / 2;
  return size > 0 && Number.isInteger(size) ? params.slice(size) : params;
}

const row = <L extends Layout>(event: Reading, layout: L, read: (values: Values<L>, from: number) => object) => ({
  event,
  read: (params: number[], from: number) => read(readFields(layout, targetIn(params)), from),
});

export function createReports({events, listen, overhear, after}: Session, temperatures: Temperatures) {
  const readings: Record<number, ReturnType<typeof row> | undefined> = {
    [meshOpcodes.G_ONOFF_STATUS]: row('notificationDataGetOnOff', {onOff: u8}, ({onOff}) => ({onOff})),
    [meshOpcodes.G_LEVEL_STATUS]: row('notificationDataGetLevel', {level: u16}, ({level}) => ({
      level: percentOf((level + SIGNED) & 0xffff),
    })),
    [meshOpcodes.LIGHTNESS_STATUS]: row('notificationDataGetLightness', {lightness: u16}, ({lightness}) => ({
      lightness: percentOf(lightness),
    })),
    [meshOpcodes.LIGHT_CTL_STATUS]: row(
      'notificationDataGetCtl',
      {lightness: u16, kelvin: u16},
      ({lightness, kelvin}, from) => ({lightness: percentOf(lightness), temp: temperatures.toPercent(from, kelvin)}),
    ),
    // An element of its own tells it.
    [meshOpcodes.LIGHT_CTL_TEMP_STATUS]: row('notificationDataGetTemp', {kelvin: u16}, ({kelvin}, from) => {
      const meshAddress = temperatures.nodeOf(from);
      // Spread after `meshAddress: from` by both callers, so the address of the node replaces that
      // of the element.
      return {meshAddress, temp: temperatures.toPercent(meshAddress, kelvin)};
    }),
  };

  let waiting = new Map<keyof StackEvents, object[]>();

  function drop() {
    // A new map rather than a cleared one, since `flush` still reads the old one.
    waiting = new Map();
  }
  function flush() {
    const bunch = waiting;
    drop();
    // A single record goes out bare and several as an array, so subscribers must take both forms.
    for (const [event, list] of bunch) events.emit(event, (list.length === 1 ? list[0] : list) as never);
  }
  function add(event: keyof StackEvents, record: object) {
    // Only the first record starts the timer, and later ones do not extend it: with records at 0
    // and 30 ms, both leave at about 50 ms.
    if (!waiting.size) after(BUNCH_MS, flush, drop);
    waiting.set(event, [...(waiting.get(event) ?? []), record]);
  }

  overhear(({from, opcode, params}) => {
    const reading = readings[opcode];
    // Goes out at once under one event name, without bunching, whichever status it was.
    if (reading && params.length) events.emit('lampOverheard', {meshAddress: from, ...reading.read(params, from)});
  });

  listen(({from, opcode, params, isConfiguration}: Heard) => {
    if (isConfiguration) return;
    const reading = readings[opcode];
    if (reading && params.length) add(reading.event, {meshAddress: from, ...reading.read(params, from)});
    // Vendor messages are passed on raw, even with empty `params`, unlike the readings above.
    if (opcode >= VENDOR_FROM) add('notificationVendorResponse', {opcode, meshAddress: from, params});
    // The layout needs four octets; the last two are character codes, so 0x31 and 0x32 give the
    // version "12".
    if (opcode === meshOpcodes.FIRMWARE_UPDATE_INFORMATION_STATUS && params.length >= 4) {
      const {version0, version1} = readFields({first: u8, count: u8, version0: u8, version1: u8}, params);
      events.emit('notificationDataGetVersion', {
        meshAddress: from,
        version: String.fromCharCode(version0, version1),
      });
    }
  });
}
