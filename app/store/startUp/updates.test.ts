/*
 * Checks that an update of the app loses nothing from stores that earlier versions left: networks,
 * keys, sequence numbers, login and settings. phoneWith fills a fake phone with a released form,
 * and startApp runs migration, loading and reducer on it as a new process would. Further starts on
 * the same phone see what the earlier ones wrote, which is how the tests follow data that was put
 * aside, a step back to an older app, a logout and a change of key.
 */
import {afterEach, describe, expect, it} from 'vitest';
import type {MeshConfig} from '../../common/records';
import {config} from '../../configs/config';
import {putInUse} from '../../configs/inUse';
import {rootReducer} from '../rootReducer';
import {fakePhone} from '../storage/fakePhone';
import {loadSlices} from '../storage/loadSlices';
import {releasedForms, type StoredForm} from '../storage/releasedForms';
import {upgradeDataFromPreVersion} from './migration';

type Phone = ReturnType<typeof fakePhone>;

/**
 * Read as the file loads, before a test can put other values in use, and put back after each test
 * so that none reaches the next.
 */
const {domain, locale} = config;
afterEach(() => putInUse({domain, locale, loginName: ''}));

/**
 * Writes past the storage, so that the texts lie there as the form has them. With nameOf they go
 * under other names, such as "damaged.device.2" for "device".
 */
async function phoneWith({entries, isPlain}: StoredForm, nameOf = (entry: string) => entry): Promise<Phone> {
  const phone = fakePhone();
  const {keys} = phone.start();
  for (const [entry, value] of Object.entries(entries)) {
    const text = JSON.stringify(value);
    phone.texts.set(nameOf(entry), isPlain ? text : await keys.seal('', text));
  }
  return phone;
}

/** The state of the app after its start, and the stored one that it writes next. */
async function startApp(phone: Phone) {
  // A new process each time: nothing held in memory by an earlier one can hide a gap in what was
  // stored.
  const {storage} = phone.start();
  await upgradeDataFromPreVersion(storage);
  const payload = await loadSlices(storage);
  const state = rootReducer(undefined, {type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload});
  // The cast hides that the result is undefined when no network has this name.
  const find = (name: string) => state.device.ndata.find((mesh) => mesh.c_client_config.name === name) as MeshConfig;
  const save = (ndata: MeshConfig[]) => storage.setItem('device', {...state.device, ndata});
  return {...state, find, save};
}

const nameOf = ({c_client_config}: MeshConfig) => c_client_config.name;
const numbersOf = ({ndata}: {ndata: MeshConfig[]}) =>
  Object.fromEntries(ndata.map((mesh) => [nameOf(mesh), mesh.meshSnoOfApp]));

describe.each(Object.entries(releasedForms))('an app that finds a store of the form "%s"', (_, form) => {
  it('has every network, key, group, number, login and setting', async () => {
    const {device, user, localPersistence, find} = await startApp(await phoneWith(form));
    expect(device.ndata.map(nameOf).sort()).toEqual(['Annex', 'Harbour', 'mesh0']);
    // The index alone says little, as the order of the networks may differ; it has to point to the
    // same network as before.
    expect(nameOf(device.ndata[device.current])).toBe('Annex');
    expect(numbersOf(device)).toMatchObject({Annex: 4000, Harbour: 2000});
    expect(find('Harbour')).toMatchObject({
      c_client_config: {user_mesh_pwd: 'H'.repeat(16)},
      b_virtual_screens: [{k: '1'.repeat(32)}, {k: '2'.repeat(32)}],
      b_screen_groups: [{name: 'Quay', transitionTime: 250, chnCfg: {chn: [100, 50]}}],
    });
    expect(user.secret).toEqual({localControl: true});
    expect(localPersistence).toMatchObject({serverAddr: 'https://own.example', locale: 'fr-FR'});
  });

  it('takes back what had to be put aside, once and for all', async () => {
    // Nothing lies under the usual names, so whatever comes back comes from the copies.
    const phone = await phoneWith(form, (entry) => `damaged.${entry}.2`);
    // An older copy of the same, and what the user has made since.
    const older = await phoneWith(form, (entry) => `damaged.${entry}.1`);
    for (const [entry, text] of older.texts) phone.texts.set(entry, text);
    const harbour = releasedForms['sealed, in an order'].entries.deviceNdata1 as MeshConfig;
    // Pier takes over the other fields of Harbour, its id included, so the two collide when
    // Harbour comes back.
    const pier = {...harbour, sn: '50'.repeat(16), c_client_config: {name: 'Pier', user_mesh_pwd: 'P'.repeat(16)}};
    await phone.start().storage.setItem('device', {ndata: [pier], current: 0});

    const first = await startApp(phone);
    expect(first.device.ndata.map(nameOf).sort()).toEqual(['Annex', 'Harbour', 'Pier', 'mesh0']);
    // Four networks with four different ids: the collision of Pier and Harbour has been resolved.
    expect(new Set(first.device.ndata.map(({id}) => id)).size).toBe(4);
    // What the user has made since stays the current network, although Annex was current in the
    // copies.
    expect(nameOf(first.device.ndata[first.device.current])).toBe('Pier');
    expect(numbersOf(first.device)).toMatchObject({Annex: 4000, Harbour: 2000});
    expect([first.user.secret, first.localPersistence.locale]).toEqual([{localControl: true}, 'fr-FR']);

    // Compared by identity, which works because find returns the object from this same list. This
    // write also has to remove the copies that were taken back.
    await first.save(first.device.ndata.filter((mesh) => mesh !== first.find('Annex')));
    expect([...phone.texts.keys()].filter((entry) => /damaged\.(device|user|local)/.test(entry))).toEqual([]);
    // With a copy left over, the deleted Annex would return here.
    const second = await startApp(phone);
    expect(second.device.ndata.map(nameOf).sort()).toEqual(['Harbour', 'Pier', 'mesh0']);
  });
});

