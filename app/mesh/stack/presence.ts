// Who is there? Nodes of the standard do not tell by themselves, so each is asked in turn while nobody wants anything else.

import {meshOpcodes} from '../opcodes';
import type {Session} from './session';

const BETWEEN_MS = 1500;
const MISSES = 3;
const OFFLINE = -1;

export function createPresence({events, queue, devices, ask, after, isLinked}: Session) {
  const misses = new Map<number, number>();
  /** last state told of each node */
  const told = new Map<number, number>();
  let isRunning = false;
  let at = 0;

  function tell(meshAddress: number, status: number) {
    if (told.get(meshAddress) === status) return;
    told.set(meshAddress, status);
    events.emit('notificationOnlineStatus', [{meshAddress, status}]);
  }

  async function askNext(): Promise<void> {
    const addresses = [...devices.keys()];
    const to = addresses[at++ % addresses.length];
    if (to === undefined || queue.length()) return;
    try {
      const {G_ONOFF_GET: opcode, G_ONOFF_STATUS: answerOpcode} = meshOpcodes;
      const {params} = await ask({to, opcode, params: [], answerOpcode, retries: 0, isQueued: true});
      misses.delete(to);
      tell(to, params[1] ?? params[0]);
    } catch {
      if (!isLinked()) return;
      misses.set(to, (misses.get(to) ?? 0) + 1);
      if ((misses.get(to) ?? 0) >= MISSES) tell(to, OFFLINE);
    }
  }

  const goOn = () => {
    isRunning = isLinked();
    if (isRunning) after(BETWEEN_MS, () => void askNext().finally(goOn));
  };

  events.add('deviceStatusLogin', () => {
    told.clear();
    misses.clear();
    if (!isRunning) goOn();
  });
}
