// A device joins the network, over a connection of its own.

import {bytesToHex} from '@noble/ciphers/utils.js';
import {t} from '../../configs/t';
import {LOG} from '../../utils/log';
import {messageOf} from '../../utils/messageOf';
import {NeedsRestart} from '../driverFailure';
import {openBearer} from './bearer';
import {ASKS, type ClaimNote} from './claimNotes';
import {provision} from './provisioning';
import {proxyTypes} from './proxyPdu';
import type {Session} from './session';

const log = LOG.extend('MESH');

interface Steps {
  /** The device is connected. */
  begun(): void;
  /** Throws when the device cannot have so many addresses. Nothing has happened to it yet. */
  check(elementCnt: number): void;
  /** Writes down how the device can be known again, before it can have joined. */
  noteDown(note: ClaimNote): Promise<void>;
}

/** Nodes say at once what they are. */
const FIRST_WORD_MS = 4000;
/** Then most need a moment for their keys. A packet that was lost is said by nobody again, and waited for in vain. */
const ANSWER_MS = 6000;
const LONGEST_ANSWER_MS = 20_000;

/** What the device says, in turn. Some take part in one claim for as long as they have power, and say nothing to others. */
function createInbox(isPatient: boolean) {
  const waiting: Uint8Array[] = [];
  let taken: ((pdu: Uint8Array) => void) | undefined;
  let hasSpoken = false;
  return {
    put(pdu: Uint8Array): void {
      hasSpoken = true;
      if (taken) taken(pdu);
      else waiting.push(pdu);
      taken = undefined;
    },
    next: () =>
      new Promise<Uint8Array>((resolve, reject) => {
        const first = waiting.shift();
        if (first) return resolve(first);
        const silence = () => reject(new NeedsRestart(t('DeviceSaysNothingToItsClaim')));
        const answerMs = isPatient ? LONGEST_ANSWER_MS : ANSWER_MS;
        const timer = setTimeout(silence, hasSpoken ? answerMs : FIRST_WORD_MS);
        taken = (pdu) => {
          clearTimeout(timer);
          resolve(pdu);
        };
      }),
  };
}

/**
 * Rejects when the device is no member for certain. Once it was noted down, that is not certain: `failure` then tells that
 * its last word was not heard. `isPatient`: it may be one that takes long to answer.
 */
export async function join(
  session: Session,
  {id, mac, address, isPatient}: {id: string; mac: string; address: number; isPatient: boolean},
  {begun, check, noteDown}: Steps,
): Promise<{note: ClaimNote; failure?: unknown}> {
  const {numbers} = session;
  const {netKey, networkId} = session.needMesh().network;
  const inbox = createInbox(isPatient);
  const received = (type: number, pdu: Uint8Array) => type === proxyTypes.provisioning && inbox.put(pdu);
  const bearer = await openBearer(session, id, 'provisioning', {received});
  begun();
  const link = {
    send: (pdu: Uint8Array) => bearer.whileOpen(bearer.send('provisioning', pdu)),
    next: () => bearer.whileOpen(inbox.next()),
  };
  let note: ClaimNote | undefined;
  try {
    await provision(
      link,
      {netKey, ...numbers.iv(), address},
      {
        check,
        async noteKey(deviceKey, elementCnt) {
          const known = {
            mac,
            networkId: bytesToHex(networkId),
            address,
            elementCnt,
            deviceKey: bytesToHex(deviceKey),
            asks: ASKS,
          };
          await noteDown(known);
          note = known;
        },
      },
    );
  } catch (failure) {
    if (!note) throw failure;
    log.warn('The end of a claim was not heard:', messageOf(failure));
    return {note, failure};
  } finally {
    await bearer.close().catch(() => undefined);
  }
  if (!note) throw new Error('The device did not join.');
  return {note};
}
