/*
 * Hands the record of one phone's mesh to another phone and checks that both can then control the
 * same lamps. Phones run one after the other: each ends before the next starts, and a snapshot of
 * the building carries the state of the lamps across. The later tests replace the server by a
 * script, to check which records `readShare` refuses and what `giveShare` uploads and leaves
 * behind. Whoever replaces the server or the file backing has to end that again.
 */
import {expect, test} from 'vitest';
import {giveShare} from '../cloud/networks/giveShare';
import {scriptServer} from '../cloud/scriptedServer';
import {VorentaController} from '../cloud/vorenta';
import {type MeshShareRecord, shareOf} from '../common/meshShare';
import {provide} from '../platform/backing';
import {files} from '../platform/files';
import {macOfSerial, string2HexString} from '../utils/hex';
import {readShare, takeShare} from './takeShare';
import {pass, type RunningApp, startApp} from './testPhone';

const LAMP = 4;

/** What the lamp does when it is told by this phone. */
async function dim({driver, device, mesh, actions, building}: RunningApp, level: number): Promise<number | undefined> {
  // Gives the phone time to link up first, since `connected` is read once and passed on with the
  // order.
  await pass(10_000);
  const {connected} = device();
  const nodesFetched = mesh().b_virtual_screens;
  // All five channels get the same level, so reading the first one is enough, however many the
  // lamp has.
  const values = {chn1Value: level, chn2Value: level, chn3Value: level, chn4Value: level, chn5Value: level};
  const selection = {nodeSelected: {a: LAMP}, nodesFetched, nodes: []};
  VorentaController.changeBrightness({actions, connected, meshModule: driver(), ...selection, ...values});
  await pass(3000);
  return building.device(LAMP).levels[0];
}

const context = ({store, actions}: RunningApp) => ({getState: store.getState, actions});
/**
 * Goes through JSON as a real share does: fields that are undefined drop out, and the copy can be
 * changed without touching the first phone's store.
 */
const sent = (share: MeshShareRecord): MeshShareRecord => JSON.parse(JSON.stringify(share));

test('two phones work side by side in a shared mesh, each at its own address', async () => {
  const first = await startApp();
  expect(await dim(first, 30)).toBe(30);
  const share = sent(shareOf(first.mesh()));
  first.end();

  // The same building, but a phone with another mesh password and only two records, so it has to
  // get keys and lamps from the share.
  const second = await startApp('furnished', {
    state: first.building.snapshot(),
    prepare: ({c_client_config, b_virtual_screens}) => {
      c_client_config.user_mesh_pwd = 'ANOTHERNETWORK16';
      b_virtual_screens.splice(2);
    },
  });
  expect(await takeShare(context(second), share)).toBe(true);
  expect(second.mesh().c_client_config).toMatchObject({user_mesh_name: share.meshName, user_mesh_pwd: share.meshPwd});
  expect(second.mesh().b_virtual_screens.map(({k}) => k)).toEqual(share.nodes.map(({k}) => k));
  expect(await dim(second, 60)).toBe(60);
  const {meshAddressOfApp = 0, meshSnoOfApp = 0} = second.mesh();
  // The defaults of 0 let a missing address fail the first comparison instead of passing as
  // different.
  expect([meshAddressOfApp >= 0x1000, meshAddressOfApp === first.mesh().meshAddressOfApp]).toEqual([true, false]);

  // Read once more, it keeps the numbers that it has used.
  expect(await takeShare(context(second), share)).toBe(true);
  expect(second.mesh()).toMatchObject({meshAddressOfApp});
  // A number that fell back would be taken for a replay by the lamps, and the order to dim to 70
  // below would go unheard.
  expect(second.mesh().meshSnoOfApp).toBeGreaterThanOrEqual(meshSnoOfApp);
  expect(await dim(second, 70)).toBe(70);
  second.end();

  // The first phone comes back with its old storage and finds the lamps as the second left them.
  // Its own numbers must still be good at its own address.
  const again = await startApp('furnished', {state: second.building.snapshot(), storage: first.storage});
  expect(await dim(again, 20)).toBe(20);
});

