/*
 * Runs the migration and the check of the server address against a fake phone and compares what is
 * stored afterwards. Most tests fill the phone, let the migration work on one start of it, and
 * read the result through further starts, so that changes made only in memory do not show. Hooks
 * on the storage record writes or make operations fail. Besides the new forms themselves, the
 * tests watch that nothing is written needlessly and that unreadable data costs neither login nor
 * meshes.
 */
import {afterEach, describe, expect, it} from 'vitest';
import {lightStringMscenes} from '../../common/scenes/defaults';
import {config} from '../../configs/config';
import {putInUse} from '../../configs/inUse';
import {settings} from '../../configs/settings';
import {buildWith} from '../../configs/testBuild';
import {fakePhone} from '../storage/fakePhone';
import {upgradeDataFromPreVersion} from './migration';
import {checkDomainBeforeFetch} from './serverAddress';

type Stored = Record<string, unknown> & {ndata: Record<string, unknown>[]};

/**
 * The address is not zero, so the migration finds a mesh 0 made here complete and adds nothing to
 * it.
 */
const mesh = (id: number, more = {}) => ({id, meshAddressOfApp: 32512, b_virtual_screens: [] as object[], ...more});

/**
 * Runs the migration once. The caller's hook comes before the recording, so a write it refuses by
 * throwing is not listed in written. Where no device entry is left, device and ids are undefined.
 */
async function migrate(phone: ReturnType<typeof fakePhone>, before?: (name: string, key: string) => void) {
  const written: string[] = [];
  const {storage} = phone.start({
    before(name, key) {
      before?.(name, key);
      if (name === 'setItem') written.push(key);
    },
  });
  await upgradeDataFromPreVersion(storage);
  const device = (await phone.start().storage.getItem('device')) as Stored;
  return {written, device, ids: device?.ndata.map(({id}) => id), user: await phone.start().storage.getItem('user')};
}

async function phoneWith(entries: Record<string, object>) {
  const phone = fakePhone();
  // Goes through the storage and therefore yields the present layout; a test that needs an older
  // one sets phone.texts itself.
  for (const [key, value] of Object.entries(entries)) await phone.start().storage.setItem(key, value);
  return phone;
}

describe('stored meshes of earlier versions', () => {
  it('are split up when they lie in one entry, and the login stays', async () => {
    const phone = fakePhone();
    const all = [mesh(0), mesh(3, {c_client_config: {user_mesh_pwd: 'key3'}}), mesh(7)];
    // No step finds anything to change in these meshes. They are written again solely because they
    // lie in one entry: mesh 0 stays in the main one, while 3 and 7 get their own.
    phone.texts.set('device', JSON.stringify({ndata: all, current: 2}));
    phone.texts.set('user', JSON.stringify({secret: {token: 't'}}));
    const {device, user} = await migrate(phone);
    expect(device).toEqual({ndata: all, current: 2});
    expect(user).toEqual({secret: {token: 't'}});
    expect([...phone.texts.keys()].sort()).toEqual(['device', 'deviceNdata3', 'deviceNdata7', 'user']);
  });

  it('get the local mesh in front, and the current one stays current', async () => {
    const phone = await phoneWith({device: {ndata: [mesh(3), mesh(7)], current: 1}});
    const {device, ids} = await migrate(phone);
    // The current mesh is given by its index. With mesh 0 put in front, index 1 has to become 2 to
    // go on meaning mesh 7.
    expect([ids, device.current]).toEqual([[0, 3, 7], 2]);
    expect(device.ndata[0]).toMatchObject({meshAddressOfApp: 32512, snos: [{sno: 0, src: 32512}]});
  });

  it('get a product that there is a driver for', async () => {
    const product = (fpga_id: string) => ({c_client_attribute: {fpga_id}});
    const phone = await phoneWith({device: {ndata: [mesh(0, product('kq4m0001')), mesh(3, product('kq4m0031'))]}});
    const {device} = await migrate(phone);
    // Only the exact old product is replaced; the one of mesh 3 stays as it was stored.
    expect(device.ndata).toMatchObject([product(config.productId), product('kq4m0031')]);
  });

  it('are written only when something has changed', async () => {
    const present = {
      ndata: [mesh(0, {meshAddressOfApp: 0}), mesh(1)],
      current: 0,
      meshAlarm: [{week: 0, month: 1, year: 0}],
    };
    const {written, device} = await migrate(await phoneWith({device: present}));
    expect([written, device]).toEqual([[], present]);
  });

  it('lose alarms without a day, nodes in the oldest form and effects that are no longer known', async () => {
    // In the oldest form t is a record, and its p and l become t: 5 and p.l: 200. One such node
    // lies in each mesh, which shows that the search does not stop at the first it finds.
    const oldNode = {m: 'A', t: {p: 5, a: 9, c: 32, l: 200}};
    const own = {sceneId: 4, name: 'own.gif', param: {}};
    const {linearLightPvc} = lightStringMscenes;
    // The user's picture takes the place of the built-in ones in scene 162. After the reset those
    // must be back, with the picture behind them.
    const scenes = linearLightPvc.map((scene) => (scene.sceneId === 162 ? {...scene, subScenes: [own]} : scene));
    const phone = await phoneWith({
      device: {
        ndata: [
          mesh(0, {b_virtual_screens: [oldNode, {m: 'B', t: 5, p: {x: 1}}]}),
          mesh(1, {b_virtual_screens: [oldNode]}),
        ],
        current: 0,
        meshAlarm: [
          {week: 0, month: 0, year: 0},
          {week: 3, month: 0, year: 0},
          {month: 0, dayOrweek: 127},
        ],
        mscenes: {linearLightPvc: scenes, unknown: []},
        msceneIdSelected: {linearLightPvc: 99, other: 2},
      },
    });
    const {device} = await migrate(phone);
    // Only the first alarm has 0 in all three fields. The last one has no week and no year, and
    // undefined is not 0, so it stays.
    expect(device.meshAlarm).toHaveLength(2);
    const present = {t: 5, p: {l: 200, f: 450, o: 2}};
    expect(device.ndata.map((stored) => stored.b_virtual_screens)).toMatchObject([[present, {t: 5}], [present]]);
    const pictures = (device.mscenes as typeof lightStringMscenes).linearLightPvc.find(({sceneId}) => sceneId === 162);
    expect(pictures?.subScenes?.at(-1)).toEqual(own);
    expect(pictures?.subScenes?.length).toBeGreaterThan(1);
    // Just the category that was reset loses its selection; the spread in the migration carries
    // the entry for other along.
    expect(device.msceneIdSelected).toMatchObject({other: 2});
    expect((device.msceneIdSelected as Record<string, number>).linearLightPvc).not.toBe(99);
  });
});

