// Takes devices into the mesh, lets them go, and puts them into groups.

import {bytesToHex, hexToBytes} from '@noble/ciphers/utils.js';
import type {ModelSubscription, StackClaim, StackDevice} from '../../platform/meshStack/types';
import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {messageOf} from '../../utils/messageOf';
import {sleepMs, sleepWhile} from '../../utils/timing';
import {claimTimes} from '../claimTimes';
import {CompositionData} from '../compositionData';
import {NeedsRestart, NotHeard, TakesNoConnection} from '../driverFailure';
import {NodeInfo} from '../nodeInfo';
import {isNode, isOfNetwork} from './beacon';
import {LinkEnded} from './bearer';
import {ASKS, type ClaimNote, createClaimNotes, type NoteStore} from './claimNotes';
import {createConfiguration} from './configuration';
import {createFormerMembers} from './formerMembers';
import {join} from './joining';
import {createLeaving} from './leaving';
import {BETWEEN_TRIES_MS, createMemberLinks, type LinkParts} from './memberLinks';
import type {Session} from './session';
import {createTurns, type Limit, within} from './turns';

const log = LOG.extend('MESH');

const JOIN_TRIES = 5;
/** No further try begins after this with a device that has taken no connection yet. */
const CONNECTED_MS = 12_000;
/** Whoever offers itself is heard by then. */
const HEARD_MS = 3000;
/** By then the phone has missed a device that does not answer any more. To end a dead link itself would take it longer. */
const MISSED_MS = 2000;
const LOOK_MS = 50;
/** A new member that another one reaches answers by then; else the phone links itself to it. */
const SOON_MS = 1000;
/** after which new members are no longer told through another one */
const MOST_MISSES = 2;
/**
 * The link to a member stays so long for the next claim, unless the app takes it over. Whoever installs lamps moves his ladder
 * in between.
 */
const KEPT_MS = 120_000;
/** A claim that is stopped ends by then, also with slow connections, or the device is silent. */
const FINISHED_MS = 5000;

interface Parts extends LinkParts {
  store: NoteStore;
  /** The device was given all that it needs. */
  joined(device: StackDevice): void;
}

class AddressesTaken extends Error {}

const elementsIn = (composition: number[]) => CompositionData.from(composition).elements?.length ?? 0;

