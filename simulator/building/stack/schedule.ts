/*
 * Sets and reads the clocks and alarms that the nodes keep. Each request carries an `act` that
 * works on the receiving device; setters are sent without waiting for an outcome, getters resolve
 * with the answer.
 */
import {meshOpcodes} from '../../../app/mesh/opcodes';
import type {StackAlarm} from '../../../app/platform/meshStack/types';
import type {Session} from './session';

const emptyAlarm = (alarmId: number): StackAlarm => ({
  alarmId,
  year: 0,
  month: 0,
  day: 0,
  hour: 0,
  minute: 0,
  second: 0,
  week: 0,
  action: 0,
  transTime: 0,
  sceneId: 0,
});

/** Clocks and alarms of the nodes. */
export const createSchedule = ({ask, send}: Session) => ({
  /** The nodes take over the phone's time. */
  setTime: (to: number) =>
    send({
      to,
      opcode: meshOpcodes.TIME_SET,
      act: (device, isRefused) => {
        // The clock is kept as its distance in ms from the phone's time, so 0 means equal.
        if (!isRefused) device.clockAhead = 0;
        return undefined;
      },
    }),

  getTime: (to: number, _relayTimes: number) =>
    ask({
      to,
      opcode: meshOpcodes.TIME_GET,
      act: ({clockAhead}) => ({
        time: clockAhead === undefined ? 0 : Math.floor((Date.now() + clockAhead) / 1000),
      }),
    }),

  setAlarm: (
    to: number,
    alarmId: number,
    year: number,
    month: number,
    day: number,
    hour: number,
    minute: number,
    second: number,
    week: number,
    action: number,
    sceneId: number,
  ) =>
    send({
      to,
      opcode: meshOpcodes.SCHD_ACTION_SET,
      act: (device, isRefused) => {
        if (isRefused) return undefined;
        const alarm = {alarmId, year, month, day, hour, minute, second, week, action, transTime: 0, sceneId};
        // Replaces an alarm of the same id, so an id occurs only once.
        device.alarms = [...device.alarms.filter((each) => each.alarmId !== alarmId), alarm];
        return undefined;
      },
    }),

  getAlarm: (to: number, _relayTimes: number, alarmId: number) =>
    ask({
      to,
      opcode: meshOpcodes.SCHD_ACTION_GET,
      // An unused id is answered with an alarm of zeros, not with an error.
      act: ({alarms}) => alarms.find((alarm) => alarm.alarmId === alarmId) ?? emptyAlarm(alarmId),
    }),
});
