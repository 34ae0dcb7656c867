// The configuration of the meshes travels as files in the threads that all nodes of the account share. Each node takes up what
// others have written, in whatever order it comes, and brings together what has gone apart.

import type {MeshGroup} from '../../common/records';
import type {PeerFile} from '../../platform/peerNode/types';
import {uptime} from '../../platform/uptime';
import {asRecord} from '../../store/device/input';
import {isBusFull} from '../../store/device/mergeMesh';
import {currentMesh} from '../../store/device/meshes';
import type {DeviceState} from '../../store/device/state';
import {outcome} from '../../store/outcome';
import {say} from '../../utils/say';
import {sleepMs} from '../../utils/timing';
import {allFiles, dateOf, type ReadFile, readFile} from '../services/p2pService';
import {type ConfigVersion, createConfigVersions, markOfFile} from './configVersions';
import {isFriend, log, type PeersContext} from './context';
import {ANY, messageFrom, publishMessage} from './messages';

/**
 * So many of the newest files are looked at when the app starts, and of the oldest: there stand those of devices whose clock
 * has begun anew. All that come later are told.
 */
const MOST_LOOKED_AT = 100;
const MOST_MARKS = 4 * MOST_LOOKED_AT;
const MOST_AT_ONCE = 3;
const MOST_TRIES = 5;
const FIRST_MS = 5000;
const SAVING_MS = 100;
const MOST_WAITED_MS = 8000;

const groupsNow = (device: DeviceState): readonly MeshGroup[] => currentMesh(device)?.b_screen_groups ?? [];