export function createMembership(session: Session, parts: Parts) {
  const {proxy, scan, store, joined} = parts;
  const {devices, deviceKeys} = session;
  const notes = createClaimNotes(store);
  const links = createMemberLinks(session, parts);
  const leave = createLeaving(session, {proxy, scan, links});
  const former = createFormerMembers(session, parts.wake);
  const inTurn = createTurns();
  /** addresses of members that the app has no record of, by MAC */
  const lost = new Map<string, number>();
  /** Those of them that have spoken over this link: once is enough to tell one that will not leave. */
  const heardLost = new Set<number>();
  // They offer themselves to nobody, and can be claimed all the same.
  scan.offerToo((mac, data) => {
    const [address, {network}] = [lost.get(mac), session.needMesh()];
    const isOnRecord = () => [...devices.values()].some(({macAddress}) => macAddress.toUpperCase() === mac);
    const isLost = address !== undefined && (isOfNetwork(data, network) || isNode(data, address, network));
    return (isLost || former.isOne(mac, data)) && !inHand.has(mac) && !isOnRecord();
  });
  /** devices that join or leave, those included that wait for their turn */
  let changes = 0;
  /** What earlier claims have left is being put in order. */
  let isTidying = false;
  /** MACs of the devices that are being claimed, or that the app was given: it may still be about to store their records */
  const inHand = new Set<string>();
  let stopClaim: (() => void) | undefined;
  /** new members in turn that could not be told their keys through another one */
  let misses = 0;
  let keeping: ReturnType<typeof setTimeout> | undefined;
  const networkId = () => bytesToHex(session.needMesh().network.networkId);
  /** It can be let go when its network is gone. */
  const withoutRecord = (note: ClaimNote) => ({...note, netKey: bytesToHex(session.needMesh().network.netKey)});

  /** Ends every link that work on this device may wait for. */
  function breakOff(mac: string): void {
    proxy.giveUp();
    void proxy.drop();
    if (mac) session.central.disconnect(scan.idOf(mac)).catch(() => undefined);
  }

  function checkAddresses(address: number, count: number): void {
    const last = address + count - 1;
    const own = session.needMesh().address;
    const isTaken = [...devices.values()].some(
      ({meshAddress, elementCnt}) => meshAddress <= last && meshAddress + Math.max(1, elementCnt) > address,
    );
    if (isTaken || (own >= address && own <= last))
      throw new AddressesTaken('The addresses that the device needs are taken.');
  }

  /** The device joins the network. Its key is noted before it can have joined. `begun`: it is connected. */
  async function takeIn(mac: string, address: number, limit: Limit, begun: () => void) {
    const since = uptime();
    let isReached = false;
    const reached = () => {
      isReached = true;
      begun();
    };
    const steps = {
      begun: reached,
      check: (elementCnt: number) => checkAddresses(address, elementCnt),
      noteDown: notes.add,
    };
    for (let attempt = 1; ; attempt++) {
      try {
        const {note, failure} = await join(session, {id: scan.idOf(mac), mac, address}, steps);
        // The last answer may be lost, while the device has joined: its next advertisement tells. The note stays in any
        // case, until the device agrees on another key.
        if (failure && limit.has() && (await scan.isNew(mac))) throw failure;
        return {note, isSilent: !!failure};
      } catch (error) {
        if (!(error instanceof LinkEnded) || !limit.has(BETWEEN_TRIES_MS)) throw error;
        if (!isReached && (attempt === JOIN_TRIES || uptime() - since > CONNECTED_MS)) throw new TakesNoConnection();
        if (attempt === JOIN_TRIES) throw error;
        log.warn('A device did not join, once more:', error.message);
        // Not every phone makes a link beside another one.
        await proxy.drop();
        await sleepMs(BETWEEN_TRIES_MS);
        await scan.expect(mac, HEARD_MS);
      }
    }
  }

  /**
   * Gives the new member the key of the application, for all its models: through another member where the phone is linked to
   * one, as it takes seconds to connect anew. Gives its composition data, which may name more elements than it has announced.
   * `isSilent`: its last link has ended without a word.
   */
  async function configure(
    {mac, address, deviceKey}: ClaimNote,
    {given, isSilent}: {given: number[]; isSilent: boolean},
    limit: Limit,
  ): Promise<number[]> {
    const member = {address, key: {key: hexToBytes(deviceKey)}};
    const node = createConfiguration(session, member);
    deviceKeys.set(address, member.key);
    let composition = given;
    /** what is left to do; none of it is done twice, however often the link ends */
    let steps: (() => Promise<void>)[] | undefined;
    let isThroughAnother = proxy.speaker() !== undefined;
    const soon = <T>(work: Promise<T>): Promise<T> => {
      const late = () => Promise.reject(new Error('No other member reaches it soon.'));
      return isThroughAnother ? Promise.race([work, sleepMs(SOON_MS).then(late)]) : work;
    };
    for (let mustShow = isSilent; ; ) {
      try {
        if (!isThroughAnother) await links.toItself(mac, address, limit, mustShow);
        if (!composition.length) composition = await soon(node.composition());
        checkAddresses(address, elementsIn(composition));
        steps ??= [() => node.addApplicationKey(session.needMesh().application.key), ...node.bindings(composition)];
        while (steps.length) {
          await soon(steps[0]());
          steps.shift();
        }
        if (isThroughAnother) misses = 0;
        return composition;
      } catch (error) {
        const isFinal = error instanceof AddressesTaken || error instanceof NotHeard || !session.mesh();
        if (isFinal || !limit.has(BETWEEN_TRIES_MS)) throw error;
        if (isThroughAnother) {
          isThroughAnother = false;
          misses++;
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

  /** When this ends, the device has left. */
  async function letGo(note: ClaimNote, limit: Limit, mayLink = true): Promise<void> {
    const {mac, address, deviceKey} = note;
    await leave({mac, address, key: hexToBytes(deviceKey), mayLink}, limit);
    deviceKeys.delete(address);
    if (!mac) return;
    lost.set(mac, address);
    // It has left, whatever becomes of the note.
    const left = {...withoutRecord(note), asks: 0, hasLeft: true};
    await notes.add(left).catch((error) => log.warn('A note is not kept:', error));
  }

  /**
   * The note of a device that belongs to the network already, though the app has no record of it. A member of another one
   * leaves that first.
   */
  async function earlierClaim(mac: string, address: number, limit: Limit): Promise<ClaimNote | undefined> {
    const left = (await notes.all()).find((each) => each.mac === mac);
    const isOfThis = left?.networkId === networkId();
    if (!left || !(isOfThis || left.netKey)) return undefined;
    if ((left.hasLeft && scan.wasNew(mac)) || (await scan.isNew(mac))) return undefined;
    if (!isOfThis) {
      await proxy.drop();
      await former.letGo(left, limit);
      await notes.add({...left, asks: 0, hasLeft: true});
      return undefined;
    }
    if (left.address === address) return left;
    // The app has forgotten since which address it had chosen. A device that cannot leave is welcome as it is.
    return letGo(left, limit).then(
      () => undefined,
      (error) => {
        if (error instanceof NeedsRestart) return left;
        throw error;
      },
    );
  }

  /** Gives whether the phone stays linked, so that the next device is told its keys through another one than itself. */
  function keepLink(newcomer = ''): boolean {
    const node = proxy.node();
    if (node === undefined || node === scan.idOf(newcomer) || misses >= MOST_MISSES) return false;
    proxy.withhold();
    clearTimeout(keeping);
    keeping = session.after(KEPT_MS, () => !changes && proxy.isWithheld() && void proxy.drop());
    return true;
  }

  async function claim(node: Record<string, unknown>, given: number[], ms: number): Promise<StackClaim> {
    const mac = String(node.macAddress).toUpperCase();
    const end = () => breakOff(mac);
    inHand.add(mac);
    let note: ClaimNote | undefined;
    let isStopped = false;
    let hasJoined = false;
    /** Nothing has begun with the device: a claim that is stopped now has left no trace. */
    let isReaching = true;
    let finishing: ReturnType<typeof setTimeout> | undefined;
    let isOver = false;
    const breakItOff = () => {
      isOver = true;
      end();
    };
    const stopped = new Promise<never>((_, reject) => {
      stopClaim = () => {
        if (isStopped) return;
        isStopped = true;
        if (!isReaching) {
          finishing = setTimeout(breakItOff, FINISHED_MS);
          return;
        }
        end();
        reject(new Error('The claim was stopped.'));
      };
    });
    stopped.catch(() => undefined);
    try {
      return await within(ms, end, async (time) => {
        const limit = {...time, has: (needed = 0) => !isStopped && time.has(needed)};
        // Until the device is heard, the lamps of the house keep their link, unless that leads through it.
        const isLinkedToIt = proxy.node() === scan.idOf(mac) || (lost.has(mac) && proxy.speaker() === lost.get(mac));
        if (isLinkedToIt) await proxy.drop();
        await Promise.race([scan.expect(mac, HEARD_MS), stopped]);
        // A network that has members may have a new IV index, which the device must be told.
        if (devices.size && !session.numbers.isHeard()) await proxy.learnIndex();
        if (!keepLink(mac)) await proxy.drop();
        const wanted = Number(node.meshAddress);
        const begun = () => {
          isReaching = false;
        };
        const earlier = await earlierClaim(mac, wanted, limit);
        const {isSilent, ...taken} = earlier
          ? {note: earlier, isSilent: true}
          : await takeIn(mac, wanted, limit, begun);
        note = taken.note;
        begun();
        const {address, deviceKey, elementCnt} = note;
        // One that has joined is told the rest also when the claim was stopped, as long as it answers.
        const composition = await configure(note, {given, isSilent}, {...time, has: (ms) => !isOver && time.has(ms)});
        const key = [...hexToBytes(deviceKey)];
        const info = NodeInfo.of(composition, address, key);
        const member = {
          meshAddress: address,
          elementCnt: Math.max(elementCnt, elementsIn(composition)),
          dhmKey: key,
          nodeInfo: info.toVCNodeInfo(),
        };
        joined({...member, macAddress: mac});
        hasJoined = true;
        return {...member, type: info.cpsData.pid, particular: {}, name: String(node.name ?? '')};
      });
    } catch (error) {
      const member = note;
      if (member) await notes.add(withoutRecord(member)).catch(() => undefined);
      // Nobody may keep a device that no record of the app knows. One that is silent is told when the phone is linked again.
      if (member && !isStopped && !(error instanceof NotHeard))
        await within(claimTimes.letGo, end, (limit) => letGo(member, limit)).catch(() => undefined);
      inHand.delete(mac);
      throw error;
    } finally {
      clearTimeout(finishing);
      stopClaim = undefined;
      if (!hasJoined || !keepLink()) await proxy.drop();
    }
  }

  async function release(node: Record<string, unknown>): Promise<unknown> {
    const address = Number(node.meshAddress);
    const mac = String(node.macAddress ?? '').toUpperCase();
    const deviceKey = bytesToHex(Uint8Array.from(node.dhmKey as number[]));
    const {elementCnt = 1} = devices.get(address) ?? {};
    const note = {mac, networkId: networkId(), address, elementCnt, deviceKey, asks: 0};
    await within(
      claimTimes.release,
      () => breakOff(mac),
      (limit) => letGo(note, limit),
    );
    devices.delete(address);
    inHand.delete(mac);
    return true;
  }

  /** Claims that the app did not live to see the end of, and members that it has forgotten. The phone may be linked through them. */
  async function lookForLost(): Promise<ClaimNote[]> {
    const own = networkId();
    const all = await notes.all();
    former.offer(all.filter((note) => note.networkId !== own));
    const left = all.filter((note) => note.networkId === own);
    const isOnRecord = ({address, deviceKey}: ClaimNote) => {
      const {dhmKey} = devices.get(address) ?? {};
      return dhmKey !== undefined && bytesToHex(Uint8Array.from(dhmKey)) === deviceKey;
    };
    const done = new Set(left.filter(isOnRecord));
    const forgotten = left
      .filter((note) => !done.has(note) && !note.netKey && !inHand.has(note.mac))
      .map(withoutRecord);
    lost.clear();
    // Where another member has the address by now, its own key counts.
    for (const note of left.filter((each) => !done.has(each) && !devices.has(each.address))) {
      deviceKeys.set(note.address, {key: hexToBytes(note.deviceKey)});
      lost.set(note.mac, note.address);
    }
    for (const {mac} of done) await notes.remove(mac);
    if (forgotten.length) await notes.add(...forgotten);
    return left;
  }

  /** It begins when whatever else needs the radio has ended, and has its time from now on. */
  async function change(isUrgent: boolean, work: (waitedMs: number) => Promise<unknown>): Promise<unknown> {
    const since = uptime();
    changes++;
    // What nobody waits for can wait itself. It is broken off where the link is of no more use.
    if (isTidying && isUrgent) void proxy.drop();
    try {
      return await inTurn(() => {
        proxy.giveUp();
        // Whoever lists devices may go on while another one leaves.
        if (isUrgent) scan.stop();
        return work(uptime() - since);
      });
    } finally {
      changes--;
    }
  }

  /**
   * Whoever the app has no record of is let go, so that it can be claimed again. `heard`: the address of one that has just
   * spoken; the others are not asked then.
   */
  async function letLostGo(heard?: number): Promise<void> {
    if (isTidying) return;
    isTidying = true;
    for (const note of await lookForLost().catch(() => [])) {
      const isLost = () => lost.has(note.mac) && !inHand.has(note.mac) && session.isLinked() && !changes;
      await inTurn(async () => {
        if (!note.asks || !isLost() || (heard ?? note.address) !== note.address) return;
        await notes.noteAsked(note.mac);
        await letGo(note, {has: isLost}, false);
      }).catch((error) => log.warn('A lost device did not answer:', messageOf(error)));
    }
    isTidying = false;
  }

  // One that was removed without power has it back, and answers with the others.
  session.listen(({from}) => {
    if (changes || isTidying || heardLost.has(from) || ![...lost.values()].includes(from)) return;
    heardLost.add(from);
    void letLostGo(from);
  });

  return {
    configNode: (
      node: Record<string, unknown>,
      composition: number[],
      _elementCnt: number,
      toClaim: boolean,
    ): Promise<StackClaim> =>
      change(toClaim, (waitedMs) =>
        toClaim ? claim(node, composition, claimTimes.configure - waitedMs) : release(node),
      ) as Promise<StackClaim>,
    stopClaim: () => stopClaim?.(),
    async keepKey({macAddress, meshAddress: address, elementCnt, dhmKey}: StackDevice, isToLeave: boolean) {
      const mac = macAddress.toUpperCase();
      const deviceKey = bytesToHex(Uint8Array.from(dhmKey));
      const note = {mac, networkId: networkId(), address, elementCnt, deviceKey, asks: isToLeave ? ASKS : 0};
      await notes.add(withoutRecord(note));
      devices.delete(address);
      inHand.delete(mac);
      lost.set(mac, address);
    },
    keepLink,
    /** Devices are joining or leaving, and nobody else may use the radio. */
    isChanging: () => changes > 0,

    async setNodeGroupAddr(isRemoved: boolean, address: number, group: number, models: ModelSubscription[]) {
      const key = deviceKeys.get(address);
      if (!key || !models.length) throw new Error('The node or its models are not known.');
      const node = createConfiguration(session, {address, key});
      for (const {elementAddr, modelId, isSig} of models) {
        await node.subscribe({element: elementAddr, modelId, isSig}, group, isRemoved);
      }
      return true;
    },

    /** To be called when the app has handed over its records: claims that it has a record of are done. */
    lookForLost,

    /** The phone is linked to the mesh. */
    linked(): void {
      // The next devices may be near others.
      misses = 0;
      heardLost.clear();
      void letLostGo();
    },
  };
}
