// The GATT connection that PDUs travel over.

import type {BleCentral} from '../../platform/bleCentral/types';
import {createJoiner, cut, proxyTypes} from './proxyPdu';

const uuid = (short: string) => `0000${short}-0000-1000-8000-00805f9b34fb`;

export const services = {
  provisioning: {service: uuid('1827'), write: uuid('2adb'), notify: uuid('2adc')},
  proxy: {service: uuid('1828'), write: uuid('2add'), notify: uuid('2ade')},
};
export type ServiceName = keyof typeof services;
/** Members and newcomers are looked for together, so that one scan serves whoever looks for either. */
export const meshServices = Object.values(services).map(({service}) => service);

const CONNECT_MS = 10_000;
/** Enough for the longest PDU in one piece; what the device agrees to may be less. */
const WANTED_MTU = 247;
const LEAST_MTU = 23;

export interface Bearer {
  /** Resolves when the PDU is on its way. Writes follow one another. */
  send(type: keyof typeof proxyTypes, pdu: Uint8Array): Promise<void>;
  close(): Promise<void>;
}

interface Ends {
  received(type: number, pdu: Uint8Array): void;
  lost(): void;
}

/** Rejects when the device cannot be reached, or does not offer the service. */
export async function openBearer(
  central: BleCentral,
  id: string,
  name: ServiceName,
  {received, lost}: Ends,
): Promise<Bearer> {
  const {service, write, notify} = services[name];
  await central.connect(id, {timeoutMs: CONNECT_MS, refreshGatt: true});
  let isOpen = true;
  let mtu = LEAST_MTU;
  let last: Promise<unknown> = Promise.resolve();
  const ends: (() => void)[] = [];

  function end() {
    if (!isOpen) return false;
    isOpen = false;
    for (const stop of ends) stop();
    return true;
  }
  const drop = () => {
    if (end()) lost();
  };
  const close = async () => {
    end();
    await central.disconnect(id);
  };

  try {
    ends.push(central.onDisconnected(id, drop));
    // A refused request leaves the usual size.
    mtu = await central.requestMtu(id, WANTED_MTU).catch(() => LEAST_MTU);
    const offered = await central.discover(id);
    if (!offered.some((each) => each.service.toLowerCase() === service)) {
      throw new Error(`The device does not offer the ${name} service.`);
    }
    ends.push(central.monitor(id, service, notify, createJoiner(received), drop));
  } catch (error) {
    await close().catch(() => undefined);
    throw error;
  }

  return {
    send(type, pdu) {
      const turn = last.then(async () => {
        for (const part of cut(proxyTypes[type], pdu, mtu)) {
          if (!isOpen) throw new Error('The link to the device was lost.');
          await central.write(id, service, write, part, false);
        }
      });
      last = turn.catch(() => undefined);
      return turn;
    },
    close,
  };
}