export function createConfigFiles(context: PeersContext) {
  const {view, actions} = context;
  let isAnyKnown = false;
  let lastOwn: string | undefined;
  /** Anybody in a thread can write files; keys and lamps are taken over from nodes of the account alone. */
  const isOurs = async (writer: string | undefined) => {
    const isFound = await isFriend(context, (peer) => peer === writer);
    if (!isFound) log.warn('A configuration of a stranger was left alone.');
    return isFound;
  };
  const versions = createConfigVersions({list: allFiles, read: readFile, dateOf, isOurs});

  const isRead = (file: PeerFile) => view().device.filesRead.includes(markOfFile(file));
  function noteRead(file: PeerFile): void {
    const others = view().device.filesRead.slice(0, MOST_MARKS - 1);
    if (!isRead(file)) actions.saveMisc({filesRead: [markOfFile(file), ...others]});
  }

  /** Earlier versions of the app have kept the date alone. */
  async function recall(): Promise<void> {
    const {configDate, configHistory} = view().device;
    const last = configDate && !configHistory.length ? await versions.findByDate(configDate) : undefined;
    if (last) actions.saveMisc({configHeads: [last.mark], configHistory: [last.mark, ...last.follows]});
  }

  /**
   * Edits of this device come together with others as a configuration of their own, if it can be written. Nothing else is
   * written between one file and the next: devices that all did so would never come to the end of what the others write.
   */
  async function untilSaved(): Promise<void> {
    const end = uptime() + MOST_WAITED_MS;
    const isWaiting = async () => view().isToShare && (view().isSaving || (await versions.hasOwnEdits(view().device)));
    while (uptime() < end && (await isWaiting())) await sleepMs(SAVING_MS);
  }

  /** A bus that others have filled meanwhile has no number for a group that was made here. */
  function tellRefused(before: readonly MeshGroup[]): void {
    const mesh = currentMesh(view().device);
    const marks = new Set(groupsNow(view().device).map(({mark}) => mark));
    for (const group of before) {
      const isGone = !!group.mark && !marks.has(group.mark);
      if (isGone && mesh && isBusFull(mesh, group)) say('NoAvailableGroupAddress', {about: group.name});
    }
  }

  /** Tells whether anything was taken over. */
  async function takeNow(version: ConfigVersion): Promise<boolean> {
    await recall();
    await untilSaved();
    for (;;) {
      const {device} = view();
      const news = await versions.newsOf(version, device);
      const {configHeads, configDate} = view().device;
      // Something was saved meanwhile, and this may have gone apart from it.
      if (configHeads !== device.configHeads) continue;
      if (!news) {
        if (configHeads.includes(version.mark) && configDate !== version.date) {
          actions.saveMisc({configDate: version.date});
        }
        return false;
      }
      const {meshes: ndata, base, followed} = news;
      await outcome(actions.updateDevicesFromData, {data: {p: 'tf', device: {ndata}}, base, followed});
      tellRefused(groupsNow(device));
      return true;
    }
  }

  let last: Promise<unknown> = Promise.resolve();
  /** One after another: what a configuration changes depends on the one before. */
  function take(version: ConfigVersion): Promise<boolean> {
    const next = last.then(() => takeNow(version));
    last = next.catch(() => undefined);
    return next;
  }

  async function look(file: PeerFile): Promise<void> {
    const {date: newest = 0} = asRecord<ReadFile>(view().textile.files[0]);
    if (dateOf(file) > newest) await outcome(actions.textileFileUpdate, {item: file});
    const version = await versions.versionOf(file);
    if (version) {
      const isOwn = version.peer === view().textile.ipfsPeer;
      if (isOwn) lastOwn = version.mark;
      // It is known here as soon as the node has told that it is there.
      while (isOwn && view().isSaving) await sleepMs(SAVING_MS);
      if ((await take(version)) && !isOwn) await tellOthers();
    }
    noteRead(file);
  }

  async function tellOthers(): Promise<void> {
    const {textile, topic} = view();
    if (topic) await publishMessage(topic, messageFrom(textile.ipfsPeer, 'state', ANY, {file: 'updated'}));
  }

  const waiting = new Set<PeerFile>();
  /** by mark; content may have gone with the one device that had it */
  const failures = new Map<string, number>();
  let readers = 0;
  /** Whoever has been away finds many files at once: the newest is likely to follow the others. */
  async function readOn(): Promise<void> {
    if (readers >= MOST_AT_ONCE) return;
    readers++;
    const failed = new Set<PeerFile>();
    let last: unknown;
    await sleepMs(0);
    while (waiting.size) {
      const file = [...waiting].reduce((newest, each) => (dateOf(each) > dateOf(newest) ? each : newest));
      waiting.delete(file);
      try {
        await look(file);
      } catch (failure) {
        last = failure;
        const times = (failures.get(markOfFile(file)) ?? 0) + 1;
        failures.set(markOfFile(file), times);
        if (times < MOST_TRIES) failed.add(file);
      }
    }
    readers--;
    if (!failed.size) return;
    // The next pass looks for them.
    for (const file of failed) waiting.add(file);
    isAnyKnown = false;
    throw last;
  }

  return {
    /** There are some, of whatever kind; later ones are told. */
    hasFiles: () => isAnyKnown,

    /** mark of the configuration that this node has written last */
    lastOwn: () => lastOwn,

    /** What the node has when it starts. The rest of the start waits a little for it. */
    async readFirst(): Promise<void> {
      const files = await allFiles();
      if (!files.length) return;
      // For the pages. Its content may be nowhere any more.
      await outcome(actions.textileFilesList, {limit: 1}).catch(context.processNodeIsStopped);
      const oldest = files.slice(MOST_LOOKED_AT).slice(-MOST_LOOKED_AT);
      const known = new Set([...waiting].map(markOfFile));
      for (const file of [...files.slice(0, MOST_LOOKED_AT), ...oldest]) {
        const mark = markOfFile(file);
        const isHopeless = (failures.get(mark) ?? 0) >= MOST_TRIES;
        if (!isRead(file) && !known.has(mark) && !isHopeless) waiting.add(file);
      }
      isAnyKnown = true;
      await Promise.race([readOn().catch(context.processNodeIsStopped), sleepMs(FIRST_MS)]);
    },

    /** A file has come. */
    async takeNewer(item: PeerFile): Promise<void> {
      waiting.add(item);
      await readOn();
    },
  };
}
