// Keeps the clocks of the nodes right and learns their alarms.

import {getNodesOnline} from '../common/onlineQueries';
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
/** So many messages of those who press may go in between, where something holds them up. */
const IN_BETWEEN = 20;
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
    const pause = () => sleepMs(driver.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED);
    for (const {a: meshAddress} of nodes) {
      await pause();
      if (isOver()) break;
      // A node that does not answer ends the pass: the mesh is busy.
      const answer = await driver.getTime({meshAddress, relayTimes})?.catch(() => undefined);
      if (!answer || isOver()) break;
      if (Math.abs(answer.time * 1000 - Date.now()) <= TOLERANCE_MS) continue;
      await pause();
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
    for (const {a: meshAddress} of nodes) {
      for (const alarmId of alarmIds) {
        const isIt = (alarm: {meshAddress?: number; alarmId: number}) =>
          alarm.meshAddress === meshAddress && alarm.alarmId === alarmId;
        if (view().device.meshAlarm.some(isIt)) continue;
        const heldUpMs = IN_BETWEEN * (driver.messageMs?.() ?? 0);
        await sleepMs(driver.DELAY_MS_AFTER_UPDATE_MESH_COMPLETED + heldUpMs);
        if (isOver()) return ALARMS_EVERY_MS;
        await getAlarm({meshAddress, relayTimes, alarmId}).catch(() => undefined);
      }
    }
    return ALARMS_EVERY_MS;
  });

  return {time, alarms};
}
