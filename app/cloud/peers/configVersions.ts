// The configurations that devices of an account have written: which of them follow which, and what becomes of those that have
// gone apart. All devices that know the same ones come to the same meshes, in whatever order they have learned of them.

import {isSameNetwork} from '../../common/networkKey';
import type {MeshConfig} from '../../common/records';
import type {PeerFile} from '../../platform/peerNode/types';
import {
  byDepth,
  type ConfigHistory,
  type Followed,
  isFull,
  isIn,
  joinedHistory,
} from '../../store/device/configHistory';
import {asList, asRecord, asText} from '../../store/device/input';
import type {Former} from '../../store/device/mergeEdits';
import {areSameMeshes, inOneHouse, mergeMeshes} from '../../store/device/mergeMeshes';
import {soundMeshes} from '../../store/device/soundMeshes';
import type {DeviceState} from '../../store/device/state';
import {fingerprint} from './repeats';

interface SharedConfig {
  p?: string;
  device?: {ndata?: MeshConfig[]};
  /** of who has written it */
  ipfsPeer?: string;
  /** ms; other makers leave it out */
  since?: number;
  /** earlier versions of the app leave out both */
  mark?: string;
  follows?: string[];
}

export interface ConfigVersion {
  mark: string;
  /** ms, by the clock of whoever wrote it */
  date: number;
  peer?: string;
  follows: ConfigHistory;
  file: PeerFile;
}

export interface FilesOfPeers {
  /** all of them, the newest first */
  list(): Promise<PeerFile[]>;
  read(file: PeerFile): Promise<{date: number; content: unknown}>;
  dateOf(file: PeerFile): number;
  /** Whether files of this peer count. */
  isOurs(peer: string | undefined): Promise<boolean>;
}

/** A mesh without one of its lists would take the lamps or groups away that are here. */
const isWhole = (meshes: unknown): meshes is MeshConfig[] =>
  Array.isArray(meshes) &&
  meshes.every((mesh) => Array.isArray(mesh?.b_virtual_screens) && Array.isArray(mesh.b_screen_groups));

const hashOf = (file: PeerFile) => file.files[0]?.file.hash;
/** What it takes to tell files apart. */
export const markOfFile = (file: PeerFile) => String(hashOf(file)).slice(-8);

const MOST_KEPT = 20;
const MOST_FORMER = 50;

