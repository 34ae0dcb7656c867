/*
 * Drives the storage against a fake phone whose `texts` map outlives each `start()`, so calling
 * `start()` again stands for the next run of the app with nothing left in memory. The tests write
 * slices, then inspect the raw sealed texts or read them back through a fresh start. Failures are
 * staged by replacing a text, by a `before` hook that throws or records calls, by `lastCall`, or
 * by locking the keys. Most cases turn on one rule: the device slice is split over several
 * entries, and no entry may be lost, overwritten or outdated because another one failed.
 */
import {describe, expect, it, vi} from 'vitest';
import {fakePhone} from './fakePhone';
import {loadSlices} from './loadSlices';

/**
 * `more` is spread last, so it can replace `sn` as well as add fields.
 */
const mesh = (id: number, more = {}) => ({id, sn: `sn${id}`, b_virtual_screens: [] as object[], ...more});
/**
 * Sorted as text, not by number: `deviceNdata12` comes before `deviceNdata3`.
 */
const entriesOf = (phone: ReturnType<typeof fakePhone>) => [...phone.texts.keys()].sort();

describe('the device slice in the store', () => {
  it('lies in one entry for each mesh and comes back whole and in its order', async () => {
    const phone = fakePhone();
    const {storage} = phone.start();
    const state = {ndata: [mesh(5), mesh(0), mesh(12), mesh(3)], current: 2, guid: 'A'};
    // State of the running app only. The read below must equal `state` without these four fields.
    const running = {meshOnline: [1], meshUnclaimed: [1], meshClaimed: [1], meshModule: {netKey: 'k'}};
    await storage.setItem('device', {...state, ...running});

    // Four meshes but three numbered entries: mesh 0 lies inside the main entry `device`. That
    // entry must also keep the order 5, 0, 12, 3, which the names of the entries cannot tell.
    expect(entriesOf(phone)).toEqual(['device', 'deviceNdata12', 'deviceNdata3', 'deviceNdata5']);
    expect([...phone.texts.values()].join()).not.toMatch(/sn5|guid/);
    expect(await phone.start().storage.getItem('device')).toEqual(state);

    // Meshes 5 and 12 are gone from the list, so their entries have to go too, or a later start
    // could bring them back.
    await storage.setItem('device', {...state, ndata: [mesh(0), mesh(3)], current: 1});
    expect(entriesOf(phone)).toEqual(['device', 'deviceNdata3']);
  });

  it('rewrites only what has changed', async () => {
    const phone = fakePhone();
    const written: string[] = [];
    const before = (name: string, key: string) => name === 'setItem' && written.push(key);
    const state = {ndata: [mesh(0), mesh(1), mesh(2)], current: 0};
    await phone.start().storage.setItem('device', state);

    const {storage} = phone.start({before});
    // A new process knows nothing of the entries until it has read them. This read gives the write
    // something to compare with.
    await storage.getItem('device');
    // `meshUnclaimed` is not stored, so for the storage this state equals the one it has read, and
    // no entry is touched.
    await storage.setItem('device', {...state, meshUnclaimed: ['found']});
    expect(written).toEqual([]);
    const renamed = {...state, ndata: [state.ndata[0], mesh(1, {name: 'Hall'}), state.ndata[2]]};
    await storage.setItem('device', renamed);
    expect(written).toEqual(['deviceNdata1']);
  });

  it('notes new sequence numbers without rewriting their mesh, and never falls behind them', async () => {
    const phone = fakePhone();
    const written: string[] = [];
    const before = (name: string, key: string) => name === 'setItem' && written.push(key);
    const state = (meshSnoOfApp: number, more = {}) => ({
      ndata: [mesh(0), mesh(1, {meshSnoOfApp, ...more}), mesh(2, {meshSnoOfApp: 7})],
      current: 1,
    });
    await phone.start().storage.setItem('device', state(100));
    // Each state is written by a process of its own. 200 and 300 change the number alone and go to
    // `sequenceNumbers`; 400 comes with a new name, so the mesh entry is rewritten; 500 keeps that
    // name and is only noted again.
    for (const next of [state(200), state(300), state(400, {name: 'Hall'}), state(500, {name: 'Hall'})]) {
      const {storage} = phone.start({before});
      await storage.getItem('device');
      await storage.setItem('device', next);
      expect(await phone.start().storage.getItem('device')).toEqual(next);
    }
    expect(written).toEqual(['sequenceNumbers', 'sequenceNumbers', 'deviceNdata1', 'sequenceNumbers']);

    // Emptied in place, because the `before` hook goes on pushing to this same array.
    written.length = 0;
    const sameProcess = phone.start({before}).storage;
    await sameProcess.getItem('device');
    // Now within one process, starting from 500: 600 and 700 are noted, 40,000 is too far ahead
    // for a note and rewrites the mesh, and 500 lies below 40,000, so it rewrites the mesh as
    // well.
    for (const used of [600, 700, 40_000, 500]) {
      await sameProcess.setItem('device', state(used, {name: 'Hall'}));
    }
    // Where it goes back, or beyond what the entry of the mesh leaves room for, that is written.
    expect(written.filter((entry) => entry !== 'deviceChanges' && entry !== 'device')).toEqual([
      'sequenceNumbers',
      'sequenceNumbers',
      'deviceNdata1',
      'deviceNdata1',
    ]);

    const hallAfterRestart = async () => {
      const {ndata} = (await phone.start().storage.getItem('device')) as ReturnType<typeof state>;
      return ndata.find(({id}) => id === 1);
    };
    // Both sealed texts are kept while they are sound, to be put back after each has been spoilt
    // in turn.
    const [numbers = '', hall = ''] = ['sequenceNumbers', 'deviceNdata1'].map((entry) => phone.texts.get(entry));
    phone.texts.set('sequenceNumbers', 'sealed:%%%');
    // Without the notes nobody can tell how far the number had gone beyond the 500 stored last.
    // The read therefore jumps ahead, to a value above all that were used here, 40,000 included.
    expect(await hallAfterRestart()).toMatchObject({meshSnoOfApp: 65_536});

    // Its own entry was out of order for a while.
    phone.texts.set('sequenceNumbers', numbers).set('deviceNdata1', 'sealed:%%%');
    const {storage} = phone.start();
    // Reading and writing once makes the storage put the unreadable mesh entry aside as
    // `damaged.deviceNdata1.1`. The next line makes that copy readable again.
    await storage.setItem('device', {...((await storage.getItem('device')) as object), current: 0});
    phone.texts.set('damaged.deviceNdata1.1', hall);
    // This time the notes could be read, so the mesh comes back with exactly 500 and no jump.
    expect(await hallAfterRestart()).toMatchObject({meshSnoOfApp: 500});
  });

  it.each([
    ['this version', false],
    ['an earlier version, which wrote numbers with their mesh alone', true],
  ])(
    'never falls behind a stored sequence number, at whatever call the app ends, in a store of %s',
    async (_, isOld) => {
      // Mixes the ways a state can change: number alone, name alone, and both at once. Each of
      // them leads to a different sequence of calls that can be cut off.
      const changes = [{meshSnoOfApp: 200}, {name: 'Hall'}, {meshSnoOfApp: 300}, {name: 'Foyer', meshSnoOfApp: 400}];
      const states = [{ndata: [mesh(0), mesh(1, {meshSnoOfApp: 100}), mesh(2, {meshSnoOfApp: 7})], current: 1}];
      for (const change of [...changes, {meshSnoOfApp: 500}]) {
        const {ndata, current} = states.at(-1) as (typeof states)[0];
        // Each state builds on the one before and changes mesh 1 only, so the states can be told
        // apart by its name and number.
        states.push({ndata: ndata.map((one) => (one.id === 1 ? {...one, ...change} : one)), current});
      }

      let isWhole = false;
      // Repeats the same life of the app, ending it one call later each time, until a run gets
      // through all its writes. Every gap between two calls is thus tried once.
      for (let lastCall = 1; !isWhole; lastCall++) {
        const phone = fakePhone();
        const {storage, keys} = phone.start();
        await storage.setItem('device', states[0]);
        // Removes `written` from each record to get the form of the earlier version. Setting keys
        // that the map already has adds none, so the loop over it ends.
        for (const [entry, sealed] of isOld ? phone.texts : []) {
          const {written, ...record} = JSON.parse(await keys.open('', sealed));
          phone.texts.set(entry, await keys.seal('', JSON.stringify(record)));
        }

        const process = phone.start({lastCall});
        let stored = 0;
        const live = async () => {
          await process.storage.getItem('device');
          for (const state of states.slice(1)) {
            await process.storage.setItem('device', state);
            // Counted only after the write has resolved: from then on the app may rely on that
            // state.
            stored++;
          }
          isWhole = true;
        };
        // Not awaited, since a process that is ended midway need not ever finish. The loop below
        // watches the number of calls instead.
        void live();
        while (!isWhole && process.callCount() < lastCall) await new Promise(setImmediate);
        await new Promise(setImmediate);

        const next = phone.start().storage;
        const found = (await next.getItem('device')) as (typeof states)[0];
        // With `stored` at 2, `states[2]` was confirmed and the next write may have been cut off,
        // so `states[2]` or a later one is acceptable. `states[1]` is not: its number would be
        // used a second time.
        expect(states.slice(stored), `ended with call ${lastCall}`).toContainEqual(found);
        // Whatever the interrupted write left behind must not win over a later complete one, so
        // 900 has to come back exactly.
        const later = {...found, ndata: found.ndata.map((one) => (one.id === 1 ? {...one, meshSnoOfApp: 900} : one))};
        await next.setItem('device', later);
        expect(await phone.start().storage.getItem('device'), `ended with call ${lastCall}`).toEqual(later);
      }
    },
  );

  // In the second case the noted number 3 is below the 100 in the mesh entry but belongs to
  // `ivIndex` 1, so comparing the numbers alone would wrongly drop the note.
  it.each([{meshSnoOfApp: 300}, {meshSnoOfApp: 3, ivIndex: 1}])(
    'has %o in the entry of the mesh soon after an earlier version noted it elsewhere',
    async (noted) => {
      const phone = fakePhone();
      const {storage, keys} = phone.start();
      // Goes past the storage, to lay down entries in a form that it would not write itself.
      const write = async (entry: string, value: object) =>
        phone.texts.set(entry, await keys.seal('', JSON.stringify(value)));
      await write('device', {ndata: [mesh(0)], meshOrder: ['device', 'deviceNdata1']});
      await write('deviceNdata1', mesh(1, {meshSnoOfApp: 100, written: '0.5'}));
      // The note is filed under '0.5', the value of `written` in the mesh entry above, which ties
      // the two together.
      await write('sequenceNumbers', {'0.5': noted});

      const state = (await storage.getItem('device')) as object;
      // Only `current` changes, yet the mesh entry must take over the noted number.
      await storage.setItem('device', {...state, current: 1});
      const {meshSnoOfApp, ivIndex} = JSON.parse(await keys.open('', phone.texts.get('deviceNdata1') ?? ''));
      // Not an exact match, because the entry may hold a number ahead of the one in use.
      expect(meshSnoOfApp).toBeGreaterThanOrEqual(noted.meshSnoOfApp);
      expect(ivIndex).toBe(noted.ivIndex);
    },
  );

  it('is read as earlier versions wrote it, in plain text, and sealed by the next write', async () => {
    const phone = fakePhone();
    phone.texts.set('device', JSON.stringify({ndata: [mesh(0)], current: 2}));
    phone.texts.set('deviceNdata1', JSON.stringify(mesh(1)));
    phone.texts.set('deviceNdata2', JSON.stringify(mesh(2)));
    const {storage} = phone.start();
    const state = await storage.getItem('device');
    // There is no `meshOrder` here to tell the order. Mesh 0 from the main entry comes first, then
    // the others, 2 before 1.
    expect(state).toEqual({ndata: [mesh(0), mesh(2), mesh(1)], current: 2});
    await storage.setItem('device', state);
    expect([...phone.texts.values()].every((text) => text.startsWith('sealed:'))).toBe(true);
  });

  it('keeps two meshes that have the same id, and gives the second one its own', async () => {
    const phone = fakePhone();
    // Entries are named after the id, so these two would claim the same `deviceNdata1`. The second
    // moves to id 2, as 0 and 1 are taken.
    const state = {ndata: [mesh(0), mesh(1), mesh(1, {sn: 'other'})], current: 0};
    await phone.start().storage.setItem('device', state);
    const found = await phone.start().storage.getItem('device');
    expect(found).toEqual({ndata: [mesh(0), mesh(1), mesh(2, {sn: 'other'})], current: 0});
  });

  it('loses every part when it is removed, and is absent without its main entry', async () => {
    const phone = fakePhone();
    const {storage} = phone.start();
    const state = {ndata: [mesh(0), mesh(1)], current: 0};
    await storage.setItem('device', state);
    // Removes just the main entry. The mesh entry left behind must not pass for a slice.
    await storage.multiRemove(['device']);
    expect(entriesOf(phone)).toEqual(['deviceNdata1']);
    expect(await storage.getItem('device')).toBeUndefined();

    await storage.setItem('device', state);
    await storage.removeItem('device');
    expect(entriesOf(phone)).toEqual([]);
    // The same process writes again what it had written before. If it still took the removed
    // entries for present, it would skip them as unchanged and the read would find nothing.
    await storage.setItem('device', state);
    expect(await storage.getItem('device')).toEqual(state);
  });
});

