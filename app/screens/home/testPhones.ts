// For tests: phones of one account whose home works over the stand-in server, on a clock that the test moves.

import {vi} from 'vitest';
import {type MemoryCloud, openMemoryCloud} from '../../../simulator/cloud/memoryCloud';
import {areSame, shownLevels} from '../../../simulator/cloud/readings';
import type {AreaRecord} from '../../common/cloudRecords';
import {type LightState, stateOfGroup, stateOfNode} from '../../common/lightState';
import type {MeshGroup, MeshNode} from '../../common/records';
import type {DeviceState} from '../../store/device/state';

/**
 * Moves the fake clock and lets promises settle between the timers it fires. The test must have
 * turned on vitest's fake timers. Awaiting an answer without moving the clock would wait forever,
 * as no timer would fire.
 */
export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

const EMAIL = 'installer@vorenta.example';

export interface Weather {
  /** ms that a request takes to the server, and its answer back; nothing where it is lost */
  request(): {there?: number; back?: number};
  /** ms that a report takes, for each time that it comes. Reports keep their order, unless one comes again. */
  report(): number[];
}

/** An app has one server and one login, so each phone gets modules of its own. */
async function loadPhone() {
  // Empties the module cache, so the imports below are evaluated anew and share instances with
  // each other but not with the previous phone. Modules imported at the top of the file stay
  // common to all phones. That is why phones are loaded one after the other.
  vi.resetModules();
  const {answerOf} = await import('../../cloud/scriptedServer');
  const {NoAnswer} = await import('../../platform/http/noAnswer');
  const {provide} = await import('../../platform/backing');
  const {putInUse} = await import('../../configs/inUse');
  const {configureStore} = await import('../../store/configureStore');
  const {currentMesh} = await import('../../store/device/meshes');
  const {bindActions} = await import('../../cloud/actions');
  const {session} = await import('../../cloud/session');
  const {reportReader} = await import('../../cloud/push/reports');
  const {VorentaController} = await import('../../cloud/vorenta');
  const {createLightPages} = await import('../../cloud/vorenta/lightPages');
  const {isKnownOn} = await import('../../common/onlineQueries');
  const {createWishes} = await import('./shared/wishes');
  const {queueOf} = await import('./shared/queue');
  const {lampsToldSince} = await import('../../store/device/toldSince');
  const {readGroups, readNetwork, readNetworks} = await import('./shared/serverReads');
  const {homeState} = await import('./shared/homeState');
  const {createLightControl} = await import('./lights/lightControl');
  const {createGroupControl} = await import('./groups/groupControl');
  const {keyOfGroup} = await import('./groups/groupsShown');
  const {createAreaControl, keyOfArea} = await import('./areas/areaControl');
  const {createAreaList} = await import('./areas/areaList');
  const {eventEmitter} = await import('../../utils/eventEmitter');
  const {toasts} = await import('../../platform/toasts');
  return {
    answerOf,
    NoAnswer,
    provide,
    putInUse,
    configureStore,
    currentMesh,
    bindActions,
    session,
    reportReader,
    VorentaController,
    createLightPages,
    isKnownOn,
    createWishes,
    queueOf,
    lampsToldSince,
    readGroups,
    readNetwork,
    readNetworks,
    homeState,
    createLightControl,
    createGroupControl,
    keyOfGroup,
    createAreaControl,
    keyOfArea,
    createAreaList,
    eventEmitter,
    toasts,
  };
}

/** Does something after so many ms; without a number never. */
const later = (ms: number | undefined, run: () => void) => ms !== undefined && void setTimeout(run, ms);

export type Phone = Awaited<ReturnType<typeof openPhone>>;

/**
 * Wires one phone to the shared cloud. Nothing is read yet: rows and areaRows start empty and are
 * filled through the callbacks of the pages and the list, so lamp() and area() throw until read()
 * has done its work.
 */
