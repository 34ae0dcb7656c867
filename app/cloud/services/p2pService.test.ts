import {afterEach, beforeEach, expect, it, vi} from 'vitest';
import type {MeshConfig} from '../../common/records';
import type {PeerNode} from '../../platform/peerNode/types';
import {p2pActions} from '../actions/peerToPeer';
import {writeMeshes} from './meshFile';
import {platform} from './peerNode';

/** The node keeps the bytes of a file, which it is given in Base64. */
const files: string[] = [];
const addFile = vi.fn(async (content: string) => void files.push(atob(content)));
const date = {seconds: 1_700_000_000, nanos: 999_999_999};

beforeEach(() => {
  files.length = 0;
  platform.textile = {
    addFile,
    files: async () => files.map((_, place) => ({date, files: [{file: {hash: String(place)}}]})),
    fileContent: async (hash: string) => files[Number(hash)],
  } as Partial<PeerNode> as PeerNode;
});
afterEach(() => {
  platform.textile = undefined;
});

const read = () => p2pActions.textileFilesList({limit: 1}).payload;

it('gives another phone the meshes as they were written, with the changes of the current one', async () => {
  const mesh = (id: number) =>
    ({id, gateways: [], c_client_config: {name: `é${id}`, location_image: ''}}) as never as MeshConfig;
  await writeMeshes(1, {meshSettings: [mesh(0), mesh(1)], name: '', meshLogo: 'logo', ipfsPeer: 'me', threadId: 'T'});
  expect(addFile).toHaveBeenLastCalledWith(expect.any(String), 'T', 't');
  const changed = {...mesh(1), c_client_config: {name: 'é1', location_image: 'logo'}};
  expect(await read()).toEqual([
    {date: 1_700_000_000_999, content: {ipfsPeer: 'me', p: 'tf', device: {ndata: [mesh(0), changed]}}},
  ]);
});

it.each([
  [{data: 'abc'}, 'WVdKag=='],
  [{data: 'abc', dataIsBase64: true}, 'YWJj'],
])('hands %j over as %s', async (file, content) => {
  await p2pActions.textileFilesAddData({thread: 'T', ...file}).payload;
  expect(addFile).toHaveBeenLastCalledWith(content, 'T', '');
});

it('reads the files beside a damaged one', async () => {
  files.push(btoa('{}'), btoa('{'), '?', btoa('{}'));
  expect(await read()).toMatchObject([{content: {}}, {content: undefined}, {content: undefined}, {content: {}}]);
});

it('fails like any request while no node runs', async () => {
  platform.textile = undefined;
  await expect(read()).rejects.toThrow('not running');
});
