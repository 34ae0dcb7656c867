/*
 * Drives a store made by configureStore over a fake phone through dispatched actions, and checks
 * what comes out: the state, the callbacks in an action's meta, the toasts and the stored slices.
 * Fake timers rule each delay, so a test must advance them before it can see what is stored or
 * shown later. Toasts gather in one array that the tests share and that is emptied after each of
 * them, while phone and store are made anew by start.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {putInUse} from '../configs/inUse';
import {alerts} from '../platform/alerts';
import {toasts} from '../platform/toasts';
import type {OverlayToast} from '../platform/toasts/types';
import type {Action, ActionMeta} from './action';
import {configureStore} from './configureStore';
import {ServerFailure} from './serverFailure';
import {fakePhone} from './storage/fakePhone';

const shown: OverlayToast[] = [];
let endHost: () => void;

beforeEach(() => {
  vi.useFakeTimers();
  // The expected texts are English, so the locale is settled before a store is made.
  putInUse({locale: 'en-US'});
  // The guard skips calls without a toast, so the array holds just the toasts, in the order in
  // which they came.
  endHost = toasts.host({overlay: (toast) => toast && shown.push(toast)});
});
afterEach(() => {
  endHost();
  // Emptied in place, because the overlay callback pushes into this same array.
  shown.length = 0;
  vi.useRealTimers();
});

/**
 * A `before` that throws makes the storage fail. `stored` reads through another start of the same
 * phone, not through the storage object that the store writes with.
 */
function start(before?: (name: string, key: string) => unknown) {
  const phone = fakePhone();
  const store = configureStore(phone.start({before}).storage);
  return {phone, store, stored: (slice: string) => phone.start().storage.getItem(slice)};
}

/**
 * No status stands for a request without an answer, no body for one that could not be read.
 */
const failure = (status: number | undefined, body?: string) => new ServerFailure({status, body});
/**
 * The payload is rejected from the start, so the action has to be dispatched in the statement that
 * makes it; left without a handler, it would count as an unhandled rejection.
 */
const failing = (payload: object, meta: ActionMeta = {}): Action => ({
  type: 'LOGIN',
  payload: Promise.reject(payload),
  meta,
});

describe('an action whose payload is a promise', () => {
  it('starts, tells its caller, then reaches the slices, and is stored once it has a result', async () => {
    const {store, stored} = start();
    const seen: unknown[] = [];
    store.subscribe(() => seen.push([store.getState().userUI.loginPending, store.getState().user.secret]));
    const secret = {token: 't'};
    // Not awaited here: the payload waits for a fake timer, which moves only with the advances
    // below.
    const done = store.dispatch({
      type: 'LOGIN',
      payload: new Promise((resolve) => setTimeout(resolve, 100, {secret})),
      meta: {resolved: () => seen.push('resolved')},
    });
    await vi.advanceTimersByTimeAsync(90);
    expect(await stored('user')).toBeUndefined();
    // This leads to 130 ms: the payload resolves at 100, and the slice is written 16 ms later.
    await vi.advanceTimersByTimeAsync(40);
    expect(await done).toBeUndefined();
    // The callback comes before the slices have the result, and the subscribers are told twice
    // after it. The exact list fails on a changed order as well as on one more notification.
    expect(seen).toEqual([[true, null], 'resolved', [false, secret], [false, secret]]);
    expect(await stored('user')).toMatchObject({secret});
  });

  it('tells its caller of a failure, and stores nothing', async () => {
    const {store, stored} = start();
    const rejected = vi.fn();
    // The returned promise resolves although the payload was rejected, so the await needs no
    // catch.
    await store.dispatch(failing(failure(500, '[{"error":"No such user"}]'), {rejected}));
    await vi.advanceTimersByTimeAsync(20);
    expect(rejected).toHaveBeenCalledWith(expect.objectContaining({type: 'http'}));
    expect(store.getState().userUI.loginPending).toBe(false);
    expect(shown).toEqual([
      {type: 'centerText', text1: 'No such user', text2: '', visibilityTime: 2000, props: {infoType: 'error'}},
    ]);
    expect(await stored('user')).toBeUndefined();
  });

  it('reaches the slices although the callback of its caller fails', async () => {
    const {store} = start();
    const resolved = () => {
      throw new Error('unmounted');
    };
    await store.dispatch({type: 'SAVE_LOGIN', payload: Promise.resolve({secret: {token: 't'}}), meta: {resolved}});
    expect(store.getState().user.secret).toEqual({token: 't'});
  });
});