async function openPhone(cloud: MemoryCloud, weather: Weather) {
  const app = await loadPhone();
  const {currentMesh, createWishes, homeState} = app;
  const token = cloud.logIn(EMAIL);
  const requests: string[] = [];
  const told: string[] = [];
  app.toasts.host({
    overlay: (toast) => void (toast && told.push([toast.text1, toast.text2].filter(Boolean).join(': '))),
  });
  app.provide({
    http: (url, {method = 'GET', body, signal} = {}) =>
      new Promise((resolve, reject) => {
        // Noted when it is sent, so requests that get lost on the way count too. Without a body
        // the text ends in a space.
        requests.push(`${method} ${new URL(url).pathname.replace('/api/v1', '')} ${body ?? ''}`);
        // An abort ends only the waiting. A request already on its way still reaches the server
        // and is obeyed there; the answer then finds a settled promise and changes nothing.
        signal?.addEventListener('abort', () => reject(new app.NoAnswer('aborted' as never)));
        // Asked once for each request, through the object, so a test that replaces the methods of
        // the same weather changes it for open phones too. With there 25 and back 25 the answer
        // comes after 50 ms. Without there the server never hears of the request; without back it
        // has obeyed, but the promise stays open until an abort.
        const {there, back} = weather.request();
        later(there, async () => {
          const {status, body: answer} = await cloud.ask(method, url, token, body as string);
          later(back, () => resolve(app.answerOf(answer, status)));
        });
      }),
  });
  app.putInUse({locale: 'en-US', domain: 'https://cloud.example', loginName: EMAIL, apiVersion: '2.1.0'});
  app.putInUse({token});

  // Nothing is kept between runs: setItem resolves without storing, and the login is dispatched
  // below instead of being loaded.
  const store = app.configureStore({setItem: async () => undefined} as never);
  const actions = app.bindActions(store.dispatch);
  store.dispatch({type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: {user: {secret: {token}}}});
  actions.saveGotDataFromServer(true);

  const read = app.reportReader(actions, app.session());
  let last = 0;
  cloud.listen((message) => {
    for (const ms of weather.report()) {
      // No report is due before an earlier one. If one arrives at 1000 and takes 800 ms, last is
      // 1800; the next, at 1100 with 20 ms, would be due at 1120 but is held until 1800, so its
      // timer runs for 700 ms. An empty list from the weather loses the report and leaves last
      // alone.
      last = Math.max(last, Date.now() + ms);
      setTimeout(() => read(message), last - Date.now());
    }
  });

  const mesh = () => {
    const current = currentMesh(store.getState().device);
    if (!current) throw new Error('No mesh is open.');
    return current;
  };
  const context = {getState: store.getState, actions};

  // The page of lights, with its copy of the server's list.
  let rows: readonly MeshNode[] = [];
  // toldSince is declared further down, which works because this function runs only once a page is
  // fetched. The device state is captured as the request starts, so that what was told during the
  // request can be found afterwards.
  const pages = app.createLightPages(
    (_: object, page) =>
      app.VorentaController.getLightList({actions, page, pageSize: 100, toldSince: toldSince(store.getState().device)}),
    ({lights = []}) => {
      rows = lights;
    },
  );
  let known: readonly MeshNode[] = [];
  // Passes on only what has changed. Nodes are compared by identity, so this relies on the store
  // putting a new object in place of a changed node: if one of four is replaced, the pages get
  // that one alone. known is set before mirror runs, so a store change from within finds nothing
  // new.
  store.subscribe(() => {
    const nodes = currentMesh(store.getState().device)?.b_virtual_screens ?? [];
    if (nodes === known) return;
    const old = new Set(known);
    known = nodes;
    pages.mirror(nodes.filter((node) => !old.has(node)));
  });
  const lightWishes = createWishes<LightState>(app.queueOf(store));
  const toldSince = (then: DeviceState) => () => app.lampsToldSince(then, store.getState().device);
  const find = (mac: string) => rows.find(({m}) => m === mac);
  const lights = app.createLightControl({
    ...context,
    wishes: lightWishes,
    find,
    mirror: (light) => pages.mirror([light]),
  });

  const groupWishes = createWishes<LightState>(app.queueOf(store));
  for (const {follow} of [lightWishes, groupWishes]) store.subscribe(follow);
  const groups = app.createGroupControl({...context, wishes: groupWishes});

  const areaWishes = createWishes<LightState>(app.queueOf(store));
  let areaRows: readonly AreaRecord[] = [];
  // Only the areas of the first map are known to a phone.
  const mapId = cloud.state.maps[0].id;
  const list = app.createAreaList(
    () => app.VorentaController.getAreaList({mapId}),
    ({areas = []}) => {
      areaRows = areas;
      // Areas are shown from areaRows and not from the store, so their wishes follow the list
      // here, while those of lamps and groups are subscribed to the store.
      areaWishes.follow();
    },
  );
  // A report holds only some fields. They are laid over the record of that area, without areaId
  // and type: {areaId: 4, onOff: true} turns area 4 on and leaves its level as it was.
  app.eventEmitter.on('WebSocketAreaStatus', ({areaId, type: _, ...report}: {areaId: number; type?: string}) =>
    list.change(areaId, (area) => ({...area, ...report})),
  );
  const areas = app.createAreaControl({...context, wishes: areaWishes, list});

  // Takes the first of that name, so names have to be unique. It throws instead of giving
  // undefined, so a misspelt name fails where it is used.
  const named = <T extends {name?: string}>(things: readonly T[], name: string): T => {
    const found = things.find((thing) => thing.name === name);
    if (!found) throw new Error(`The phone does not know ${name}.`);
    return found;
  };
  const lamp = (name: string) => {
    const light = rows.find(({n}) => n === name);
    if (!light) throw new Error(`The page has no row of ${name}.`);
    return light;
  };
  const group = (name: string): MeshGroup => named(mesh().b_screen_groups, name);
  const area = (name: string) => named(areaRows, name);

  return {
    store,
    requests,
    /** what the user has read */
    told,
    lights,
    groups,
    areas,
    lamp,
    group,
    area,
    /** what somebody does who pulls every page down */
    async read() {
      for (const wishes of [lightWishes, groupWishes, areaWishes]) wishes.forgetFailures();
      // Must come before the loop, which takes the ids of the networks from the state as it is
      // after this answer. Networks without a cloudId are passed over.
      await app.readNetworks(actions);
      for (const {cloudId} of homeState(store.getState()).meshs) if (cloudId) await app.readNetwork(actions, cloudId);
      await app.readGroups(actions);
      await pages.first({});
      await list.reload();
    },
    rowOf(name: string) {
      const light = lamp(name);
      const online = store.getState().device.meshOnline.find(({macAddress}) => macAddress === light.m);
      // What was asked for wins over what is recorded: a lamp recorded as off at 40, with {isOn:
      // true} asked, shows as on at 40. Without a wish the record stands alone.
      const {asked, running, failure} = lightWishes.of(light.m) ?? {};
      return {state: {...stateOfNode(light, app.isKnownOn(light, online)), ...asked}, running, failure};
    },
    cardOfGroup(name: string) {
      const {asked, running, failure} = groupWishes.of(app.keyOfGroup(group(name))) ?? {};
      return {state: {...stateOfGroup(group(name)), ...asked}, running, failure};
    },
    cardOfArea(name: string) {
      const {asked, running, failure} = areaWishes.of(app.keyOfArea(area(name))) ?? {};
      return {state: {...stateOfGroup(area(name)), ...asked}, running, failure};
    },
  };
}

