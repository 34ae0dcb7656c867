// For tests: the life of a family whose phones and panel come and go, with clocks of their own. What each device does is drawn
// by a seed; no time passes. Each edit notes which others its device knew, so that in the end nothing may be missing that
// nobody has taken back.

import {createPeerNetwork, emptyPeerNetwork, newNode} from '../../../simulator/peers/network';
import {busNodeAddress, type PeerGateway, parseBusNodeAddress, peerGatewaysOf, shortPeer} from '../../common/busNodes';
import {newGroupState} from '../../common/newGroup';
import type {MeshConfig, MeshGroup} from '../../common/records';
import {fromBase64} from '../../platform/base64';
import type {PeerFile, PeerNode} from '../../platform/peerNode/types';
import {markAfter} from '../../store/device/configHistory';
import {isRecord} from '../../store/device/input';
import {run, sampleMesh, sampleNode, sampleState} from '../../store/device/sampleMesh';
import type {DeviceState} from '../../store/device/state';
import {sharedFile} from '../services/meshFile';
import {dateOf, textToBase64} from '../services/p2pService';
import {createConfigVersions} from './configVersions';

const MINUTE = 60_000;
const DAY = 1440 * MINUTE;
/**
 * The position counts: `firstMesh` passes it on plus one, so the mesh set up by Panel gets 1 and
 * that of Bob gets 3.
 */
const NAMES = ['Panel', 'Ann', 'Bob', 'Cat'];
const LAMPS = 6;
const STEPS = 60;
const GATEWAY = newNode('Panel').id;
/** Of a lamp or group on the bus of a panel. */
const addressOf = (panel: string, place: number) => busNodeAddress(shortPeer(panel), 0, place) as unknown as number;

/** Uniform in 0 to 1, the same for the same seed. */
function dice(seed: number): () => number {
  // A seed of 0 works too, as the constant added at each draw moves the state on from zero. The
  // shift by `>>> 0` makes the result unsigned, and dividing by 2 ** 32 keeps it below 1, so
  // `below(count)` cannot reach `count`.
  let state = seed + 1;
  return () => {
    state = Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x9e3779b9;
    let mixed = state ^ (state >>> 12);
    mixed = Math.imul(mixed, 0x297a2d39);
    return ((mixed ^ (mixed >>> 15)) >>> 0) / 2 ** 32;
  };
}

/** `cell`: what it changes; `known`: the edits that its device knew. */
interface Edit {
  /**
   * Written as kind and key, such as `group:icon7` or `member:icon7/` with an address behind it.
   * Colons within an address become semicolons, because `shownAt` splits the cell at colons.
   */
  cell: string;
  /**
   * What `shownAt` should give in the end: a name, or true or false for members and relays.
   * Undefined stands for a group that was taken away.
   */
  value: unknown;
  /**
   * Positions in the list of edits, copied before this edit was added, so an edit does not know
   * itself and can know only earlier ones.
   */
  known: ReadonlySet<number>;
}

interface Device {
  name: string;
  id: string;
  node: PeerNode;
  state: DeviceState;
  versions: ReturnType<typeof createConfigVersions>;
  /**
   * Files that have arrived but are not read yet. `read` draws one from any place in it, so files
   * may be read in another order than they were written.
   */
  inbox: PeerFile[];
  /**
   * Grows with the device's own edits and with those behind each file that brought it news.
   */
  known: Set<number>;
}

/** As this device has set it up. */
function firstMesh({name: panel, id}: Pick<Device, 'name' | 'id'>): MeshConfig {
  const lamp = (place: number) => {
    const a = addressOf(id, place);
    return sampleNode(place, {a, m: String(a), n: `Lamp ${place}`, g: []});
  };
  // All four devices are listed, but only the panel that sets up the mesh has a bus. `panelsIn`
  // and the renaming of gateways tell panels from phones by this.
  const gateways = NAMES.map(
    (name): PeerGateway => ({
      peer: newNode(name).id,
      name: shortPeer(newNode(name).id),
      status: 1,
      buses: name === panel ? [{port: 0, length: LAMPS, type: 'dali'}] : [],
    }),
  );
  return sampleMesh(NAMES.indexOf(panel) + 1, {
    b_virtual_screens: Array.from({length: LAMPS}, (_, place) => lamp(place)),
    gateways: gateways as unknown as MeshConfig['gateways'],
  });
}

