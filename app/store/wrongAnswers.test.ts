/*
 * Damages what the reducer takes in, one field at a time, and checks that networks, keys and names
 * survive. The setup runs once: it logs in to the simulated server, collects its real answers in
 * `answers` and folds them into `known`. Both tests measure against that state. The first damages
 * server answers on top of it, the second damages a stored copy and loads that into an empty
 * state.
 */
import {beforeAll, expect, test} from 'vitest';
import {fieldsIn, type Rubbish, rubbish, spoil} from '../../simulator/cloud/spoil';
import {logIn, startServer} from '../../simulator/cloud/testApp';
import {soundAnswer} from '../common/serverFields';
import type {EndpointName} from '../configs/api';
import {putInUse} from '../configs/inUse';
import type {Action} from './action';
import {type RootState, rootReducer} from './rootReducer';

type Type = Action['type'];
interface Answer {
  type: Type;
  payload: object;
}

const answers: Answer[] = [];
const send = (state: RootState, {type, payload}: Answer): RootState =>
  rootReducer(state, {type, payload, meta: {data: {}}} as Action);
let known: RootState;

beforeAll(async () => {
  const server = await startServer();
  const {email, password} = server.account;
  putInUse({domain: server.address, loginName: email});
  const user = await logIn(server, email, password);
  const add = async (type: Type, endpoint: EndpointName, fields?: object) =>
    answers.push({type, payload: (await user.ask(endpoint, fields)).body});
  await add('UPDATE_DEVICES', 'networkListRequest');
  // Details are asked for one after another, after the list of networks, so a replay of `answers`
  // meets them in that same order.
  for (const {id} of server.state.networks) await add('GET_DEVICES_CONFIG', 'networkDetailRequest', {networkId: id});
  await add('UPDATE_MY_DISGROUP', 'dispGroupsGET', {pageSize: 100, page: 1});
  // With answers A and B the reducer sees A, B, A, B. So `known` is a state over which the same
  // answers have already come once more, as in the replay that ends the first test.
  known = [...answers, ...answers].reduce(send, rootReducer(undefined, {type: 'LOGOUT'}));
});

/** What must be there after any answer. */
const keysOf = ({device}: RootState) =>
  device.ndata.map(({sn, cloudId, c_client_config, b_virtual_screens, gateways}) => ({
    sn,
    cloudId,
    keys: [c_client_config.user_mesh_name, c_client_config.user_mesh_pwd],
    devices: [...b_virtual_screens, ...gateways].map(({m, a, k}) => `${m} ${a} ${k}`).sort(),
  }));

test.each(Object.keys(rubbish) as Rubbish[])('"%s" in any field of any answer costs no network and no key', (kind) => {
  // Devices are compared as sorted texts, so their order within a network may change, while the
  // order of the networks may not.
  const keys = keysOf(known);
  // With fewer than two networks the comparisons below would prove little.
  expect(keys.length).toBeGreaterThan(1);
  // Carried from one field to the next and not reset, so the damage of all answers piles up in one
  // state.
  let state = known;
  for (const {type, payload} of answers) {
    for (const field of fieldsIn(payload)) {
      state = send(state, {type, payload: soundAnswer(spoil(payload, new Set([field]), kind)) as object});
      expect(keysOf(state), `${type} ${field}`).toEqual(keys);
    }
  }
  // The trip through JSON leaves just what a text can hold, as after a restart.
  const stored = JSON.parse(JSON.stringify({device: state.device}));
  expect(keysOf(rootReducer(undefined, {type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: stored}))).toEqual(keys);
  // One round of sound answers must mend whatever the damage left in the networks.
  expect(answers.reduce(send, state).device.ndata).toEqual(known.device.ndata);
});

test.each(Object.keys(rubbish) as Rubbish[])(
  '"%s" in any field of what is stored costs no more than that field',
  (kind) => {
    const stored = {device: known.device, user: {secret: {token: 'T'}, publicInfo: {name: 'Ann', phone: '1'}}};
    const {meshModule: _, ...device} = stored.device;
    const whole = JSON.parse(JSON.stringify({...stored, device}));
    // One number for each network: two screens and one gateway give 3. A loss in one network
    // cannot be hidden by a gain in another.
    const count = ({ndata}: RootState['device']) =>
      ndata.map((mesh) => [mesh.b_virtual_screens, mesh.gateways].flat().length);
    const texts = ({ndata}: RootState['device']) =>
      ndata.flatMap((mesh) => [
        mesh.c_client_config.name,
        ...mesh.b_screen_groups.map(({name}) => name),
        ...[...mesh.b_virtual_screens, ...mesh.gateways].flatMap(({n, m, k, i}) => [n, m, k, i]),
      ]);
    // Effects and the map are long, and read in one way.
    const isChecked = (field: string) => field.split('.').length < 3 || /^(device\.ndata|user)\./.test(field);
    // Each round starts from an empty state, so a failure belongs to the one field it names.
    for (const field of fieldsIn(whole).filter(isChecked)) {
      const payload = spoil(whole, new Set([field]), kind);
      const state = rootReducer(undefined, {type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload: payload as object});
      expect(
        [state.device, state.user].map((slice) => slice.gotReducerFromAsyncStorage),
        field,
      ).toEqual([true, true]);
      expect(
        texts(state.device).filter((text) => typeof text !== 'string'),
        field,
      ).toEqual([]);
      // Damage to these paths may cost devices, as without its `m`. For any other the counts must
      // hold: `device.ndata.gateways.m` is excused, `device.ndata.gateways.k` is not.
      if (!/^device(\.ndata(\.(b_virtual_screens|gateways)(\.m)?)?)?$/.test(field)) {
        expect(count(state.device), field).toEqual(count(known.device));
      }
      // A name that is gone passes; one that stayed must be a text.
      expect(typeof (state.user.publicInfo?.name ?? ''), field).toBe('string');
    }
  },
);
