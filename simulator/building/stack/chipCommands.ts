/*
 * Turns commands that the app composed itself into requests, and the answers that arrive into
 * events. Both ways of sending build the same kind of request: its act lets the device answer from
 * the table, and its arrived hands what comes back to report. There, vendor answers go out whole,
 * while known states of the standard models are unpacked first. One transaction counter serves all
 * commands of a stack.
 */
import {readFields} from '../../../app/mesh/packets/fields';
import type {MeshStack, StackReading} from '../../../app/platform/meshStack/types';
import type {Arrival} from '../air';
import {answers} from '../answers';
import type {Reply} from '../answers/reply';
import {sigStates, toPercent} from '../answers/sig';
import type {Request, Session} from './session';

type ReadingEvent =
  | 'notificationDataGetOnOff'
  | 'notificationDataGetLevel'
  | 'notificationDataGetLightness'
  | 'notificationDataGetCtl'
  | 'notificationDataGetTemp';

const NO_ANSWER = -1;
/**
 * Vendor opcodes in Bluetooth mesh are three bytes long, those of the standard models one or two,
 * so this limit parts them.
 */
const VENDOR_FROM = 0x10000;

const {onOff, level, lightness, ctl, temperature, firmware} = sigStates;

/** How the stack reports the states of the standard models. */
const reports: Record<number, [ReadingEvent, (params: number[]) => Record<string, number>] | undefined> = {
  [onOff.opcode]: ['notificationDataGetOnOff', (params) => readFields(onOff.layout, params)],
  [level.opcode]: [
    'notificationDataGetLevel',
    (params) => ({level: toPercent(readFields(level.layout, params).level)}),
  ],
  [lightness.opcode]: [
    'notificationDataGetLightness',
    (params) => ({lightness: toPercent(readFields(lightness.layout, params).lightness)}),
  ],
  [ctl.opcode]: [
    'notificationDataGetCtl',
    (params) => {
      const state = readFields(ctl.layout, params);
      return {lightness: toPercent(state.lightness), temp: toPercent(state.temperature)};
    },
  ],
  [temperature.opcode]: [
    'notificationDataGetTemp',
    (params) => ({temp: toPercent(readFields(temperature.layout, params).temperature)}),
  ],
};

/**
 * A single item goes out bare and not as a list of one, so listeners must cope with both forms.
 */
const oneOrList = <T>(list: T[]) => (list.length === 1 ? list[0] : list);

/** The messages that the app puts together itself, and what it hears of the answers. */
export function createCommands({
  building,
  events,
  send,
  ask,
}: Session): Pick<MeshStack, 'sendCommand' | 'sendCommandRsp'> {
  let transactionId = 0;

  // Takes all that arrived together and emits at most one event for each kind of reading, however
  // many nodes answered.
  function report(arrivals: Arrival<Reply>[]) {
    const readings = new Map<ReadingEvent, StackReading[]>();
    const vendor = arrivals.filter(({answer}) => answer.opcode >= VENDOR_FROM);
    for (const {from, answer} of arrivals) {
      // An opcode without an entry gives two undefined values and is passed over here.
      const [event, read] = reports[answer.opcode] ?? [];
      if (event && read) {
        const list = readings.get(event) ?? [];
        readings.set(event, list);
        list.push({meshAddress: from, ...read(answer.params)});
      }
      // Versions are emitted one by one, never as a list. The two bytes are character codes: 50
      // and 49 make "21".
      if (answer.opcode === firmware.opcode) {
        const {version0, version1} = readFields(firmware.layout, answer.params);
        events.emit('notificationDataGetVersion', {
          meshAddress: from,
          version: String.fromCharCode(version0, version1),
        });
      }
    }
    for (const [event, list] of readings) events.emit(event, oneOrList(list) as never);
    if (vendor.length) {
      const responses = vendor.map(({from, answer}) => ({...answer, meshAddress: from}));
      events.emit('notificationVendorResponse', oneOrList(responses));
    }
  }

  function request(
    opcode: number,
    to: number,
    params: number[],
    tidPosition: number,
    isImmediate: boolean,
  ): Request<Reply> {
    // Keeps the low byte of each value: -1 becomes 255.
    const bytes = params.map((value) => value & 0xff);
    if (tidPosition >= 0) {
      // Short parameters are filled up with zeros: [1] with position 3 becomes [1, 0, 0, number].
      // A position inside the parameters overwrites the value there.
      while (bytes.length < tidPosition) bytes.push(0);
      // Set once a request and not once a sending, so repeats carry the same number. After 255 it
      // starts again at 0.
      bytes[tidPosition] = transactionId++ & 0xff;
    }
    const {laserKey} = building.state;
    return {
      opcode,
      to,
      isImmediate,
      // For an opcode that the table lacks this gives undefined, which stands for no answer.
      act: (device, isRefused) => answers[opcode]?.(device, bytes, {isRefused, laserKey}),
      arrived: report,
    };
  }

  /** The stack sends again by itself when an answer is due. */
  const sendCommandRsp: MeshStack['sendCommandRsp'] = (
    opcode,
    address,
    params,
    rspOpcode,
    relayTimes,
    retryCnt,
    tidPosition,
    immediate,
  ) =>
    ask(
      request(opcode, address, params, tidPosition, immediate),
      retryCnt,
      (answer) => answer.opcode === rspOpcode,
      relayTimes,
    );

  return {
    sendCommandRsp,
    sendCommand(opcode, address, params, rspOpcode, tidPosition, immediate) {
      // With an expected answer there are up to two retries. The caller gets no promise, so a
      // failure is swallowed here; without the catch, a silent node would leave an unhandled
      // rejection.
      if (rspOpcode === NO_ANSWER) send(request(opcode, address, params, tidPosition, immediate));
      else sendCommandRsp(opcode, address, params, rspOpcode, 0, 2, tidPosition, immediate).catch(() => undefined);
    },
  };
}