const panelsIn = (mesh: MeshConfig) => peerGatewaysOf(mesh).flatMap(({peer, buses}) => (buses.length ? peer : []));
const isOnSameBus = (one: unknown, other: unknown) => parseBusNodeAddress(one)?.p === parseBusNodeAddress(other)?.p;

/**
 * Groups are found by their icon, which stays the same when they are renamed; `edit` gives each
 * new group an icon of its own.
 */
const groupNamed = (mesh: MeshConfig, icon: unknown) =>
  mesh.b_screen_groups.find(({location_image}) => location_image === icon);

/** What a device shows of a cell. */
function shownAt(mesh: MeshConfig, cell: string): unknown {
  const [kind, key] = cell.split(':');
  if (kind === 'lamp') return mesh.b_virtual_screens.find(({m}) => m === key.replaceAll(';', ':'))?.n;
  if (kind === 'gateway') return peerGatewaysOf(mesh).find(({peer}) => peer === key)?.name;
  if (kind === 'group') return groupNamed(mesh, key)?.name;
  if (kind === 'member') {
    const [icon, address] = key.split('/');
    const lamp = address.replaceAll(';', ':');
    return !!groupNamed(mesh, icon)?.b_program_lists[0]?.b_program_parts.some(({a}) => String(a) === lamp);
  }
  // Without a list of relays this gives undefined, which `faultsIn` does not take for the expected
  // true.
  return mesh.ipfsRelaysManual?.map(({peer}) => peer).includes(key);
}

const groupIn = (cell: string) => /^(?:group|member):(icon\d+)/.exec(cell)?.[1];

type Numbered = Edit & {number: number};

/** `meshes`: as the devices show them in the end. */
function faultsIn(edits: readonly Edit[], meshes: readonly MeshConfig[]): string[] {
  // The number is the place in `edits`, the same that the `known` sets hold, so it has to be given
  // before anything is filtered.
  const numbered = edits.map((each, number) => ({...each, number}));
  const isKnownTo = (others: readonly Edit[], {number}: Numbered) => others.some(({known}) => known.has(number));
  return [...new Set(edits.map(({cell}) => cell))].flatMap((cell) => {
    // A group takes its members along, unless somebody has changed it who did not know that it is gone.
    const group = groupIn(cell);
    // Empty for lamps, gateways and relays, which belong to no group. For them `ends` and
    // `changes` are empty too, and only the edits of the cell itself decide.
    const ofGroup = numbered.filter((each) => group && groupIn(each.cell) === group);
    const ends = ofGroup.filter((each) => each.cell === `group:${group}` && each.value === undefined);
    const changes = ofGroup.filter((each) => !ends.includes(each));
    // Where several have changed it apart, and one has taken away what it knew of it, any of them may have decided.
    const isApart = (one: Numbered) =>
      changes.some((other) => other.number > one.number && !other.known.has(one.number));
    // Example: Ann renames a group as edit 5, Bob changes a member as edit 6 without knowing 5,
    // and Cat, who knows only 6, deletes it as edit 7. The merge may keep or drop the group, so
    // nothing is asked of its cells.
    if (ends.length && changes.some(isApart)) return [];
    const ofCell = numbered.filter((each) => each.cell === cell && !ends.includes(each));
    // An edit counts until a later one of the same cell, or an end of its group, was made in
    // knowledge of it. If Ann names a lamp "Ann 3" and Bob, not knowing that, names it "Bob 4",
    // both are valid; had Bob known it, only "Bob 4" would be.
    const valid = ofCell.filter((each) => !isKnownTo([...ofCell, ...ends], each)).map(({value}) => value);
    if (!valid.length) {
      // The last edit of a cell can be known only to an end of its group, so having nothing valid
      // means that the group was taken away. It must then be gone everywhere, unless some change
      // to it was unknown to all who ended it.
      const isChanged = changes.some((each) => !isKnownTo(ends, each));
      return !isChanged && meshes.some((mesh) => groupNamed(mesh, group)) ? `${group} is back.` : [];
    }
    // Each value shown must be a valid one. Whether all devices show the same is not asked here;
    // `liveOnce` compares the whole meshes for that.
    const shown = [...new Set(meshes.map((mesh) => shownAt(mesh, cell)))];
    return shown.every((value) => valid.includes(value)) ? [] : `${cell} is ${shown}, not ${valid.join(' or ')}.`;
  });
}