test('a phone without a network of its own gets one for the shared mesh', async () => {
  const first = await startApp();
  const share = sent(shareOf(first.mesh()));
  first.end();
  const second = await startApp('furnished', {
    prepare: (_, entries) => {
      // Leaves only the network with id 0, so there is none that the shared mesh could replace.
      delete entries.deviceNdata1;
      Object.assign(entries.device as object, {current: 0});
    },
  });
  expect(second.device().ndata.map(({id}) => id)).toEqual([0]);
  const [local] = second.device().ndata;
  expect(await takeShare(context(second), share)).toBe(true);
  // Compares identity: the local network must be the very same object, not an equal copy.
  expect(second.device().ndata[0]).toBe(local);
  expect(second.mesh()).toMatchObject({
    id: 1,
    createType: 'offlineCreated',
    c_client_config: {user_mesh_pwd: share.meshPwd},
  });
  expect(await dim(second, 40)).toBe(40);
});

test('beside a network of the server the shared mesh is one of its own, which a refresh leaves alone', async () => {
  const first = await startApp();
  const share = sent(shareOf(first.mesh()));
  // Numbers of the other phone's server.
  for (const [i, node] of share.nodes.entries()) node.id = 100 + i;
  first.end();
  const second = await startApp('furnished', {
    prepare: (mesh, entries) => {
      // Turns the phone's own mesh into one that the server knows under id 7; the serial number is
      // the hex form of the password set below.
      Object.assign(mesh, {cloudId: 7, createType: 'onlineCreated', sn: string2HexString('ANOTHERNETWORK16')});
      mesh.c_client_config.user_mesh_pwd = 'ANOTHERNETWORK16';
      entries.user = {secret: {token: 'T'}};
    },
  });
  const office = second.mesh();
  expect(await takeShare(context(second), share)).toBe(true);
  const row = {
    id: 7,
    name: 'Office',
    netKey: office.sn,
    appKey: string2HexString(office.c_client_config.user_mesh_name),
  };
  second.store.dispatch({type: 'UPDATE_DEVICES', payload: {data: {rows: [row]}}});
  // The refresh lists only network 7, yet the shared mesh, which has no `cloudId`, keeps its place
  // and its lamps.
  expect(second.device().ndata.map(({cloudId, b_virtual_screens}) => [cloudId, b_virtual_screens.length])).toEqual([
    [undefined, 0],
    [undefined, share.nodes.length],
    [7, office.b_virtual_screens.length],
  ]);
  expect(second.mesh().c_client_config.user_mesh_pwd).toBe(share.meshPwd);

  // It has been made there, and its lamps come next.
  const network = {id: 8, netKey: string2HexString(share.meshPwd), appKey: string2HexString(share.meshName)};
  // The keys match those of the shared mesh, which therefore takes over id 8. The empty lists must
  // not cost it its lamps.
  const detail = {network, lights: [], gateways: [], sensors: [], flexModules: [], mobiles: []};
  second.store.dispatch({type: 'GET_DEVICES_CONFIG', payload: {data: detail}});
  expect(second.mesh().cloudId).toBe(8);
  expect(second.mesh().b_virtual_screens.map(({m}) => m)).toEqual(share.nodes.map(({m}) => m));
});

const LINK = 'https://share.example/mesh.json';
const code = (link: unknown) => JSON.stringify({ipfsLink: link});