it('uses no sequence number twice after a step back to an app that knows the entries of the networks alone', async () => {
  const phone = await phoneWith(releasedForms['sealed, in an order']);
  const numbers = (from: Awaited<ReturnType<typeof startApp>>) => from.find('Harbour').meshSnoOfApp ?? 0;
  // Stands for a run of the app that sends count messages with Harbour and then saves. In the
  // first round 2000 + 100 gives 2100.
  const use = async (count: number) => {
    const app = await startApp(phone);
    const used = numbers(app) + count;
    const harbour = {...app.find('Harbour'), meshSnoOfApp: used};
    await app.save(app.device.ndata.map((mesh) => (mesh.id === harbour.id ? harbour : mesh)));
    return used;
  };
  const {keys} = phone.start();
  // Small steps and one large one, so that the entry is tested both when the number moves a little
  // and when it leaps.
  for (const count of [100, 200, 20_000, 300]) {
    const used = await use(count);
    const entry = JSON.parse(await keys.open('', phone.texts.get('deviceNdata1') ?? ''));
    // The older app reads this entry alone and goes on from its number, so it must not lie below
    // one already used: at least 2100 after the first round.
    expect(entry.meshSnoOfApp).toBeGreaterThanOrEqual(used);
    // The older app writes what it does not know as it was.
    entry.meshSnoOfApp += 500;
    phone.texts.set('deviceNdata1', await keys.seal('', JSON.stringify(entry)));
    // The number of the older app is now the higher one and has to win over what was noted
    // separately.
    expect(numbers(await startApp(phone))).toBe(entry.meshSnoOfApp);
  }
});

it.each(['at the start', 'later'])(
  'brings no login back after a logout, although a copy of an earlier one could not be read %s',
  async (when) => {
    const phone = await phoneWith(releasedForms['sealed, in an order']);
    const login = phone.texts.get('user') ?? '';
    // A copy that cannot be opened now but may be later, so it cannot simply be judged by its
    // content.
    phone.texts.set('damaged.user.1', 'sealed:%%%');
    // In this case the app starts logged out, and a new login comes before the logout.
    if (when === 'later') phone.texts.delete('user');
    await startApp(phone);
    const {storage} = phone.start();
    // Each write is awaited: of two that wait together only the latest is carried out, and the
    // login would not reach the store.
    if (when === 'later') await storage.setItem('user', {secret: {token: 'new'}});
    // A logout is a record with an empty secret, since setItem rejects null itself.
    await storage.setItem('user', {secret: null});
    // If the copy is still there, it becomes readable with the old login. The logout has to hold
    // even then.
    if (phone.texts.has('damaged.user.1')) phone.texts.set('damaged.user.1', login);
    expect((await startApp(phone)).user.secret).toBeNull();
  },
);

it('tells of networks that only another phone can read, and has them again with their key', async () => {
  const phone = await phoneWith(releasedForms['with notes for networks that get lost']);
  // Swaps the first match in each text, which makes the texts unreadable for this phone or
  // readable again. Setting a key that exists does not make the loop visit it twice.
  const exchange = (before: string, after: string) => {
    for (const [entry, text] of phone.texts) phone.texts.set(entry, text.replace(before, after));
  };
  exchange('sealed:', 'by another phone:');
  const first = await startApp(phone);
  expect([first.device.lostNetworks, first.user.secret]).toEqual([[''], null]);
  const local = releasedForms['sealed, in an order'].entries.device as {ndata: MeshConfig[]};
  // This list lacks the networks that could not be read. Saving it must neither remove their
  // entries nor end the notice about them.
  await first.save(local.ndata);
  expect((await startApp(phone)).device.lostNetworks).toEqual(['']);

  // What was saved in between does not carry the foreign mark and stays as it is.
  exchange('by another phone:', 'sealed:');
  const {device, user} = await startApp(phone);
  expect([device.ndata.map(nameOf).sort(), device.lostNetworks]).toEqual([['Annex', 'Harbour', 'mesh0'], []]);
  expect(user.secret).toEqual({localControl: true});
});