it('stores a mesh of 5,000 nodes in small steps that other work comes between', async () => {
  const phone = fakePhone();
  // The values include a non-ASCII letter, an empty list, null and undefined, which a writer
  // working in small steps must treat just as `JSON.stringify` does.
  const nodes = Array.from({length: 5000}, (_, i) => ({
    m: `é${i}`,
    a: i + 1,
    i: 'ab'.repeat(300),
    g: [],
    d: null,
    p: undefined,
  }));
  const parts = nodes.map(({a}) => ({a, at: new Date(0)}));
  const large = mesh(1, {b_virtual_screens: nodes, b_screen_groups: [{b_program_lists: [{b_program_parts: parts}]}]});
  let clock = 0;
  let turns = 0;
  // Each look at the clock costs 0.25 ms, so the pauses depend on the number of looks and not on
  // the speed of the machine.
  vi.spyOn(performance, 'now').mockImplementation(() => (clock += 0.25));
  // The timer can only fire while the write lets go of the thread, so `turns` counts the pauses.
  const counter = setInterval(() => turns++);
  await phone.start().storage.setItem('device', {ndata: [mesh(0), large], current: 1});
  clearInterval(counter);
  vi.restoreAllMocks();
  expect(turns).toBeGreaterThan(5);
  const after = await phone.start().storage.getItem('device');
  // Compared as JSON text because the dates come back as strings and the undefined fields are
  // gone. This checks the order of the keys too.
  expect(JSON.stringify(after)).toBe(JSON.stringify({ndata: [mesh(0), large], current: 1}));
});

