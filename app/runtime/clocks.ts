// Keeps the clocks of the nodes right and learns their alarms.

import type {MeshModule} from '../common/meshModule';
import {getNodesOnline} from '../common/onlineQueries';
import {ordersOf} from '../mesh/orders';
import {NoAlarm} from '../mesh/sigMesh/schedule';
import {uptime} from '../platform/uptime';
import {Questions} from '../utils/questions';
import {sleepMs} from '../utils/timing';
import type {Context} from './context';
import {createPasses} from './passes';

const TOLERANCE_MS = 60_000;
const TIME_EVERY_MS = 60_000;
const TIME_SOON_MS = 3000;
const ALARMS_EVERY_MS = 90_000;
const ALARMS_SOON_MS = 7000;
/** the alarms that the app sets: on and off */
const alarmIds = [1, 2];
/** Clocks go wrong slowly: one that was right is asked again so much later. */
const RIGHT_MS = 600_000;
/** Who did not tell an alarm is asked again in the next pass, then after twice the time, and so on until this. */
const SELDOM_MS = 3_600_000;
/** An old lamp on the way may take seconds for a question and its answer. Others have the air so many times as long. */
const REST = 10;
const LOOK_MS = 500;
/** far longer than the driver waits for a node */
const ALARM_TIMEOUT_MS = 60_000;

const localTime = () => {
  const now = new Date();
  return {
    year: now.getFullYear(),
    month: now.getMonth(),
    day: now.getDate(),
    hour: now.getHours(),
    minute: now.getMinutes(),
    second: now.getSeconds(),
  };
};

export function createClocks({view, actions, timers}: Context) {
  const questions = new Questions();
  /** when each node was found right, by MAC */
  const rightAt = new Map<string, number>();
  /** when each node is asked again for an alarm that it has not told, and how long that is */
  const later = new Map<string, {at: number; ms: number}>();
  let tookMs = 0;

  /** Whoever presses comes first. */
  async function rest(driver: MeshModule, isOver: () => boolean): Promise<void> {
    await sleepMs(Math.max(driver.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED, REST * tookMs));
    while (!isOver() && ordersOf(driver).isAwaited()) await sleepMs(LOOK_MS);
  }

  async function timed<T>(answer: Promise<T> | undefined): Promise<T | undefined> {
    const start = uptime();
    try {
      return await answer;
    } finally {
      tookMs = uptime() - start;
    }
  }

  function nodesToAsk() {
    const {device, nodesFetched} = view();
    const nodes = getNodesOnline({nodes: nodesFetched, nodesOnline: device.meshOnline});
    return {nodes, relayTimes: Math.min(nodes.length, device.meshModule?.RELAY_TIMES_MAX ?? 0)};
  }

  const time = createPasses(timers, 'time', async (isOver) => {
    const {meshModule: driver, connected, meshConfiging} = view().device;
    if (!connected || !driver?.getTime) return TIME_EVERY_MS;
    const {nodes, relayTimes} = nodesToAsk();
    if (meshConfiging || !nodes.length) return TIME_SOON_MS;
    // Without power a clock stops.
    for (const mac of rightAt.keys()) if (!nodes.some(({m}) => m === mac)) rightAt.delete(mac);
    for (const {a: meshAddress, m} of nodes) {
      if (uptime() < (rightAt.get(m) ?? -RIGHT_MS) + RIGHT_MS) continue;
      await rest(driver, isOver);
      if (isOver()) break;
      // A node that does not answer ends the pass: the mesh is busy.
      const answer = await timed(driver.getTime({meshAddress, relayTimes})).catch(() => undefined);
      if (!answer || isOver()) break;
      if (Math.abs(answer.time * 1000 - Date.now()) <= TOLERANCE_MS) {
        rightAt.set(m, uptime());
        continue;
      }
      await rest(driver, isOver);
      if (!isOver()) driver.setTime({meshAddress: driver.defaultAllGroupAddress ?? meshAddress, ...localTime()});
      break;
    }
    return TIME_EVERY_MS;
  });

  /** The store keeps what comes of it. */
  const getAlarm = (request: {meshAddress: number; relayTimes: number; alarmId: number}) => {
    const {meshModule: module} = view().device;
    return questions.ask({
      timeoutMs: ALARM_TIMEOUT_MS,
      send: ({answer: resolved, fail: rejected}) =>
        module && actions.getMeshAlarm({module, ...request, resolved, rejected}),
    });
  };

  const alarms = createPasses(timers, 'alarms', async (isOver) => {
    const {meshModule: driver, connected, meshConfiging} = view().device;
    if (!connected || !driver?.getAlarm) return ALARMS_EVERY_MS;
    if (meshConfiging) return ALARMS_SOON_MS;
    const {nodes, relayTimes} = nodesToAsk();
    for (const {a: meshAddress, m} of nodes) {
      for (const alarmId of alarmIds) {
        const isIt = (alarm: {meshAddress?: number; alarmId: number}) =>
          alarm.meshAddress === meshAddress && alarm.alarmId === alarmId;
        const key = `${m} ${alarmId}`;
        const {at, ms} = later.get(key) ?? {at: 0, ms: ALARMS_EVERY_MS / 2};
        if (uptime() < at || view().device.meshAlarm.some(isIt)) continue;
        await rest(driver, isOver);
        if (isOver()) return ALARMS_EVERY_MS;
        await timed(getAlarm({meshAddress, relayTimes, alarmId})).catch((failure) => {
          const nextMs = failure instanceof NoAlarm ? Number.POSITIVE_INFINITY : Math.min(2 * ms, SELDOM_MS);
          later.set(key, {at: uptime() + nextMs, ms: nextMs});
        });
      }
    }
    return ALARMS_EVERY_MS;
  });

  return {time, alarms};
}
