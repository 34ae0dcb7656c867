/*
 * Starts the app on a fake phone that refuses a key or leaves questions about it unanswered, and
 * checks that beginning anew opens the app and keeps what was sealed before. One phone outlives
 * several processes: its texts stay while start() gives the next process. The first test ends the
 * process at a later call in each round, then starts again on the same texts; the second uses fake
 * time to bound the wait.
 */
import {afterEach, expect, it, vi} from 'vitest';
import {rootReducer} from '../rootReducer';
import {fakePhone} from '../storage/fakePhone';
import {loadSlices} from '../storage/loadSlices';
import {releasedForms} from '../storage/releasedForms';
import {upgradeDataFromPreVersion} from './migration';

const {entries} = releasedForms['with notes for networks that get lost'];
const pier = {...entries.deviceNdata1, id: 5, sn: '50'.repeat(16), c_client_config: {name: 'Pier', user_mesh_pwd: 'P'}};
const CLOSED_MS = 30;

afterEach(() => void vi.useRealTimers());

const settled = () => new Promise((resolve) => setTimeout(resolve, CLOSED_MS));

/** The app as it starts; nothing as long as it does not open. */
async function startApp({storage}: ReturnType<ReturnType<typeof fakePhone>['start']>) {
  await upgradeDataFromPreVersion(storage);
  // Loading may stay pending without the key, so a start with no payload after 30 ms counts as not
  // opened.
  const payload = await Promise.race([loadSlices(storage), settled()]);
  return payload ? rootReducer(undefined, {type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload}) : undefined;
}
const namesIn = (state: Awaited<ReturnType<typeof startApp>>) =>
  state?.device.ndata.map(({c_client_config}) => c_client_config.name);

/** The app ends with this call, while it begins anew and the user makes a network. What of it was done. */
async function endWith(lastCall: number, phone: ReturnType<typeof fakePhone>) {
  const process = phone.start({lastCall});
  const done: string[] = [];
  const live = async () => {
    await process.storage.beginAnew();
    done.push('begun');
    const state = await startApp(process);
    expect(state?.device.lostNetworks).toEqual(['']);
    await process.storage.setItem('device', {...state?.device, ndata: [pier]});
    done.push('made');
  };
  const life = live();
  // Life may stay pending once the process has ended, so it is raced against setImmediate; a
  // failed expectation in live still rejects here.
  while (process.callCount() < lastCall && !done.includes('made'))
    await Promise.race([life, new Promise(setImmediate)]);
  // One more turn lets the steps behind the last answered call reach done.
  await new Promise(setImmediate);
  return done;
}

it('begins anew on a phone that refuses the key, whenever it ends, and has all networks again with the key', async () => {
  // Each round takes a new phone and ends one call later, until the whole sequence fits in before
  // the end.
  for (let lastCall = 1, done: string[] = []; !done.includes('made'); lastCall++) {
    const phone = fakePhone();
    const {keys} = phone.start();
    for (const [entry, value] of Object.entries(entries))
      phone.texts.set(entry, await keys.seal('', JSON.stringify(value)));
    // Kept as texts without their entry names, since a text that is put aside moves to another
    // name.
    const before = [...phone.texts.values()];
    phone.refused.add('storedEntries');
    if (lastCall === 1) expect(await startApp(phone.start())).toBeUndefined();

    done = await endWith(lastCall, phone);
    const hint = `ended with call ${lastCall}`;
    const next = await startApp(phone.start());
    if (done.includes('begun')) expect(next, hint).toBeDefined();
    // The process ended before the new beginning took hold, so the user asks for it again.
    if (!next) await phone.start().storage.beginAnew();
    const later = await startApp(phone.start());
    expect(later, hint).toBeDefined();
    // Only Pier was saved, yet mesh0 is in the list too.
    if (done.includes('made')) expect(namesIn(later)).toEqual(['mesh0', 'Pier']);
    const kept = [...phone.texts.values()];
    expect(
      before.filter((text) => !kept.includes(text)),
      hint,
    ).toEqual([]);

    phone.refused.clear();
    const names = namesIn(await startApp(phone.start()));
    expect(names, hint).toEqual(expect.arrayContaining(['Annex', 'Harbour', 'mesh0']));
    if (done.includes('made')) expect(names).toContain('Pier');
  }
});

it.each([
  ['begins anew on a phone that never answers about the key', ['storedEntries'], 'begun'],
  ['says soon that a phone answers about no key at all', ['storedEntries', 'storedEntries.2'], 'refused'],
])('%s', async (_, silent, end) => {
  vi.useFakeTimers();
  const phone = fakePhone();
  const {keys} = phone.start();
  for (const [entry, value] of Object.entries(entries))
    phone.texts.set(entry, await keys.seal('storedEntries', JSON.stringify(value)));
  for (const name of silent) phone.silent.add(name);
  const {storage} = phone.start();
  const loading = upgradeDataFromPreVersion(storage).then(() => loadSlices(storage));
  // By now the start page offers it.
  await vi.advanceTimersByTimeAsync(30_000);
  const beginning = storage.beginAnew().then(
    () => 'begun',
    () => 'refused',
  );
  // Created before the clock moves on, so that it fires within these 15 s and the races below
  // cannot hang. An unanswered question fails after 10 ticks of 1000 ms, which leaves room for one
  // such wait but not for two in a row.
  const late = new Promise((resolve) => setTimeout(resolve, 15_000));
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await Promise.race([beginning, late])).toBe(end);
  // The load that has hung since the start must come through as well; late has already resolved to
  // undefined and wins if it has not.
  if (end === 'begun') expect(await Promise.race([loading, late])).toBeDefined();
});
