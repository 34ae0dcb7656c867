import {createEvents} from '../../../app/mesh/stack/events';
import {createQueue} from '../../../app/mesh/stack/queue';
import type {StackDevice} from '../../../app/platform/meshStack/types';
import {byteArray2HexString} from '../../../app/utils/hex';
import {type Arrival, broadcast, isUnicast, type Message} from '../air';
import type {Building} from '../building';
import {type Device, isGone} from '../device';

interface Keys {
  netKey: string;
  appKey: string;
  /** the phone's own address */
  address: number;
  ivIndex: number;
}

export interface Request<A> {
  to: number;
  opcode: number;
  act: Message<A>['act'];
  /** absent: secured with the application key */
  deviceKey?: string;
  isImmediate?: boolean;
  arrived?(arrivals: Arrival<A>[]): void;
}

const TRY_MS = 1280;
/**
 * Sequence numbers are reported before they are used, this many at a time: whoever starts again from the last report
 * never uses one twice.
 */
const SNO_STEP = 128;
const SNO_MARGIN = 32;

export type Session = ReturnType<typeof createSession>;

/** What the parts of the stack share: keys, sequence number, queue, events and the node that links it to the mesh. */
export function createSession(building: Building) {
  const events = createEvents();
  const queue = createQueue();
  /** device keys by address */
  const deviceKeys = new Map<number, string>();
  const timers = new Set<ReturnType<typeof setTimeout>>();
  /** ends of the questions that wait for their answers */
  const open = new Set<() => void>();
  let keys: Keys | undefined;
  let sno = 0;
  let reportedSno = 0;

  /** Nothing runs on after the stack was destroyed. */
  function after(ms: number, run: () => void) {
    const timer = setTimeout(() => {
      timers.delete(timer);
      run();
    }, ms);
    timers.add(timer);
    return timer;
  }

  function reportSno() {
    reportedSno = sno + SNO_STEP;
    after(0, () =>
      events.emit('saveOrUpdateJS', {provisionerSno: reportedSno, provisionerIvIndex: keys?.ivIndex ?? 0}),
    );
  }

  const session = {
    building,
    events,
    queue,
    deviceKeys,
    after,
    reportSno,
    link: undefined as Device | undefined,
    keys: () => keys,

    setKeys(newKeys: Keys, devices: StackDevice[], startSno: number) {
      const isSameSource = keys?.netKey === newKeys.netKey && keys.address === newKeys.address;
      sno = isSameSource ? Math.max(sno, startSno) : startSno;
      keys = newKeys;
      deviceKeys.clear();
      for (const {meshAddress, dhmKey} of devices) deviceKeys.set(meshAddress, byteArray2HexString(dhmKey));
    },
    stop() {
      for (const timer of timers) clearTimeout(timer);
      timers.clear();
      queue.clear();
      for (const end of open) end();
      keys = undefined;
      session.link = undefined;
    },

    /** Puts a message in the queue. Without a link it goes nowhere when its turn comes. */
    send<A>(
      {to, opcode, act, deviceKey, isImmediate = false, arrived}: Request<A>,
      turn: {sent?(): void; dropped?(): void} = {},
    ) {
      const send = () => {
        turn.sent?.();
        if (!keys || !session.link || isGone(session.link)) return;
        sno++;
        if (sno > reportedSno - SNO_MARGIN) reportSno();
        const {netKey, appKey, address: from} = keys;
        const security = deviceKey === undefined ? {appKey} : {deviceKey};
        broadcast(building, {netKey, ...security, from, to, sno, opcode, act}, (arrivals) => {
          if (keys) arrived?.(arrivals);
        });
      };
      queue.add({send, drop: () => turn.dropped?.()}, isImmediate);
    },

    /** Sends again until the right node has answered, or so many of those that share an address. */
    ask<A>(
      request: Request<A>,
      retries = 2,
      isAnswer: (answer: A) => boolean = () => true,
      answersDue = 1,
    ): Promise<A> {
      return new Promise((resolve, reject) => {
        let timer: ReturnType<typeof setTimeout> | undefined;
        let triesLeft = retries;
        const answered = new Set<number>();
        const end = () => {
          clearTimeout(timer);
          triesLeft = 0;
          open.delete(cancel);
        };
        const fail = (reason: string) => {
          end();
          reject(new Error(`${reason}: opcode ${request.opcode.toString(16)}`));
        };
        const cancel = () => fail('cancelled');
        const isExpected = ({from, answer}: Arrival<A>) =>
          (!isUnicast(request.to) || from === request.to) && isAnswer(answer);
        const arrived = (arrivals: Arrival<A>[]) => {
          request.arrived?.(arrivals);
          const expected = arrivals.filter(isExpected);
          for (const {from} of expected) answered.add(from);
          if (!expected.length || answered.size < answersDue) return;
          end();
          resolve(expected[0].answer);
        };
        const attempt = (isImmediate?: boolean) =>
          session.send(
            {...request, isImmediate, arrived},
            {
              sent: () => {
                timer = after(TRY_MS, () => (triesLeft-- > 0 ? attempt(true) : fail('no answer')));
              },
              dropped: cancel,
            },
          );
        open.add(cancel);
        attempt(request.isImmediate);
      });
    },
  };
  return session;
}
