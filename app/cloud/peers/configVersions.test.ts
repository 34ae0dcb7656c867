/*
 * Builds a long chain of configurations in memory, lets one tablet branch off partway, and checks
 * which names newsOf gives when that branch meets the newest end of the chain. One map holds all
 * contents; write adds a version to it and returns the history for the next one to follow.
 * Histories run newest first, so index 0 is the mark just written.
 */
import {expect, test} from 'vitest';
import type {PeerGateway} from '../../common/busNodes';
import type {MeshConfig} from '../../common/records';
import type {PeerFile} from '../../platform/peerNode/types';
import {historyAfter, markAfter} from '../../store/device/configHistory';
import {sampleMesh, sampleNode} from '../../store/device/sampleMesh';
import {createConfigVersions} from './configVersions';

const names = ['Lobby', 'Attic', 'Porch'];
/**
 * The peer stays as it is when the name changes, so a rename is an edit of the same gateway.
 */
const houseWith = (changed: Record<string, string>): MeshConfig =>
  sampleMesh(1, {
    b_virtual_screens: [sampleNode(1)],
    gateways: names.map(
      (peer): PeerGateway => ({peer, name: changed[peer] ?? peer, status: 1, buses: []}),
    ) as unknown as MeshConfig['gateways'],
  });

/** Files that follow each other; `lost`: how many of the oldest nobody has any more. */
function filesOf(edits: readonly Record<string, string>[], lost = 0) {
  const contents = new Map<string, object>();
  function write(changed: Record<string, string>, history: readonly string[]): string[] {
    const mark = markAfter(history, `m${contents.size}`);
    contents.set(mark, {p: 'tf', mark, follows: history, device: {ndata: [houseWith(changed)]}});
    return historyAfter(mark, history);
  }
  const histories: string[][] = [];
  for (const edit of edits) histories.push(write(edit, histories.at(-1) ?? []));
  const fileOf = (hash: string): PeerFile => ({date: {seconds: 1, nanos: 0}, files: [{file: {hash}}]});
  const versions = createConfigVersions({
    // The map keeps the order of writing, so the cut takes the oldest. With 40 lost, edits 0 to 39
    // are gone, and with them all that a branch at 30 goes back to.
    list: async () => [...contents.keys()].slice(lost).map(fileOf).reverse(),
    read: async ({files: [{file}]}) => ({date: 1000, content: contents.get(file.hash)}),
    // With one date for all, what follows what has to come from the histories.
    dateOf: () => 1000,
    isOurs: async () => true,
  });
  return {histories, write, versions, fileOf};
}

test.each([
  ['brings its own last edits along and nothing old', 30, 0, 'Loft'],
  ['does so as well when its own history is full', 1030, 0, 'Loft'],
  ['takes what the others have, where nobody knows any more what both began with', 30, 40, 'Attic'],
])('a tablet that was away for more edits than a history holds %s', async (_, leftAt, lost, attic) => {
  // With leftAt 30 there are 1130 edits: 0 to 30 change no name, and the last makes Lobby "Hall
  // 1129".
  const edits = Array.from(
    {length: leftAt + 1100},
    (_, edit): Record<string, string> => (edit <= leftAt ? {} : {Lobby: `Hall ${edit}`}),
  );
  const {histories, write, versions, fileOf} = filesOf(edits, lost);
  const own = write({Attic: 'Loft'}, histories[leftAt]);
  const newest = await versions.versionOf(fileOf(histories[edits.length - 1][0]));
  const news = newest && (await versions.newsOf(newest, {configHeads: [own[0]], configHistory: own}));
  const gateways = (news?.meshes[0].gateways ?? []) as unknown as PeerGateway[];
  expect(gateways.map(({name}) => name)).toEqual([`Hall ${edits.length - 1}`, attic, 'Porch']);
});
