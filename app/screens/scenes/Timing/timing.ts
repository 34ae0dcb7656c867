import type {MeshModule} from '../../../common/meshModule';
import type {MeshNode} from '../../../common/records';
import type {Time} from '../../../shell/widgets/TimeDialog';
import type {MeshAlarm} from '../../../store/device/state';

/** When lamps switch on and off by themselves. */
export interface Timing {
  isOn: boolean;
  /** every day; else on the present date alone */
  isRepeated: boolean;
  on: Time;
  off: Time;
}

/** An alarm that was switched off counts as none. */
const alarmOf = (alarms: readonly MeshAlarm[], address: number | undefined, id: 1 | 2) =>
  alarms.find((alarm) => alarm.meshAddress === address && alarm.alarmId === id && alarm.status);

const timeOf = (alarm: MeshAlarm | undefined, usual: Time): Time =>
  alarm ? {hour: alarm.hour ?? 0, minute: alarm.minute ?? 0} : usual;

/** What the first of the nodes keeps. */
export function timingOf(
  nodes: readonly Pick<MeshNode, 'a'>[],
  {meshAlarm, meshModule}: {meshAlarm: readonly MeshAlarm[]; meshModule?: MeshModule},
): Timing {
  const address = nodes.length ? nodes[0].a : meshModule?.defaultAllGroupAddress;
  const [on, off] = [alarmOf(meshAlarm, address, 1), alarmOf(meshAlarm, address, 2)];
  return {
    isOn: !!on,
    isRepeated: !on || on.type === meshModule?.ALARM_TYPE_WEEK,
    on: timeOf(on, {hour: 8, minute: 30}),
    off: timeOf(off, {hour: 17, minute: 30}),
  };
}

/** Those without an alarm, where others have one. */
export function forgotten(nodes: readonly MeshNode[], alarms: readonly MeshAlarm[]): MeshNode[] {
  const without = nodes.filter(({a}) => !alarmOf(alarms, a, 1));
  return without.length < nodes.length ? without : [];
}
