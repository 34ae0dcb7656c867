/*
 * Builds the operations of the driver for the clock and the alarms of a node. Each of them hands
 * its call of the stack over as a `send` function instead of making it at once: the setters go
 * through `sendPlain`, the getters through `sendAwaiting`, whose answer they then bring into the
 * form that the app expects.
 */
import type {AlarmFields, MeshModule} from '../../common/meshModule';
import {meshOpcodes} from '../opcodes';
import type {Core} from './core';
import {sendAwaiting, sendPlain} from './driverCommands';

type TimeRequest = Parameters<MeshModule['getTime']>[0];
type AlarmRequest = Parameters<MeshModule['getAlarm']>[0];

/** It has answered: no such alarm was ever set. */
export class NoAlarm extends Error {}

const hex = (value: number) => value.toString(16);

/** Clocks and alarms of the nodes. */
export function schedule(core: Core) {
  const {driver, stack} = core;

  return {
    /** The node takes over the phone's time. */
    setTime({meshAddress, immediate = false}: Parameters<MeshModule['setTime']>[0]): void {
      void sendPlain(core, {
        opcode: meshOpcodes.TIME_SET,
        immediate,
        send: () => stack.setTime(meshAddress),
        isAwaited: true,
      });
    },

    async getTime({meshAddress, relayTimes}: TimeRequest) {
      const answer = await sendAwaiting(core, {
        name: `getTime meshAddress ${hex(meshAddress)}`,
        request: `getTime @${meshAddress}`,
        send: () => stack.getTime(meshAddress, relayTimes),
      });
      // Whatever form the stack gives the time in, callers get a whole number.
      return {...answer, time: Math.trunc(Number(answer.time))};
    },

    /** Others do not wait until the node has taken it. */
    async setAlarm({
      meshAddress,
      alarmId,
      year = driver.ALARM_YEAR_ANY,
      month,
      day = driver.ALARM_DAY_ANY,
      hour = 0,
      minute = 0,
      second = 0,
      week = driver.ALARM_WEEK_ALL,
      action = driver.ALARM_ACTION_NO,
      type,
      sceneId = 0,
      immediate = false,
    }: AlarmFields): Promise<void> {
      const isOnce = type === driver.ALARM_TYPE_DAY;
      // The month counts from 0 and becomes a single bit, so 4 gives 0x10. Comparing with
      // undefined keeps month 0, which a test for truth would turn into all months.
      const monthMask = month === undefined ? driver.ALARM_MONTH_ALL : 1 << month;
      // An alarm for one day ignores the `day` and `week` it is given and takes today's date by
      // the phone's local time, with no week days.
      const [onDay, weekMask] = isOnce ? [new Date().getDate(), 0] : [day, week];
      const clock = [hour, minute, second] as const;
      let taken: unknown;
      const why = await sendPlain(core, {
        opcode: meshOpcodes.SCHD_ACTION_SET,
        immediate,
        send() {
          // Kept outside instead of returned, so that `sendPlain` gets no promise to wait for.
          taken = stack.setAlarm(meshAddress, alarmId, year, monthMask, onDay, ...clock, weekMask, action, sceneId);
        },
      });
      if (why) throw new Error(`setAlarm @${hex(meshAddress)} ${why}`);
      // A refusal by the stack reaches the caller through this wait.
      await taken;
    },

    async getAlarm({meshAddress, relayTimes, alarmId}: AlarmRequest) {
      const alarm = await sendAwaiting(core, {
        name: `getAlarm meshAddress ${hex(meshAddress)} alarmId ${alarmId}`,
        request: `getAlarm ${alarmId}@${meshAddress}`,
        send: () => stack.getAlarm(meshAddress, relayTimes, alarmId),
      });
      // All four must be zero. An alarm for one day has an empty week mask but still a bit for its
      // month, so it passes.
      if (!alarm.action && !alarm.week && !alarm.month && !alarm.year) {
        throw new NoAlarm(`${alarm.alarmId} getAlarm data 0`);
      }
      // The node stores no type: it is told from the day, where 0 means that the week days count.
      // Status is 0 just for the action that does nothing.
      return {
        ...alarm,
        status: Number(alarm.action !== driver.ALARM_ACTION_NO),
        type: alarm.day === 0 ? driver.ALARM_TYPE_WEEK : driver.ALARM_TYPE_DAY,
      };
    },
  };
}
