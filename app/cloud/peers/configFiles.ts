// The configuration of the meshes travels as a file in the thread that all nodes of the account share. Each node takes over
// what another one has written, when it is newer than what it has.

import type {PeerFile} from '../../platform/peerNode/types';
import {asRecord, isRecord} from '../../store/device/input';
import {outcome} from '../../store/outcome';
import type {DeviceFile} from '../services/deviceService';
import {dateOf, fileFrom, findFile, type ReadFile} from '../services/p2pService';
import {isFriend, log, type PeersContext} from './context';
import {ANY, messageFrom, publishMessage} from './messages';
import {createRepeats} from './repeats';

interface SharedConfig extends DeviceFile {
  ipfsPeer?: string;
  /** date of the configuration that this one was made from; other makers leave it out */
  since?: number;
}

/** What a file has turned out to be. */
type Found = 'no configuration' | 'known' | 'taken over';

/** A mesh without one of its lists would take the lamps or groups away that are here. */
const isWhole = (meshes: unknown): boolean =>
  Array.isArray(meshes) &&
  meshes.every(
    (mesh) => isRecord(mesh) && Array.isArray(mesh.b_virtual_screens) && Array.isArray(mesh.b_screen_groups),
  );

/** Clocks differ; one that is ahead by more than a day is wrong, and would keep all that follows out for as long. */
const MOST_AHEAD_MS = 86_400_000;
const isPossible = (date: number) => date < Date.now() + MOST_AHEAD_MS;

export function createConfigFiles(context: PeersContext) {
  const {view, actions} = context;
  const repeats = createRepeats(context);
  let isAnyKnown = false;
  const known = () => {
    const {configDate} = view().device;
    return isPossible(configDate) ? configDate : 0;
  };

  /** Nothing of one that cannot be had any more: the newest one counts without it. */
  const configOf = async (date: number) =>
    asRecord<SharedConfig>((await fileFrom(date).catch(() => undefined))?.content);

  /** The newest configuration that both the file and the meshes here go back to: theirs may have been made without ours. */
  async function commonDate({since = known()}: SharedConfig): Promise<number> {
    if (!known() || !(since > known())) return since;
    const {since: before} = await configOf(since);
    return before && before < since ? commonDate({since: before}) : known();
  }

  async function takeOver(data: SharedConfig): Promise<void> {
    const date = await commonDate(data);
    const isOnlyHere = date < known() || view().device.needSave;
    const base = isOnlyHere ? (await configOf(date)).device?.ndata : undefined;
    await outcome(actions.updateDevicesFromData, {data, base});
  }

  async function takeNow({content, date}: ReadFile): Promise<Found> {
    const data = asRecord<SharedConfig>(content);
    if (data.p !== 'tf' || !isWhole(data.device?.ndata)) return 'no configuration';
    // Anybody in the thread can write files; keys and lamps are taken over from nodes of the account alone.
    if (!(await isFriend(context, (peer) => peer === data.ipfsPeer))) {
      log.warn('A configuration of a stranger was left alone.');
      return 'no configuration';
    }
    // Reading it may have taken longer than reading the next one.
    if (date <= known()) return 'known';
    // What this node has written is here, unless the app was installed anew since.
    const isHere = known() > 0 && data.ipfsPeer === view().textile.ipfsPeer;
    // Each with that field is made from an earlier one, so that no two are the same.
    const isOnce = data.since !== undefined || !isPossible(date);
    if (isOnce && repeats.isObeyed(data)) return 'known';
    if (!isHere) await takeOver(data);
    if (isOnce) repeats.note(data);
    actions.saveMisc({configDate: date});
    return isHere ? 'known' : 'taken over';
  }

  let last: Promise<unknown> = Promise.resolve();
  /** One after another: what a file changes depends on the one before. */
  function take(file: ReadFile): Promise<Found> {
    const next = last.then(() => takeNow(file));
    last = next.catch(() => undefined);
    return next;
  }

  return {
    /** There are some, of whatever kind; later ones are told. */
    hasFiles: () => isAnyKnown,

    /** The newest configuration that the node has when it starts. */
    async readFirst(): Promise<void> {
      const [newest] = (await outcome(actions.textileFilesList, {limit: 1})) as ReadFile[];
      if (!newest) return;
      if ((await take(newest)) === 'no configuration' || !isPossible(newest.date)) {
        // Radio gateways are told what to do by files too, which may be newer than any configuration.
        // One from a wrong clock may be older than others, but not than what it was made from.
        const {since = 0} = asRecord<SharedConfig>(newest.content);
        const isLater = ({date}: ReadFile) => isPossible(date) && date > since;
        await findFile({skip: 1}, async (file) => isLater(file) && (await take(file)) !== 'no configuration');
      }
      isAnyKnown = true;
    },

    /** A file has come. */
    async takeNewer(item: PeerFile): Promise<void> {
      if (dateOf(item) <= known()) return;
      try {
        const [file] = (await outcome(actions.textileFileUpdate, {item})) as ReadFile[];
        if ((await take(file)) !== 'taken over') return;
      } catch (failure) {
        // The next pass looks for it.
        isAnyKnown = false;
        throw failure;
      }
      const {textile, topic} = view();
      const told = messageFrom(textile.ipfsPeer, 'state', ANY, {file: 'updated'});
      if (topic) await publishMessage(topic, told);
    },
  };
}
