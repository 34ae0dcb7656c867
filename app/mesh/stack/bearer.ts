// The GATT connection that PDUs travel over.

import {createLifetime} from '../../utils/lifetime';
import {messageOf} from '../../utils/messageOf';
import {memberService, newcomerService, spokenTo} from '../nearby';
import {createJoiner, cut, proxyTypes} from './proxyPdu';
import type {Session} from './session';

const uuid = (short: string) => `0000${short}-0000-1000-8000-00805f9b34fb`;

export const services = {
  provisioning: {service: newcomerService, write: uuid('2adb'), notify: uuid('2adc')},
  proxy: {service: memberService, write: uuid('2add'), notify: uuid('2ade')},
};
export type ServiceName = keyof typeof services;

const CONNECT_MS = 6000;
/** until the device has told what it offers, which mostly takes 0.6 s */
const OFFER_MS = 4000;
/** Enough for the longest PDU in one piece; what the device agrees to may be less. */
const WANTED_MTU = 247;
const LEAST_MTU = 23;

/** There is no link, or none any more. Another may come about. */
export class LinkEnded extends Error {
  name = 'LinkEnded';
}

export interface Bearer {
  isOpen(): boolean;
  /** Resolves when the PDU is on its way. Writes follow one another. */
  send(type: keyof typeof proxyTypes, pdu: Uint8Array): Promise<void>;
  /** Ends when all that was given to it has left the phone. */
  written(): Promise<unknown>;
  /** The outcome of the work; rejects as soon as the link ends. */
  whileOpen<T>(work: Promise<T>): Promise<T>;
  close(): Promise<void>;
}

interface Ends {
  received(type: number, pdu: Uint8Array): void;
  /** The link has ended by itself, after it was open. */
  lost?(): void;
}

/** Rejects when the device cannot be reached, or does not offer the service. */
export async function openBearer(
  {central, knownAs}: Pick<Session, 'central' | 'knownAs'>,
  id: string,
  name: ServiceName,
  {received, lost}: Ends,
): Promise<Bearer> {
  const {service, write, notify} = services[name];
  // The phone keeps what a device has offered, also when that has joined or left a network since. To ask anew takes a second.
  const isKnown = knownAs.has(id) || (name === 'provisioning' && spokenTo.has(id));
  const refreshGatt = isKnown && knownAs.get(id) !== name;
  const stops: (() => void)[] = [];
  let isOpen = true;
  let mtu = LEAST_MTU;
  let last: Promise<unknown> = Promise.resolve();
  const {end: reportEnd, whileOpen} = createLifetime();

  function end(reason: string): boolean {
    if (!isOpen) return false;
    isOpen = false;
    for (const stop of stops) stop();
    reportEnd(new LinkEnded(reason));
    return true;
  }
  /** What the phone does over a link fails with words of its own when that has gone, and only then it tells of the end. */
  const reasonOf = async (error: unknown) =>
    error instanceof LinkEnded || (await central.isConnected(id).catch(() => false))
      ? error
      : new LinkEnded(messageOf(error));
  const drop = () => {
    if (!end('The link to the device was lost.')) return;
    // The connection may be there still, while what the device says does not come through.
    central.disconnect(id).catch(() => undefined);
    lost?.();
  };
  const close = async () => {
    end('The link was given up.');
    await central.disconnect(id);
  };

  const endSilence = () => end('The device does not say what it offers.');
  let limit = setTimeout(endSilence, CONNECT_MS + OFFER_MS);
  try {
    await whileOpen(central.connect(id, {timeoutMs: CONNECT_MS, refreshGatt})).catch((error) => {
      throw new LinkEnded(messageOf(error));
    });
    clearTimeout(limit);
    limit = setTimeout(endSilence, OFFER_MS);
    if (!knownAs.has(id)) knownAs.set(id, undefined);
    stops.push(central.onDisconnected(id, drop));
    // A refused request leaves the usual size.
    mtu = await whileOpen(central.requestMtu(id, WANTED_MTU).catch(() => LEAST_MTU));
    const offered = await whileOpen(central.discover(id));
    if (!offered.some((each) => each.service.toLowerCase() === service)) {
      const text = `The device does not offer the ${name} service.`;
      throw refreshGatt ? new Error(text) : new LinkEnded(text);
    }
    if (refreshGatt) knownAs.set(id, name);
    const join = createJoiner(received);
    const hear = (part: Uint8Array) => {
      knownAs.set(id, name);
      join(part);
    };
    stops.push(central.monitor(id, service, notify, hear, drop));
  } catch (error) {
    const reason = await reasonOf(error);
    await close().catch(() => undefined);
    throw reason;
  } finally {
    clearTimeout(limit);
  }

  return {
    isOpen: () => isOpen,
    send(type, pdu) {
      const turn = last.then(async () => {
        for (const part of cut(proxyTypes[type], pdu, mtu)) {
          if (!isOpen) throw new LinkEnded('The link to the device was lost.');
          await whileOpen(central.write(id, service, write, part, false)).catch(async (error) => {
            throw await reasonOf(error);
          });
        }
      });
      last = turn.catch(() => undefined);
      return turn;
    },
    written: () => last,
    whileOpen,
    close,
  };
}