/** Each phone has read everything when this ends. */
export async function openPhones(count: number, weather: Weather) {
  const cloud = openMemoryCloud();
  await pass(3000);
  const phones: Phone[] = [];
  for (let place = 0; place < count; place++) {
    const phone = await openPhone(cloud, weather);
    // Started but not awaited yet, because its answers need the clock to move. The weather has to
    // let requests through at this stage, or the reading may still be open after the minute.
    const reading = phone.read();
    await pass(60_000);
    await reading;
    phones.push(phone);
  }
  const node = (name: string) => {
    const found = cloud.state.nodes.find((each) => each.name === name);
    if (!found) throw new Error(`The building has no ${name}.`);
    return found;
  };
  /** As it shines, channel by channel. */
  const shines = (name: string) => {
    // A lamp that is off gives a zero for each channel, so [30, 70] becomes [0, 0] and the number
    // of channels stays comparable.
    const {isOn, levels} = cloud.building.device(node(name).macAddress);
    return isOn ? levels : levels.map(() => 0);
  };
  const channels = ({isOn, level, ratios}: LightState) => shownLevels({level: isOn ? level : 0, levels: [...ratios]});
  return {
    cloud,
    phones,
    shines,
    /**
     * What a phone shows otherwise than it is; of groups and areas the server's record counts. Some of it may be marked as
     * under way.
     */
    wrongOn(phone: Phone, names: {lamps: string[]; groups: string[]; areas: string[]}) {
      // The level counts only when the record is on. Off at 40 against off at 70 is right; on at
      // 40 against on at 41 is wrong.
      const isWrong = (shown: LightState, {onOff, level}: {onOff: boolean; level: number}) =>
        shown.isOn !== onOff || (onOff && shown.level !== level);
      const record = <T extends {name: string}>(list: T[], name: string) => list.find((one) => one.name === name) as T;
      const lamps = names.lamps.map((name) => ({name, ...phone.rowOf(name)}));
      const groups = names.groups.map((name) => ({name, ...phone.cardOfGroup(name)}));
      const areas = names.areas.map((name) => ({name, ...phone.cardOfArea(name)}));
      // A difference is under way when running holds at least one key; a missing running counts as
      // none.
      return [
        ...lamps.filter(({name, state}) => !areSame(channels(state), shines(name))),
        ...groups.filter(({name, state}) => isWrong(state, record(cloud.state.groups, name))),
        ...areas.filter(({name, state}) => isWrong(state, record(cloud.state.areas, name))),
      ].map(({name, running = {}}) => ({name, isUnderWay: Object.keys(running).length > 0}));
    },
    end: cloud.end,
  };
}
