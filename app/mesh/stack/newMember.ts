// What a device is given that has just joined the network: the key of the application, for all its models.

import {hexToBytes} from '@noble/ciphers/utils.js';
import {t} from '../../configs/t';
import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {messageOf} from '../../utils/messageOf';
import {sleepMs, sleepWhile} from '../../utils/timing';
import {NeedsRestart, NotHeard} from '../driverFailure';
import {AddressesTaken, checkAddresses, elementsIn} from './addresses';
import type {ClaimNote} from './claimNotes';
import {createConfiguration, KeyForgotten} from './configuration';
import type {KeptLink} from './keptLink';
import {BETWEEN_TRIES_MS, type createMemberLinks} from './memberLinks';
import type {ProxyHolder} from './proxy';
import type {Session} from './session';
import type {Limit} from './turns';

const log = LOG.extend('MESH');

/** By then the phone has missed a device that does not answer any more. To end a dead link itself would take it longer. */
const MISSED_MS = 2000;
const LOOK_MS = 50;
/** A new member that another one reaches answers by then; else the phone links itself to it. */
const SOON_MS = 1000;
/** Nodes have written down by then what they were told. Before that a moment without power makes them forget it. */
const WRITTEN_MS = 3000;
/** One that has said nothing for so long, though it takes connections, will not do so before it was switched off and on. */
const SILENT_MS = 20_000;

/** Steps that are done once, however often the link ends, except where the device may have forgotten them. */
function createSteps(steps: (() => Promise<void>)[]) {
  /** when each was done */
  const done: number[] = [];
  return {
    next: () => steps[done.length],
    noteDone: () => void done.push(uptime()),
    /** Its power may have failed since the last one. */
    goBack(hasForgotten: boolean): void {
      const written = (done.at(-1) ?? 0) - WRITTEN_MS;
      const first = hasForgotten ? 0 : done.findIndex((at) => at > written);
      if (first >= 0) done.length = first;
    },
  };
}

interface Parts {
  proxy: ProxyHolder;
  links: ReturnType<typeof createMemberLinks>;
  kept: KeptLink;
}

/** The device can be counted on as long as it answers now and then. */
function whileAnswering(limit: Limit) {
  let answeredAt = uptime();
  return {
    noteAnswer(): void {
      answeredAt = uptime();
    },
    has: (needed = 0) => limit.has(needed) && uptime() + needed < answeredAt + SILENT_MS,
  };
}

/**
 * Tells it through another member where the phone is linked to one. Gives its composition data, which may name more elements
 * than it has announced. `isSilent`: its last link has ended without a word.
 */
export async function configure(
  session: Session,
  {proxy, links, kept}: Parts,
  {mac, address, deviceKey}: ClaimNote,
  {given, isSilent}: {given: number[]; isSilent: boolean},
  limit: Limit,
): Promise<number[]> {
  const member = {address, key: {key: hexToBytes(deviceKey)}};
  const node = createConfiguration(session, member);
  session.deviceKeys.set(address, member.key);
  let composition = given;
  let steps: ReturnType<typeof createSteps> | undefined;
  const patience = whileAnswering(limit);
  let isThroughAnother = proxy.speaker() !== undefined;
  const soon = <T>(work: Promise<T>): Promise<T> => {
    const late = () => Promise.reject(new Error('No other member reaches it soon.'));
    return isThroughAnother ? Promise.race([work, sleepMs(SOON_MS).then(late)]) : work;
  };
  for (let mustShow = isSilent; ; ) {
    try {
      if (!isThroughAnother) await links.toItself(mac, address, patience, mustShow);
      if (!composition.length) composition = await soon(node.composition());
      checkAddresses(session, address, elementsIn(composition));
      const addKey = () => node.addApplicationKey(session.needMesh().application.key);
      steps ??= createSteps([addKey, ...node.bindings(composition)]);
      for (let step = steps.next(); step; step = steps.next()) {
        await soon(step());
        steps.noteDone();
        patience.noteAnswer();
      }
      if (isThroughAnother) kept.noteUse(true);
      return composition;
    } catch (error) {
      const isFinal = error instanceof AddressesTaken || error instanceof NotHeard || !session.mesh();
      if (isFinal || !limit.has(BETWEEN_TRIES_MS)) throw error;
      if (!patience.has(BETWEEN_TRIES_MS)) throw new NeedsRestart(t('DeviceSaysNothingToItsClaim'));
      steps?.goBack(error instanceof KeyForgotten);
      if (isThroughAnother) {
        isThroughAnother = false;
        kept.noteUse(false);
        mustShow = true;
        continue;
      }
      log.warn('A new member was not configured, once more:', messageOf(error));
      // What fails at once would leave the app no time for anything else.
      await sleepMs(LOOK_MS);
      await sleepWhile(session.isLinked, MISSED_MS, LOOK_MS);
      mustShow = !session.isLinked();
    }
  }
}
