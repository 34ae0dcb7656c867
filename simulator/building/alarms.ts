import type {StackAlarm} from '../../app/platform/meshStack/types';
import type {Building} from './building';
import {type Device, isThere} from './device';

// Codes of the Scheduler Register for "whenever".
const ANY_YEAR = 100;
const ANY_DAY = 0;
const ANY_HOUR = 24;
/** a minute: any, every 15, every 20 */
const EVERY: Record<number, number | undefined> = {60: 1, 61: 15, 62: 20};
const TURN_OFF = 0;
const TURN_ON = 1;

const MINUTE_MS = 60_000;

function isDue({year, month, day, hour, minute, week}: StackAlarm, now: Date): boolean {
  const weekDay = (now.getDay() + 6) % 7;
  const every = EVERY[minute];
  return (
    (year === ANY_YEAR || year === now.getFullYear() % 100) &&
    Boolean(month & (1 << now.getMonth())) &&
    (day === ANY_DAY || day === now.getDate()) &&
    // An alarm for one day of the month names no week day.
    (week === 0 || Boolean(week & (1 << weekDay))) &&
    (hour === ANY_HOUR || hour === now.getHours()) &&
    (every ? now.getMinutes() % every === 0 : minute === now.getMinutes())
  );
}

function act(device: Device, now: number): boolean {
  if (device.clockAhead === undefined || !isThere(device)) return false;
  // What tells the time tells whole seconds: a moment before the minute is meant to be that minute.
  const clock = new Date(Math.round((now + device.clockAhead) / MINUTE_MS) * MINUTE_MS);
  const due = device.alarms.filter((alarm) => [TURN_OFF, TURN_ON].includes(alarm.action) && isDue(alarm, clock));
  for (const {action} of due) device.isOn = action === TURN_ON;
  return due.length > 0;
}

/** Lets the devices keep their alarms, to the minute of the phone's clock. Without alarms nothing runs. */
export function keepAlarms(building: Building) {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function wait() {
    if (timer || !building.state.devices.some(({alarms}) => alarms.length)) return;
    timer = setTimeout(
      () => {
        timer = undefined;
        const now = Date.now();
        if (building.state.devices.filter((device) => act(device, now)).length) building.touch();
        wait();
      },
      MINUTE_MS - (Date.now() % MINUTE_MS),
    );
  }

  building.listen(wait);
  wait();
}
