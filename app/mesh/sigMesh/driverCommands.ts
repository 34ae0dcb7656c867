import type {MeshCommand} from '../../common/meshModule';
import {uptime} from '../../platform/uptime';
import type {Core} from './core';

const NOBODY = -1;
const hex = (value: number) => value.toString(16);

interface Awaited<A> {
  /** names the command when an immediate one cancels it */
  name: string;
  /** names it when the answer does not come */
  request: string;
  retryCnt?: number;
  send(): Promise<A>;
}

/** The stack leaves its pauses itself, where it gives turns. */
const pauseOf = ({driver, stack}: Core) => (stack.inTurn ? 0 : driver.DELAY_MS_COMMAND);

/** Sends in turn, and holds the queue until the answer, the failure or the time-out is there. */
export function sendAwaiting<A>(core: Core, {name, request, retryCnt, send}: Awaited<A>) {
  const {driver, queue, questions} = core;
  return new Promise<A>((resolve, reject) => {
    queue.add({
      run: async () => {
        const timeoutMs = driver.getCmdRspTimeoutMs(retryCnt);
        const answer = questions.ask<A>({
          timeoutMs,
          timeoutText: `${request} time out ${timeoutMs}ms`,
          send: (asker) => void send().then(asker.answer, asker.fail),
        });
        resolve(answer);
        await answer.catch(() => undefined);
        return pauseOf(core);
      },
      cancel: (reason) => reject(new Error(`${name} ${reason}`)),
    });
  });
}

interface Plain {
  opcode: number;
  immediate: boolean;
  isInTurn?: boolean;
  /** may give a promise that ends when the command is out */
  send(): unknown;
  /** It names an answer, which has its time before the next command goes. */
  isAwaited?: boolean;
}

/** Sends in turn, or at once in place of whatever waits. Ends when the command is out, or never will be. */
export function sendPlain(core: Core, {opcode, immediate, isInTurn, send, isAwaited}: Plain): Promise<unknown> {
  const {driver, queue} = core;
  if (isInTurn) return Promise.resolve(send());
  if (immediate) {
    if (queue.length) driver.clearCommandFifo({opcodeImmediate: opcode});
    return Promise.resolve(send());
  }
  return new Promise((resolve) => {
    queue.add({
      run() {
        const start = uptime();
        const out = send();
        resolve(out);
        const pause = isAwaited && !(out instanceof Promise) ? driver.getCmdRspTimeoutMs() : pauseOf(core);
        return out instanceof Promise ? out.then(() => Math.max(0, start + pause - uptime())) : pause;
      },
      cancel: resolve,
    });
  });
}

export function commands(core: Core) {
  const {driver, stack, queue} = core;

  return {
    addCommandFifo: queue.add.bind(queue),

    clearCommandFifo({opcodeImmediate}: {opcodeImmediate: number}): void {
      stack.clearCommandQueue();
      queue.clear(`is canceled by opcodeImmediate ${hex(opcodeImmediate)}`);
    },

    getCommandQueueLength: () => stack.getCommandQueueLength(),
    getCommandsQueueIntervalMs: () => driver.DELAY_MS_COMMAND,
    setCommandsQueueIntervalMs(ms: number): void {
      stack.setCommandsQueueIntervalMs(ms);
      driver.DELAY_MS_COMMAND = ms;
    },

    /** Grows with what the stack has yet to send. */
    getCmdRspTimeoutMs: (retryCnt = 2): number =>
      driver.getCommandQueueLength() * driver.DELAY_MS_COMMAND + (retryCnt + 1) * driver.DELAY_MS_CMD_RSP_TIMEOUT,

    sendCommand({
      opcode,
      meshAddress,
      valueArray,
      rspOpcode = NOBODY,
      tidPosition = NOBODY,
      immediate = false,
      isInTurn,
      topic,
      isOnce,
      times,
    }: MeshCommand): Promise<unknown> {
      return sendPlain(core, {
        opcode,
        immediate,
        isInTurn,
        send: () =>
          stack.sendCommand(opcode, meshAddress, valueArray, rspOpcode, tidPosition, immediate, {topic, isOnce, times}),
        isAwaited: rspOpcode !== NOBODY,
      });
    },

    sendCommandRsp({
      opcode,
      meshAddress,
      valueArray,
      rspOpcode = NOBODY,
      relayTimes = 0,
      retryCnt = 2,
      tidPosition = NOBODY,
      immediate = false,
    }: MeshCommand & {relayTimes?: number; retryCnt?: number}): Promise<unknown> {
      if (immediate) driver.clearCommandFifo({opcodeImmediate: opcode});
      return sendAwaiting(core, {
        name: `opcode ${hex(opcode)}`,
        request: `sendCommandRsp @${hex(meshAddress)} opcode ${hex(opcode)}`,
        retryCnt,
        // The queue is clear by now, which is all that "immediate" asks for.
        send: () =>
          stack.sendCommandRsp(opcode, meshAddress, valueArray, rspOpcode, relayTimes, retryCnt, tidPosition, false),
      });
    },
  };
}