describe('an entry that cannot be understood', () => {
  const hall = mesh(2, {c_client_config: {name: 'Hall'}, appServerAddr: 's', cloudId: 5, meshSnoOfApp: 70_000});
  // `current` is 3, the place of mesh 3. Once the hall at place 2 is lost, the same mesh is at
  // place 2, so `current` must follow.
  const state = {ndata: [mesh(0), mesh(1), hall, mesh(3)], current: 3, formerSnos: {'s/4': 9}};

  // Losing the hall costs that mesh, but its name is reported and 's/5', from its `appServerAddr`
  // and `cloudId`, gets a number above its 70,000. Losing the main entry costs mesh 0, `current`
  // and `formerSnos`; the others remain, the highest id first.
  it.each([
    [
      'deviceNdata2',
      {
        ndata: [mesh(0), mesh(1), mesh(3)],
        current: 2,
        isIncomplete: true,
        lostNetworks: ['Hall'],
        formerSnos: {'s/4': 9, 's/5': 131_072},
      },
    ],
    ['device', {ndata: [mesh(3), hall, mesh(1)]}],
  ])('costs %s alone and is kept when the slice is written again', async (entry, rest) => {
    const phone = fakePhone();
    await phone.start().storage.setItem('device', state);
    phone.texts.set(entry, 'sealed:%%%');
    const {storage} = phone.start();
    expect(await storage.getItem('device')).toEqual(rest);
    await storage.setItem('device', {ndata: [mesh(0), mesh(7)], current: 0});
    // The unreadable text is moved unchanged, so it can still be taken back if it becomes
    // readable.
    expect(phone.texts.get(`damaged.${entry}.1`)).toBe('sealed:%%%');
    expect(await phone.start().storage.getItem('device')).toEqual({ndata: [mesh(0), mesh(7)], current: 0});
  });

  it('comes back when only the reading had failed', async () => {
    const phone = fakePhone();
    await phone.start().storage.setItem('device', state);
    const sick = phone.start({
      before(name, key) {
        if (name === 'getItem' && key === 'deviceNdata2') throw new Error('busy');
      },
    });
    const read = (await sick.storage.getItem('device')) as typeof state;
    expect(read.ndata.map(({id}) => id)).toEqual([0, 1, 3]);
    // The new mesh takes id 2, and so the entry name of the one that could not be read. Writing it
    // must not destroy the older text.
    await sick.storage.setItem('device', {...read, ndata: [...read.ndata, mesh(2, {sn: 'new'})]});
    const after = (await phone.start().storage.getItem('device')) as typeof state;
    // Both are there: the new mesh keeps its place, and the older one is added at the end.
    expect(after.ndata.map(({sn}) => sn)).toEqual(['sn0', 'sn1', 'sn3', 'new', 'sn2']);
  });

  it('is there again as soon as it can be read, and stays away once its mesh is deleted', async () => {
    const phone = fakePhone();
    await phone.start().storage.setItem('device', state);
    const sound = phone.texts.get('deviceNdata2') ?? '';
    phone.texts.set('deviceNdata2', 'sealed:%%%');
    const {storage} = phone.start();
    await storage.setItem('device', await storage.getItem('device'));
    expect(entriesOf(phone)).not.toContain('deviceNdata2');

    // Stands for a copy that can be opened again, as after a passing fault of the key store.
    phone.texts.set('damaged.deviceNdata2.1', sound);
    const next = phone.start();
    const back = (await next.storage.getItem('device')) as typeof state;
    expect(back.ndata).toEqual([mesh(0), mesh(1), mesh(3), hall]);
    // Drops the hall, which had come back as the fourth mesh. Its copy must be used up by now, or
    // each start would add the deleted mesh again.
    await next.storage.setItem('device', {...back, ndata: back.ndata.slice(0, 3)});
    const after = (await phone.start().storage.getItem('device')) as typeof state;
    expect(after.ndata).toHaveLength(3);
  });

  it('is not taken for an empty phone: nothing is written before the slice could be read', async () => {
    const phone = fakePhone();
    await phone.start().storage.setItem('device', state);
    let isSick = true;
    const {storage} = phone.start({
      before() {
        if (isSick) throw new Error('busy');
      },
    });
    await expect(storage.getItem('device')).rejects.toThrow('busy');
    isSick = false;
    // The phone works again, but this process has not read the slice yet. Writing now would
    // replace networks it does not know of, so it is refused until a read succeeds.
    await expect(storage.setItem('device', {ndata: [mesh(0, {sn: 'new'})], current: 0})).rejects.toThrow('read before');
    const read = (await storage.getItem('device')) as typeof state;
    expect(read).toEqual(state);
    await storage.setItem('device', {...read, current: 1});
    expect(await phone.start().storage.getItem('device')).toEqual({...state, current: 1});
  });
});