describe('a login without any mesh', () => {
  const login = {user: {secret: {token: 't'}, sysName: 'Works'}, device: {ndata: [], current: 0}};

  it('ends in the edition whose meshes come from the server', async () => {
    const phone = await phoneWith(login);
    const {device, user} = await migrate(phone);
    // The device entry is removed as a whole, whereas of the user only the secret goes.
    expect([device, user]).toEqual([undefined, {secret: null, sysName: 'Works'}]);
  });

  it('goes on in others with the local mesh', async () => {
    buildWith({project: 'Orvik'});
    const {ids, user} = await migrate(await phoneWith(login));
    expect([ids, user]).toEqual([[0], login.user]);
  });

  it.each([
    ['the main entry', 'device', [0, 5]],
    ['a mesh', 'deviceNdata5', [0]],
  ])('is not assumed when %s is too large to be read', async (_, entry, ids) => {
    const phone = await phoneWith({...login, device: {ndata: [mesh(0), mesh(5)], current: 1}});
    // A mesh that cannot be read is not a missing one: ending the login here would also delete the
    // device entry. The hook is on the storage of the migration alone, so the reading afterwards
    // succeeds and shows that both meshes are still stored.
    const result = await migrate(phone, (name, key) => {
      if (name === 'getItem' && key === entry) throw new Error('Row too big to fit into CursorWindow');
    });
    expect(result.user).toEqual(login.user);
    expect(phone.texts.has('deviceNdata5')).toBe(true);
    expect(result.ids).toEqual(entry === 'device' ? ids : [0, 5]);
  });
});

it('changes nothing when the store fails', async () => {
  const phone = await phoneWith({device: {ndata: [mesh(3)], current: 0}});
  // A copy is needed, because comparing the map with itself would prove nothing. Even reading
  // fails here, and the migration must still end without throwing.
  const before = new Map(phone.texts);
  await migrate(phone, () => {
    throw new Error('busy');
  });
  expect(phone.texts).toEqual(before);
});

describe('the stored server address', () => {
  const {serverAddress} = settings;
  // Both settings and config outlive a test, so a later one would otherwise start with the
  // addresses of this one.
  afterEach(() => {
    settings.legacyServerAddress = '';
    putInUse({domain: serverAddress});
  });

  // The former address is exchanged and the port behind it kept, which takes one write. An address
  // of the user's own is put in use without any.
  it.each([
    ['https://old.example:8443', `${serverAddress}:8443`, 1],
    ['https://own.example', 'https://own.example', 0],
  ])('%s becomes %s', async (stored, address, writes) => {
    settings.legacyServerAddress = 'https://old.example';
    const serverAddresses = ['https://old.example'];
    const phone = await phoneWith({localPersistence: {serverAddr: stored, serverAddresses}});
    const written: string[] = [];
    const {storage} = phone.start({before: (name, key) => name === 'setItem' && written.push(key)});
    await checkDomainBeforeFetch(storage);
    expect([config.domain, written.length]).toEqual([address, writes]);
    // The list keeps the old address: only serverAddr is rewritten.
    expect(await storage.getItem('localPersistence')).toEqual({serverAddr: address, serverAddresses});
  });

  it('stays that of the configuration when there is none', async () => {
    await checkDomainBeforeFetch((await phoneWith({localPersistence: {}})).start().storage);
    expect(config.domain).toBe(serverAddress);
  });
});
