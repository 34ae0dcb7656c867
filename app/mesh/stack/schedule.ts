// Clocks and alarms of the nodes.

import type {StackAlarm} from '../../platform/meshStack/types';
import {meshOpcodes} from '../opcodes';
import type {Session} from './session';

/** seconds from 1970 to 2000, where the mesh begins to count */
const TAI_FROM = 946_684_800;
/** seconds by which the time of the mesh is ahead of the time of day */
const TAI_AHEAD = 37;
const AHEAD_ZERO = 255;
const ZONE_ZERO = 64;
const QUARTER_MIN = 15;
/** Nobody is there when an alarm goes off: it is told until the node has said that it keeps it. */
const ALARM = {retries: 8, tryMs: 640};

/** Numbers side by side without gaps, the first from the lowest bit on. */
function packBits(fields: [value: number, width: number][]): number[] {
  const bits = fields.flatMap(([value, width]) =>
    Array.from({length: width}, (_, i) => Math.floor(value / 2 ** i) & 1),
  );
  return Array.from({length: Math.ceil(bits.length / 8)}, (_, at) =>
    bits.slice(at * 8, at * 8 + 8).reduce((sum, bit, i) => sum + bit * 2 ** i, 0),
  );
}

function unpackBits<K extends string>(widths: Record<K, number>, bytes: ArrayLike<number>): Record<K, number> {
  let at = 0;
  const read = (width: number) => {
    let value = 0;
    for (let i = 0; i < width; i++, at++) value += (((bytes[at >> 3] ?? 0) >> (at & 7)) & 1) * 2 ** i;
    return value;
  };
  return Object.fromEntries(Object.entries(widths).map(([name, width]) => [name, read(width as number)])) as never;
}

const alarmWidths = {
  alarmId: 4,
  year: 7,
  month: 12,
  day: 5,
  hour: 5,
  minute: 6,
  second: 6,
  week: 7,
  action: 4,
  transTime: 8,
  sceneId: 16,
} satisfies Record<keyof StackAlarm, number>;

const timeWidths = {seconds: 40, fraction: 8, uncertainty: 8, isAuthority: 1, ahead: 15, zone: 8};

const packed = <K extends string>(widths: Record<K, number>, values: Record<K, number>) =>
  packBits((Object.keys(widths) as K[]).map((name) => [values[name], widths[name]]));

export const createSchedule = ({send, ask}: Session) => ({
  /** The node takes over the phone's time and zone. */
  setTime(address: number): void {
    const now = new Date();
    const seconds = Math.floor(now.getTime() / 1000) - TAI_FROM + TAI_AHEAD;
    const zone = ZONE_ZERO - now.getTimezoneOffset() / QUARTER_MIN;
    const ahead = TAI_AHEAD + AHEAD_ZERO;
    const params = packed(timeWidths, {seconds, fraction: 0, uncertainty: 0, isAuthority: 0, ahead, zone});
    // Each answers, and is asked for its time later.
    send(address, meshOpcodes.TIME_SET, params, {topic: 'clock', isOnce: true});
  },

  /** 0: the clock was never set. */
  async getTime(address: number): Promise<{time: number}> {
    const {params} = await ask({
      to: address,
      opcode: meshOpcodes.TIME_GET,
      params: [],
      answerOpcode: meshOpcodes.TIME_STATUS,
      isQueued: true,
    });
    const {seconds, ahead} = unpackBits(timeWidths, params);
    return {time: seconds ? seconds + TAI_FROM - (ahead - AHEAD_ZERO) : 0};
  },

  async setAlarm(
    address: number,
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
  ): Promise<void> {
    const alarm = {alarmId, year, month, day, hour, minute, second, week, action, transTime: 0, sceneId};
    await ask({
      to: address,
      opcode: meshOpcodes.SCHD_ACTION_SET,
      params: packed(alarmWidths, alarm),
      answerOpcode: meshOpcodes.SCHD_ACTION_STATUS,
      isAnswer: ([first]) => (first & 15) === alarmId,
      isQueued: true,
      ...ALARM,
    });
  },

  async getAlarm(address: number, _relayTimes: number, alarmId: number): Promise<StackAlarm> {
    const {params} = await ask({
      to: address,
      opcode: meshOpcodes.SCHD_ACTION_GET,
      params: [alarmId],
      answerOpcode: meshOpcodes.SCHD_ACTION_STATUS,
      isAnswer: ([first]) => (first & 15) === alarmId,
      isQueued: true,
    });
    return unpackBits(alarmWidths, params);
  },
});