it('takes no entry for damaged while the key store is out of order', async () => {
  const phone = fakePhone();
  const state = {ndata: [mesh(0), mesh(1)], current: 0};
  await phone.start().storage.setItem('device', state);
  // A copy, because `phone.texts` itself changes with each write and would otherwise be compared
  // with itself.
  const before = new Map(phone.texts);
  phone.lockKeys(true);
  const {storage} = phone.start();
  // Started while the keys are locked and awaited only after they are released, so `loadSlices`
  // has to keep trying instead of giving up.
  const loading = loadSlices(storage);
  await expect(storage.getItem('device')).rejects.toThrow();
  await expect(storage.setItem('device', {ndata: [mesh(0)], current: 0})).rejects.toThrow();
  phone.lockKeys(false);
  expect(await loading).toMatchObject({device: state});
  expect(phone.texts).toEqual(before);
});

it('takes no entry for damaged when the key store begins to work while they are read', async () => {
  const phone = fakePhone();
  const state = {ndata: [mesh(0), mesh(1), mesh(2)], current: 0};
  await phone.start().storage.setItem('device', state);
  const before = new Map(phone.texts);
  // With 1 to 7 failures the keys begin to work at a different point of the reading each time. An
  // entry that failed shortly before must not be put aside because the next one could be opened.
  for (let failures = 1; failures < 8; failures++) {
    phone.lockKeys(failures);
    expect(await loadSlices(phone.start().storage), `${failures} failures`).toMatchObject({device: state});
    expect(phone.texts).toEqual(before);
  }
});

describe('writes', () => {
  it('run one after another, and only the latest waiting one is carried out', async () => {
    const phone = fakePhone();
    const written: string[] = [];
    const {storage} = phone.start({
      async before(name, key) {
        await new Promise((resolve) => setTimeout(resolve, key === 'user' ? 5 : 0));
        if (name === 'setItem') written.push(key);
      },
    });
    // All are called without waiting. Token 1 is under way and token 5 is the last, which makes
    // two writes; 2, 3 and 4 are overtaken, yet their promises must resolve too.
    const writes = [1, 2, 3, 4].map((token) => storage.setItem('user', {token}));
    await Promise.all([...writes, storage.removeItem('user'), storage.setItem('user', {token: 5})]);
    expect(written).toHaveLength(2);
    expect(await storage.multiGet(['local', 'user'])).toEqual([
      ['local', undefined],
      ['user', {token: 5}],
    ]);
  });

  it('are refused without a value', async () => {
    const phone = fakePhone();
    const {storage} = phone.start();
    for (const value of [undefined, null]) {
      await expect(storage.setItem('user', value)).rejects.toThrow(
        'StorageService Error: value should not be null or undefined',
      );
    }
    expect(phone.texts.size).toBe(0);
  });
});