describe('a failed request', () => {
  const link = 'Network link error';
  // With 82 characters this is longer than what is left of the hotel's page, and yet it is
  // expected whole.
  const reason = 'The gateway of this floor is being updated; please try again in about ten minutes.';
  // Style, comment and tags must go, and tags must still part the words. Of the text, "Welcome
  // Your room number: " has 26 characters and five times "Please" with four spaces 34, so 60
  // remain before the ellipsis.
  const hotelPage = `<!doctype html><title>Welcome</title>
    <style>p {color: red}</style><p class="a">Your room number:</p><!-- v2 -->${'<b>Please</b>'.repeat(999)}`;
  // The last column lists the first lines of the toasts; an empty list means that none may appear.
  it.each([
    ['an error code', failure(400, '[{"errCode":"NetworkLinkError","keyWord":"x"}]'), [link]],
    ['an unknown error code', failure(400, '[{"errCode":"NoSuchKey","keyWord":"x"}]'), ['NoSuchKey']],
    ['a lamp that blinks already', failure(400, '[{"error":"light is already blink"}]'), []],
    ['a body without a list', failure(400, '{"why":1}'), ['{"why":1}']],
    ['a text that is no JSON', failure(502, 'Bad gateway'), [`${link}【502】 Bad gateway`]],
    [
      'the page of a proxy',
      failure(502, '<html><title>502 Bad Gateway</title><h1>502 Bad Gateway</h1></html>'),
      [`${link}【502】 502 Bad Gateway`],
    ],
    ['a long reason', failure(400, JSON.stringify({message: reason})), [`{"message":"${reason}"}`]],
    [
      'the page of a hotel',
      failure(511, hotelPage),
      [`${link}【511】 Welcome Your room number: ${'Please '.repeat(4)}Please…`],
    ],
    ['a body that cannot be read', failure(500), [`${link}【500】`]],
    ['no answer at all', failure(undefined), [`${link}【404】`]],
    ['an expired login', failure(403, '[]'), ['Login expired, please login again']],
    ['a cause that is not the server', new Error('no lamp'), []],
  ])('with %s shows what the user can make sense of', async (_, reason, texts) => {
    const {store} = start();
    await store.dispatch(failing(reason));
    await vi.advanceTimersByTimeAsync(0);
    expect(shown.map(({text1}) => text1)).toEqual(texts);
    // An empty list has no first text, so the fallback expects false; only the expired login sets
    // the field.
    expect(store.getState().utils.forbidden403 !== null).toBe(texts[0]?.startsWith('Login') ?? false);
  });

  // The status alone decides, whatever the body is.
  it.each(['', 'Forbidden', '[]'])('tells of an expired login for two seconds, also with "%s"', async (body) => {
    const {store} = start();
    await store.dispatch(failing(failure(403, body)));
    await vi.advanceTimersByTimeAsync(0);
    expect(shown).toMatchObject([{text1: 'Login expired, please login again', visibilityTime: 2000}]);
    expect(shown[0]).not.toHaveProperty('autoHide');
  });

  // With a subject the reason moves to the second line; without one it is the first.
  it('stands under the name of the lamp that it is about', async () => {
    const {store} = start();
    await store.dispatch(failing(failure(409, '[{"error":"The gateway is offline."}]'), {subject: 'Stairwell'}));
    await vi.advanceTimersByTimeAsync(0);
    expect(shown).toMatchObject([{text1: 'Stairwell', text2: 'The gateway is offline.'}]);
  });

  it('shows nothing when its caller does', async () => {
    const {store} = start();
    const rejected = vi.fn();
    await store.dispatch(failing(failure(403, '[]'), {suppressErrorToast: true, rejected}));
    expect(shown).toEqual([]);
    expect(rejected).toHaveBeenCalled();
  });
});

it('stores a slice 16 ms after the action, tries again when the store fails, and says so when that goes on', async () => {
  const alert = vi.spyOn(alerts, 'alert').mockReturnValue();
  let isSick = true;
  const {store, stored} = start(() => {
    if (isSick) throw new Error('full');
  });
  store.dispatch({type: 'SAVE_MODE', payload: 7});
  store.dispatch({type: 'SAVE_MODE', payload: 8});
  // Past the 16 ms, so the first attempt has been made and has failed.
  await vi.advanceTimersByTimeAsync(20);
  isSick = false;
  expect(await stored('local')).toBeUndefined();
  await vi.advanceTimersByTimeAsync(1000);
  // Both actions came within one delay, and the later mode is the one stored.
  expect(await stored('local')).toEqual({mode: 8});

  isSick = true;
  store.dispatch({type: 'SAVE_MODE', payload: 9});
  await vi.advanceTimersByTimeAsync(2000);
  expect(alert).not.toHaveBeenCalled();
  // An hour of failures gives one alert, not one for each attempt.
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(alert).toHaveBeenCalledOnce();
  isSick = false;
  // The attempts go on after the alert, and two minutes are enough for the next one.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(await stored('local')).toEqual({mode: 9});
});

it('holds back the result of a quick change of tabs for half a second', async () => {
  const {store} = start();
  const next = vi.fn();
  store.dispatch({type: 'UPDATE_TOPICS_BY_TAB', payload: Promise.resolve(1), meta: {resolved: next}});
  // Lets the promise settle before the subscriber is added, so the start of the action is not
  // counted.
  await vi.advanceTimersByTimeAsync(0);
  const reached = vi.fn();
  store.subscribe(reached);
  await vi.advanceTimersByTimeAsync(499);
  expect(reached).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(reached).toHaveBeenCalledOnce();
});

it('takes functions, and never fails on what is no action', async () => {
  const {store} = start();
  const dispatch = store.dispatch as (action: unknown) => unknown;
  dispatch((act: typeof dispatch) => act({type: 'SAVE_MODE', payload: 5}));
  // The last type is a name that plain objects inherit, so a careless lookup in a table of cases
  // would find a function there.
  for (const nonsense of [undefined, null, 5, {}, [], {type: 3}, {type: 'constructor'}]) dispatch(nonsense);
  dispatch({type: 'LOGIN', payload: Promise.resolve(), extra: 1});
  await vi.advanceTimersByTimeAsync(0);
  expect(store.getState().local.mode).toBe(5);
  expect(store.getState().userUI.loginPending).toBe(false);
});