export function createConfigVersions({list, read, dateOf, isOurs}: FilesOfPeers) {
  const versions = new Map<string, ConfigVersion | undefined>();
  const merged = new Map<string, Promise<MeshConfig[] | undefined>>();

  /** The newest one with such a date. `later`: those that follow it. */
  async function versionAt(isIt: (date: number) => boolean, later: readonly string[] = []) {
    for (const file of await list()) {
      if (!isIt(dateOf(file)) || later.includes(hashOf(file))) continue;
      const version = await versionOf(file, later).catch(() => undefined);
      if (version) return version;
    }
    return undefined;
  }

  /** Those without a history follow the one that they name, or whatever was the newest. */
  async function historyOf({since, follows}: SharedConfig, date: number, later: string[]): Promise<ConfigHistory> {
    if (follows) return (asList(follows) ?? []).filter((mark) => typeof mark === 'string');
    const before = await versionAt((each) => (since === undefined ? each < date : each === since), later);
    return before ? [before.mark, ...before.follows] : [];
  }

  /** Nothing for a file that is no configuration, or one of a stranger. */
  async function versionOf(file: PeerFile, later: readonly string[] = []): Promise<ConfigVersion | undefined> {
    const hash = hashOf(file);
    if (versions.has(hash)) return versions.get(hash);
    const {date, content} = await read(file);
    const data = asRecord<SharedConfig>(content);
    let version: ConfigVersion | undefined;
    if (data.p === 'tf' && isWhole(data.device?.ndata) && (await isOurs(data.ipfsPeer))) {
      // One that names what it follows stays the same, whoever adds it once more.
      const mark = asText(data.mark) || (data.since === undefined ? `@${date}` : fingerprint(JSON.stringify(data)));
      version = {mark, date, peer: data.ipfsPeer, follows: await historyOf(data, date, [...later, hash]), file};
    }
    versions.set(hash, version);
    return version;
  }

  async function find(mark: string): Promise<ConfigVersion | undefined> {
    for (const version of versions.values()) if (version?.mark === mark) return version;
    for (const file of await list()) {
      if (versions.has(hashOf(file))) continue;
      const version = await versionOf(file).catch(() => undefined);
      if (version?.mark === mark) return version;
    }
    return undefined;
  }

  async function contentOf({file}: ConfigVersion): Promise<MeshConfig[]> {
    return soundMeshes(asRecord<SharedConfig>((await read(file)).content).device?.ndata);
  }

  /** A full history, with the older versions that it has no room for: its oldest version has a history too. */
  async function further(history: ConfigHistory): Promise<ConfigHistory | undefined> {
    const last = history.at(-1);
    if (!last || !isFull(history)) return undefined;
    // Where its file is gone, all that there are have been read.
    await find(last);
    const found = new Map([...versions.values()].flatMap((version) => (version ? [[version.mark, version]] : [])));
    const known = new Set(history);
    const oldest = found.get(history.findLast((mark) => found.has(mark)) ?? '');
    const older = oldest?.follows.filter((mark) => !known.has(mark)) ?? [];
    return older.length ? [...history, ...older] : undefined;
  }

  /** The last ones that both go back to. */
  async function lastCommon(one: ConfigHistory, other: ConfigHistory): Promise<string[]> {
    const there = new Set(other);
    if (!one.some((mark) => there.has(mark))) {
      const [older, newer] = [one, other].sort((x, y) => byDepth(x.at(-1) ?? '', y.at(-1) ?? ''));
      const whole = await further(newer);
      return whole ? lastCommon(older, whole) : [];
    }
    let left = one.filter((mark) => there.has(mark));
    const last: string[] = [];
    while (left.length) {
      const [mark] = left;
      const version = await find(mark);
      // Nothing of one that cannot be had any more: the one before it counts.
      if (version) last.push(mark);
      const before = new Set([mark, ...(version?.follows ?? [])]);
      left = left.filter((each) => !before.has(each));
    }
    return last;
  }

  /** The last ones that have led to either. */
  async function formerOf(one: ConfigHistory, other: ConfigHistory): Promise<Former<MeshConfig[]>[]> {
    const [here, there] = [new Set(one), new Set(other)];
    const marks = [...new Set([...one, ...other])].sort(byDepth).slice(-MOST_FORMER);
    const former: Former<MeshConfig[]>[] = [];
    for (const mark of marks) {
      const version = await find(mark);
      if (version) former.push({value: await contentOf(version), isCommon: here.has(mark) && there.has(mark)});
    }
    return former;
  }

  async function merge(marks: readonly string[]): Promise<MeshConfig[] | undefined> {
    const found = (await Promise.all(marks.map(find)))
      .filter((version) => !!version)
      .sort((x, y) => byDepth(x.mark, y.mark));
    const [first, ...others] = found;
    if (!first) return undefined;
    let meshes = await contentOf(first);
    let history: ConfigHistory = [first.mark, ...first.follows];
    for (const version of others) {
      const own = [version.mark, ...version.follows];
      const next = await contentOf(version);
      if (!areSameMeshes(meshes, next)) {
        // Of two that have nothing in common any more the one that has gone on longer counts.
        const base =
          (await meshesOf(await lastCommon(own, history))) ??
          meshes.filter((mesh) => next.some((each) => isSameNetwork(each, mesh)));
        let isDoubtful = false;
        const doubted = () => {
          isDoubtful = true;
        };
        const before = meshes;
        meshes = mergeMeshes(base, next, before, {doubted});
        if (isDoubtful) meshes = mergeMeshes(base, next, before, {former: await formerOf(own, history)});
      }
      history = joinedHistory(history, own);
    }
    return inOneHouse(meshes);
  }

  /** What has become of these; nothing when none of them can be had. */
  function meshesOf(marks: readonly string[]): Promise<MeshConfig[] | undefined> {
    const key = [...marks].sort().join(' ');
    const meshes = merged.get(key) ?? merge(marks);
    merged.delete(key);
    merged.set(key, meshes);
    for (const oldest of merged.keys()) {
      if (merged.size <= MOST_KEPT) break;
      merged.delete(oldest);
    }
    meshes.then(
      (found) => found ?? merged.delete(key),
      () => merged.delete(key),
    );
    return meshes;
  }

  return {
    versionOf,
    find,
    /** That of an earlier version of the app, which kept no more than its date. */
    findByDate: (date: number) => versionAt((each) => each === date),

    /** What only brings together configurations that others have as well comes about anew with each that is read. */
    async hasOwnEdits({needSave, configHeads, ndata}: Pick<DeviceState, 'needSave' | 'configHeads' | 'ndata'>) {
      return needSave && !areSameMeshes(ndata, (await meshesOf(configHeads)) ?? []);
    },

    /** What a device has to take up when it learns of this one; nothing where it has done so. */
    async newsOf(
      version: ConfigVersion,
      {configHeads, configHistory}: Pick<DeviceState, 'configHeads' | 'configHistory'>,
    ): Promise<{meshes: MeshConfig[]; base?: MeshConfig[]; followed: Followed} | undefined> {
      if (isIn(configHistory, version)) return undefined;
      const {mark, follows, date} = version;
      const heads = [mark, ...configHeads.filter((head) => !follows.includes(head))];
      const [base, meshes = []] = [await meshesOf(configHeads), await meshesOf(heads)];
      const history = joinedHistory([mark, ...follows], configHistory);
      let isNews = false;
      for (const head of heads.length > 1 ? heads : []) {
        isNews ||= !areSameMeshes((await meshesOf([head])) ?? meshes, meshes);
      }
      return {meshes, base, followed: {heads, history, date, isNews}};
    },
  };
}

export type ConfigVersions = ReturnType<typeof createConfigVersions>;