test('what is no sound record of a mesh is refused', async () => {
  const {mesh, end: endApp} = await startApp();
  const share = sent(shareOf(mesh()));
  endApp();
  const [node, other] = share.nodes;
  const withNode = (change: object) => ({...share, nodes: [{...node, ...change}, other]});
  let answer: unknown = share;
  const {asked, end} = scriptServer(() => answer);
  // Sets the one answer that the scripted server gives, so reads have to run one after the other.
  const read = async (record: unknown) => {
    answer = record;
    return readShare(code(LINK));
  };

  expect(await read(share)).toEqual(share);
  expect(await read({...share, nodes: [], casG: undefined, appAddr: undefined})).toMatchObject({nodes: []});
  // Apart from the first four, each record spoils a sound share in one respect. Two nodes may
  // share neither address nor MAC, and sixteen characters of three bytes each make 48 bytes, not a
  // password of 16. In the last record a hundred nodes with 255 addresses each fill 4096 to 29595
  // without a gap.
  const made = [
    ...[null, [], {}, {nodes: []}],
    {...share, meshPwd: undefined},
    {...share, meshName: 'short'},
    {...share, meshPwd: '網'.repeat(16)},
    {...share, agent: 'unknown'},
    {...share, sno: -1},
    {...share, ivi: 'x'},
    {...share, nodes: [null]},
    ...[{a: 0}, {a: 0x8000}, {a: other.a}, {m: 'x'}, {m: other.m}, {k: 'short'}, {e: 0}, {i: 'xy'}].map(withNode),
    {...share, nodes: [{...node, i: '00'.repeat(405)}]},
    // Nothing is left for this phone.
    {
      ...share,
      nodes: Array.from({length: 100}, (_, i) => ({
        ...node,
        m: macOfSerial(`A4C138000${100 + i}`),
        a: 0x1000 + 255 * i,
        e: 255,
      })),
    },
  ];
  for (const record of made) expect(await read(record)).toBe('InvalidQRCode');
  expect(await read('<html>')).toBe('NetworkError');
  const before = asked.length;
  // Only `hello` is no JSON at all; the other five can be parsed but hold no usable link. None of
  // them may lead to a request.
  const codes = ['hello', '7', code(undefined), code(7), code('http://share.example'), code('file:///data/keys')];
  expect(await Promise.all(codes.map(readShare))).toEqual([
    'QRCodeRecognizeFail',
    ...Array.from({length: 5}, () => 'InvalidQRCode'),
  ]);
  expect(asked).toHaveLength(before);
  end();
});

test('a shared mesh lies under a name that nobody guesses, and nowhere on the phone', async () => {
  const {store, mesh} = await startApp();
  const kept = new Map<string, string>();
  const end = provide({
    files: {
      folders: files.folders,
      makeFolder: async () => undefined,
      write: async (path, content) => void kept.set(path, String(content)),
      async remove(path) {
        // Matches by prefix, so removing a folder takes the files in it along.
        for (const each of kept.keys()) if (each.startsWith(path)) kept.delete(each);
      },
    },
  });
  const uploads: string[] = [];
  // Notes all files that exist at the time of a request. Had the first share not been removed by
  // then, the second request would add two entries, making three instead of two.
  const {asked, end: endServer} = scriptServer(() => {
    uploads.push(...kept.values());
    return {};
  });
  const codes = [await giveShare(store.getState(), mesh()), await giveShare(store.getState(), mesh())];
  expect(uploads.map((text) => JSON.parse(text).meshPwd)).toEqual(
    [0, 1].map(() => mesh().c_client_config.user_mesh_pwd),
  );
  expect(new Set(codes).size).toBe(2);
  const names = asked.map(({form}) => form?.find(({name}) => name === 'key'));
  expect(names[0]).toMatchObject({value: expect.stringMatching(/-logout-[\da-f-]{36}\.json$/i)});
  endServer();
  const broken = scriptServer((one) => one.fail());
  // Time has to pass alongside, or a call that waits between attempts would never settle.
  await expect(Promise.all([giveShare(store.getState(), mesh()), pass(60_000)])).rejects.toBeTruthy();
  broken.end();
  // Holds for both ways out: after two uploads that worked and one that failed.
  expect([...kept]).toEqual([]);
  end();
});
