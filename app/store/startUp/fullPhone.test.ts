/*
 * Plays through a phone that runs out of room at any point while the app starts and saves. A fake
 * phone is filled with the entries of a released form, started with a limit on writes, and started
 * again to see what was really stored. Networks and lamps are compared across these starts: a save
 * may fail, but it may neither lose anything nor leave a state between old and new.
 */
import {expect, it} from 'vitest';
import type {MeshConfig} from '../../common/records';
import {rootReducer} from '../rootReducer';
import {fakePhone} from '../storage/fakePhone';
import {loadSlices} from '../storage/loadSlices';
import {releasedForms, type StoredForm} from '../storage/releasedForms';
import {upgradeDataFromPreVersion} from './migration';

type Phone = ReturnType<typeof fakePhone>;

/**
 * Puts the entries in as raw texts, past the storage, because the storage would write them in its
 * present form. Forms that are not plain are sealed with the keys of this same phone.
 */
async function phoneWith({entries, isPlain}: StoredForm): Promise<Phone> {
  const phone = fakePhone();
  const {keys} = phone.start();
  for (const [entry, value] of Object.entries(entries)) {
    const text = JSON.stringify(value);
    phone.texts.set(entry, isPlain ? text : await keys.seal('', text));
  }
  return phone;
}

const MOST_MS = 500;

/** Starts the app; of what it writes, the phone takes the first `room` and refuses the rest. */
async function startApp(phone: Phone, room: number, refused = ['setItem']) {
  // Counts only the operations named in refused, over migration, loading and saving together. With
  // room 2 the first two pass and all later ones throw; room 0 refuses them from the start.
  let writes = 0;
  const {storage} = phone.start({
    before(name) {
      // SQLite's words
      if (refused.includes(name) && ++writes > room) throw new Error('database or disk is full');
    },
  });
  await upgradeDataFromPreVersion(storage);
  // Without this limit a load that never settles would hang the test instead of failing it with a
  // message.
  const late = new Promise<never>((_, reject) => setTimeout(reject, MOST_MS, new Error('The app does not open.')));
  const payload = await Promise.race([loadSlices(storage), late]);
  const {device, user} = rootReducer(undefined, {type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload});
  const save = (ndata: MeshConfig[]) => storage.setItem('device', {...device, ndata});
  return {device, user, save, isFull: () => writes > room};
}

const names = (ndata: readonly MeshConfig[]) => ndata.map(({c_client_config}) => c_client_config.name).sort();
const stored = ['Annex', 'Harbour', 'mesh0'];
/**
 * Here the phone refuses deletions as well, so cleaning up can fail just like writing.
 */
const everything = ['setItem', 'removeItem', 'multiRemove', 'clear'];

it.each(
  Object.entries(releasedForms).flatMap(([form, entries]) => [
    [form, 'new entries', entries, ['setItem']] as const,
    [form, 'every change', entries, everything] as const,
  ]),
)('opens with all networks of the form "%s" at whatever write a full phone begins to refuse %s', async (...row) => {
  const [, , form, refused] = row;
  // Room grows by one until a round passes in which nothing was refused. If start and save needed
  // 3 writes, rooms 0 to 3 would be tried, and 3 would end the loop.
  for (let room = 0, isFull = true; isFull; room++) {
    const phone = await phoneWith(form);
    const first = await startApp(phone, room, [...refused]);
    expect(names(first.device.ndata)).toEqual(stored);
    expect(first.user.secret).toEqual({localControl: true});

    // The user makes a network, and moves a lamp there.
    const [local, annex, harbour] = ['mesh0', 'Annex', 'Harbour'].map(
      (name) => first.device.ndata.find(({c_client_config}) => c_client_config.name === name) as MeshConfig,
    );
    // Moving a lamp changes two networks at once, so a save cut off halfway could lose the lamp or
    // show it twice.
    const [lamp, ...rest] = harbour.b_virtual_screens;
    const config = {...annex.c_client_config, name: 'Pier', user_mesh_pwd: 'P'.repeat(16)};
    const pier = {...annex, id: 9, sn: '50'.repeat(16), c_client_config: config, b_virtual_screens: [lamp]};
    const later = [local, annex, {...harbour, b_virtual_screens: rest}, pier];
    const isSaved = await first.save(later).then(
      () => true,
      () => false,
    );
    // Must be asked after the save, whose writes count too.
    isFull = first.isFull();
    expect(isSaved || isFull).toBe(true);

    // Ignores which network holds a lamp but keeps duplicates, so the list is the same before and
    // after a move.
    const lampsOf = ({ndata}: {ndata: readonly MeshConfig[]}) =>
      ndata.flatMap((mesh) => mesh.b_virtual_screens.map(({m}) => m)).sort();
    const lamps = lampsOf(first.device);
    // With no room at all this start can repair nothing on the phone, so it shows what the
    // interrupted save has left.
    const second = await startApp(phone, 0, [...refused]);
    const found = names(second.device.ndata);
    if (isSaved) expect(found).toEqual([...stored, 'Pier'].sort());
    // A failed save may still turn out to be complete, hence two permitted outcomes; a mixture of
    // them is not one.
    expect([stored, [...stored, 'Pier'].sort()]).toContainEqual(found);
    expect(lampsOf(second.device), `full after ${room} writes`).toEqual(lamps);

    const third = await startApp(phone, Number.POSITIVE_INFINITY);
    expect(names(third.device.ndata)).toEqual(found);
    await third.save(later);
    const last = await startApp(phone, 0, [...refused]);
    expect(names(last.device.ndata)).toEqual([...stored, 'Pier'].sort());
    expect(lampsOf(last.device)).toEqual(lamps);
    // Once there was room, no helper entry may remain.
    expect([...phone.texts.keys()].filter((entry) => /Changes|damaged/.test(entry))).toEqual([]);
  }
});

it.each(['device', 'deviceNdata1'])('leaves the damaged entry %s where it is until a copy has room', async (entry) => {
  const phone = await phoneWith(releasedForms['with notes for networks that get lost']);
  phone.texts.set(entry, 'sealed:%%%');
  const full = await startApp(phone, 0);
  expect(names(full.device.ndata)).toContain('Annex');
  // Whether this save is refused does not matter; what matters is that it does not overwrite the
  // damaged text, of which no copy exists yet.
  await full.save([...full.device.ndata]).catch(() => undefined);
  expect(phone.texts.get(entry)).toBe('sealed:%%%');

  const later = await startApp(phone, Number.POSITIVE_INFINITY);
  // With room the text is kept under a name made from its entry, such as damaged.deviceNdata1.1.
  expect(phone.texts.get(`damaged.${entry}.1`)).toBe('sealed:%%%');
  await later.save([...later.device.ndata]);
  expect(names((await startApp(phone, 0)).device.ndata)).toEqual(names(later.device.ndata));
});