/**
 * Used as the replacer of `JSON.stringify`, so that two meshes with the same content but another
 * order of keys give the same text.
 */
const sorted = (_: string, value: unknown) =>
  isRecord(value) ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) : value;

/** Gives what has gone wrong in it: nothing, if all is well. */
export async function liveOnce(seed: number): Promise<string[]> {
  // All choices draw from this one row of numbers. One more or one fewer draw anywhere changes
  // everything after it, and a seed that once showed a fault then tells another story.
  const random = dice(seed);
  const below = (count: number) => Math.floor(random() * count);
  const one = <T>(list: readonly T[]): T => list[below(list.length)];
  // The network reads it through the function it is given. It moves on only in the steps below, so
  // it stands still during `meet`.
  let now = 1_700_000_000_000;
  const network = createPeerNetwork(emptyPeerNetwork(), () => now);
  const edits: Edit[] = [];
  /** edits behind each file */
  const behind = new Map<string, Set<number>>();
  const knownOf = (file: PeerFile) => behind.get(file.files[0].file.hash) ?? new Set<number>();

  const devices = NAMES.map((name): Device => {
    const state = newNode(name, {seed: 'family', threads: ['thread']});
    network.add(state);
    const node = network.nodeOf(state.id, true);
    return {name, id: state.id, node, state: sampleState([]), versions: versionsOf(node), inbox: [], known: new Set()};
  });
  function versionsOf(node: PeerNode) {
    return createConfigVersions({
      list: () => node.files(undefined, '', 10_000),
      dateOf,
      isOurs: async () => true,
      async read(file) {
        const text = new TextDecoder().decode(fromBase64(await node.fileContent(file.files[0].file.hash)));
        return {date: dateOf(file), content: JSON.parse(text)};
      },
    });
  }
  // The handler holds the device object, not its state, so it goes on working when `edit`, `save`
  // or `read` puts a new state in place.
  for (const device of devices) device.node.onFileAdded((file) => void device.inbox.push(file));
  network.state.threads.push({
    id: 'thread',
    key: '1',
    name: 'crenvia',
    peer_count: 1,
    initiator: GATEWAY,
    seed: 'family',
    messages: [],
  });

  const meshOf = ({state}: Device) => state.ndata[state.current];
  // Counts for marks, names, icons and relays together, so no two edits write the same value and a
  // value shown in the end points to one edit.
  let counter = 0;

  async function save(device: Device): Promise<void> {
    const {state} = device;
    if (!state.needSave) return;
    const {id} = meshOf(device);
    const {configDate: since, configHistory: follows, ndata} = state;
    const mark = markAfter(follows, `m${++counter}`);
    const cfg = {meshSettings: ndata, ipfsPeer: device.id, since, mark, follows};
    // The name that the network is about to give the file. The edits behind it are noted under
    // that name before the file is added, so they are there for whoever reads it. They are copied,
    // as the device goes on learning.
    const hash = `file${network.state.counter + 1}`;
    behind.set(hash, new Set(device.known));
    await device.node.addFile(textToBase64(sharedFile(id, cfg)), 'thread', 't');
    device.state = run(state, 'CONFIG_DEV', {saved: ndata, mark, follows});
  }

  /** Nothing is read before the device's own edits are written. */
  const mayRead = async ({state, versions}: Device) => !(await versions.hasOwnEdits(state));

  async function read(device: Device): Promise<void> {
    if (!(await mayRead(device))) await save(device);
    // With an empty inbox this takes out nothing, `file` is undefined and the function ends below.
    // A file that brings no news is gone from the inbox all the same.
    const [file] = device.inbox.splice(below(device.inbox.length), 1);
    const version = file && (await device.versions.versionOf(file));
    const news = version && (await device.versions.newsOf(version, device.state));
    if (!news) return;
    // Only now does the device count as knowing these edits. Were they added for a file that was
    // turned down, `faultsIn` would take later edits for informed ones and expect too much.
    for (const edit of knownOf(file)) device.known.add(edit);
    const {meshes: ndata, base, followed} = news;
    device.state = run(device.state, 'UPDATE_DEVICES', {base, followed}, {ndata});
  }

  function note(device: Device, cell: string, value: unknown): void {
    // The copy is taken before the edit's own number is added. Otherwise each edit would be known
    // to itself, and `faultsIn` would find none of them valid.
    edits.push({cell, value, known: new Set(device.known)});
    device.known.add(edits.length - 1);
  }

  function edit(device: Device): void {
    const mesh = meshOf(device);
    const change = (type: Parameters<typeof run>[1], data: unknown) => {
      device.state = run(device.state, type, data);
    };
    const value = `${device.name} ${++counter}`;
    const groups = mesh.b_screen_groups.filter(({is_all_group}) => !is_all_group);
    const group = groups.length ? one(groups) : undefined;
    // Of 13 chances, two each go to naming a lamp, naming a phone, a new group, renaming a group,
    // a member and a relay, and one to deleting a group. Where there is no group, 6 to 10 end up
    // adding a relay; with twelve groups or more, 4 and 5 rename one instead.
    const kind = below(13);
    if (kind < 2) {
      const {m} = one(mesh.b_virtual_screens);
      change('SAVE_MESH_NODE', {m, n: value});
      note(device, `lamp:${m.replaceAll(':', ';')}`, value);
    } else if (kind < 4) {
      const {peer} = one(peerGatewaysOf(mesh).filter(({buses}) => !buses.length));
      change('SAVE_GATEWAY', {peer, name: value});
      note(device, `gateway:${peer}`, value);
    } else if (kind < 6 && groups.length < 12) {
      const panel = one(panelsIn(mesh));
      const used = groups.map(({group_address}) => group_address);
      // Looks through the places 64 to 79 of the panel for one that no group known here uses.
      // Devices that are apart may pick the same; the last check of `liveOnce` wants them told
      // apart in the end.
      const free = Array.from({length: 16}, (_, n) => addressOf(panel, 64 + n)).find((a) => !used.includes(a));
      const icon = `icon${counter}`;
      const group_address = free ?? addressOf(panel, 64);
      const group = {...newGroupState(), mark: icon, name: value, location_image: icon, group_address};
      change('SAVE_MESH_GROUP', {group});
      note(device, `group:${icon}`, value);
    } else if (kind < 8 && group) {
      change('SAVE_MESH_GROUP', {group: {...group, newName: value}});
      note(device, `group:${group.location_image}`, value);
    } else if (kind === 8 && group) {
      change('DEL_MESH_GROUP', group);
      note(device, `group:${group.location_image}`, undefined);
    } else if (kind < 11 && group) {
      const a = one(mesh.b_virtual_screens.filter((node) => isOnSameBus(node.a, group.group_address))).a;
      const isMember = (each: {a: number}) => each.a === a;
      // The first list decides for all of them: a lamp found there leaves every list, any other
      // joins every list.
      const isIn = group.b_program_lists[0].b_program_parts.some(isMember);
      const b_program_lists = group.b_program_lists.map((list, m): MeshGroup['b_program_lists'][number] => ({
        ...list,
        b_program_parts: isIn
          ? list.b_program_parts.filter((part) => !isMember(part))
          : [...list.b_program_parts, {a, o: 1, h: 0, s: 100, b: 100, t: 100, m}],
      }));
      change('SAVE_MESH_GROUP', {group: {...group, b_program_lists}});
      note(device, `member:${group.location_image}/${String(a).replaceAll(':', ';')}`, !isIn);
    } else {
      const relays = mesh.ipfsRelaysManual ?? [];
      change('SAVE_IPFS_RELAYS_MANUAL', [...relays, {peer: `relay${counter}`}]);
      note(device, `relay:relay${counter}`, true);
    }
  }

  /** Everybody is at home again, and all that was written arrives. They write every few seconds, and all of them at once. */
  async function meet(): Promise<number> {
    for (const {id} of devices) network.change(id, {place: 'house', isOnline: true});
    for (let round = 1; round <= 20; round++) {
      // Stops at a device whose own edits are unwritten, so `read` does not save in between. The
      // saves come together in the next loop, as if nobody had seen the others' files of this
      // round.
      for (const device of devices) while (device.inbox.length && (await mayRead(device))) await read(device);
      for (const device of devices) await save(device);
      if (devices.every(({inbox, state}) => !inbox.length && !state.needSave)) return round;
    }
    // Twenty rounds without rest: the devices keep answering each other's files.
    return 0;
  }

  // In every other family somebody has set up a second panel before it has met the first.
  const panels = devices.filter(({name}) => name === 'Panel' || (name === 'Bob' && seed % 2));
  // Away from the others, Bob's panel writes its first mesh without having seen that of the first
  // panel, so the two have to be merged later.
  for (const {id} of panels.slice(1)) network.change(id, {place: 'annex'});
  for (const panel of panels) {
    panel.state = {...sampleState([firstMesh(panel)]), needSave: true};
    await save(panel);
  }
  for (const device of devices) while (device.inbox.length) await read(device);

  for (let step = 0; step < STEPS; step++) {
    // Less than six hours a step, so the 60 steps cover at most 15 days.
    now += below(DAY / 4);
    const device = one(devices);
    // An edit in 35 of 100 steps, a save or a read in 20 each, a move in 15, a restart of the
    // versions or a new clock in 5 each. A read with an empty inbox becomes a move.
    const fate = random();
    if (fate < 0.35) edit(device);
    else if (fate < 0.55) await save(device);
    else if (fate < 0.75 && device.inbox.length) await read(device);
    else if (fate < 0.9) {
      // The house is listed twice and so comes up half the time. The last place bears the device's
      // own name, so nobody else is there.
      const place = one(['house', 'house', 'annex', `away with ${device.name}`]);
      network.change(device.id, {place});
    } else if (fate < 0.95) device.versions = versionsOf(device.node);
    else {
      // Ten minutes, a year, or back to the first day of all.
      const clockAhead = one([0, 10 * MINUTE, -10 * MINUTE, 365 * DAY, below(5) * MINUTE - now]);
      network.change(device.id, {clockAhead});
    }
  }

  // Has to come before the meshes are taken, since the meeting still changes them.
  const isAtRest = (await meet()) > 0;
  const meshes = devices.map(meshOf);
  const faults = faultsIn(edits, meshes);
  if (!isAtRest) faults.push('They never come to rest.');
  // The two fields taken out may differ from device to device; all the rest must be equal.
  const shared = meshes.map(({meshAddressOfApp: _, id: __, ...mesh}) => JSON.stringify(mesh, sorted));
  if (new Set(shared).size > 1) faults.push('They end with different meshes.');
  // At least 6 lamps with one panel and 12 with two. Looking at the first device is enough, as any
  // difference to the others is reported above.
  if (meshes[0].b_virtual_screens.length < panels.length * LAMPS) faults.push('Lamps are missing.');
  const addresses = meshes[0].b_screen_groups.map(({group_address}) => group_address);
  if (new Set(addresses).size < addresses.length) faults.push('Two groups have one number.');
  return faults;
}
