/*
 * Tests renaming, deleting and filling a group against a simulated home whose server answers are
 * set by each test. The edits run for real on that home; requests, toasts and alerts are recorded
 * and compared. The last cases check without a server which lights may join.
 */
import {afterEach, beforeEach, expect, test} from 'vitest';
import {config} from '../../../configs/config';
import {alerts} from '../../../platform/alerts';
import type {ShownAlert} from '../../../platform/alerts/types';
import {partsOf, sampleGroup, sampleNode} from '../../../store/device/sampleMesh';
import {shown, startHome} from '../../home/shared/testHome';
import {candidatesOf} from './candidates';
import {askToDelete, saveName} from './groupEdits';
import {createServerMembers} from './serverMembership';

/**
 * Alerts land here instead of on a screen, so a test can read the question and press its buttons.
 */
let asked: ShownAlert[] = [];
let endAlerts = () => {};
beforeEach(() => {
  asked = [];
  endAlerts = alerts.host((alert) => asked.push(alert));
});
afterEach(() => endAlerts());

/**
 * After a deletion `hall()` finds nothing, so the context falls back to the group as it was at the
 * start, as EditContext.group promises.
 */
function open(furniture?: Parameters<typeof startHome>[0]) {
  const home = startHome(furniture);
  const last = home.hall();
  return {...home, edits: {...home.context, group: () => home.hall() ?? last}};
}

/**
 * Leaves the phone without a known member, so whether the group may be deleted depends on the
 * server's answer alone.
 */
const withoutMembers = {b_program_lists: [{name: 'Scene0', b_program_parts: partsOf()}]};
const rows = (...lights: object[]) => ({data: {rows: lights}});

// Columns: typed text, local control, name afterwards, toast. "Hall " is trimmed to the present
// name and ends silently, while blanks and the taken name "All" are refused with a toast.
test.each([
  ['Hall ', true, 'Hall', undefined],
  ['  ', true, 'Hall', /./],
  [config.localeGet('en-US', 'All'), true, 'Hall', /existed/],
  ['Foyer ', true, 'Foyer', undefined],
  ['Foyer', false, 'Foyer', undefined],
])('a group that is to be called "%s", without a server %s, is called %s', async (typed, isLocal, name, text) => {
  const {edits, hall, requests, pass} = open({isLocal, reply: () => ({})});
  saveName(edits, typed);
  await pass(0);
  expect(hall().name).toBe(name);
  expect(requests()).toEqual(isLocal ? [] : [['PUT /group', {groupId: 7, groupName: name}]]);
  if (text) expect(shown.at(-1)).toMatch(text);
  else expect(shown).toEqual([]);
});

test.each([
  ['lists a light of another phone', rows({id: 5}), 200, /^Please remove devices/],
  ['lists none', rows(), 200, /^Delete group/],
  ['does not say', {}, 500, undefined],
])('a group may be deleted when the server %s', async (_, body, status, question) => {
  const {edits, answer, requests, hall} = open({hall: withoutMembers});
  let hasLeft = false;
  const end = askToDelete(edits, () => {
    hasLeft = true;
  });
  // The list request must be answered before `end` is awaited, since askToDelete puts up no alert
  // until it has the answer.
  await answer(0, body, status);
  await end;
  if (!question) expect([asked, shown.length]).toEqual([[], 1]);
  else expect(asked[0].message).toMatch(question);
  // The last button is Confirm. The alert that asks to remove devices first has no buttons, so
  // nothing is pressed there.
  asked[0]?.buttons?.at(-1)?.onPress?.();
  const isDeleted = asked[0]?.buttons?.length === 2;
  // Two requests mean the list and then the deletion. The page has left although the second is
  // still unanswered.
  expect([hasLeft, requests().length]).toEqual([isDeleted, isDeleted ? 2 : 1]);
  if (isDeleted) await answer(1);
  expect(hall()?.name).toBe(isDeleted ? undefined : 'Hall');
});

test('the server adds lights whose channels are known, at an address of the group alone', async () => {
  const {edits, requests, pass} = open({
    hall: {...withoutMembers, group_address: config.groupAddress2GenLater},
    // The profile request gets an unusable answer, so the channels of Lamp 3 stay unknown and only
    // Lamp 2 is sent.
    reply: ({url}) => (url.includes('profile') ? 'rubbish' : {data: {rows: [], groups: [{id: 7, name: 'Hall'}]}}),
  });
  edits.actions.addMeshNodesOnline([{macAddress: sampleNode(2).m, isOnline: false}]);
  const nothing = () => undefined;
  const server = createServerMembers(edits, {members: nothing, candidates: nothing, search: () => ''});
  const end = server.add([sampleNode(2), sampleNode(3, {c: null})]);
  await pass(20_000);
  await end;
  // The fallback leaves `body` undefined when no such request was made, so the next expectation
  // reports it.
  const [, body] = requests().find(([path]) => path === 'POST /group/items') ?? [];
  expect(body).toMatchObject({groupId: 7, lightIds: [1002]});
  const {groupAddress} = body as {groupAddress: string};
  expect(Number(groupAddress)).toBeGreaterThan(0xd000);
  expect(shown.at(-1)).toMatch(/^Some add failed: Lamp 3.*Lamp 2: Not heard now/);
});

test('lights that nobody has asked for their channels stay outside while their gateway is offline, and that is said once', async () => {
  const {edits, requests, pass} = open({hall: withoutMembers, reply: () => ({})});
  // With its gateway offline the mesh is cut off, and `c: null` means the channels would have to
  // be asked for. Both lamps are therefore turned away before any request, under one shared
  // reason.
  edits.actions.addMeshNodesOnline([{macAddress: sampleNode(9).m, isOnline: false}]);
  const nothing = () => undefined;
  const server = createServerMembers(edits, {members: nothing, candidates: nothing, search: () => ''});
  void server.add([2, 3].map((a) => sampleNode(a, {c: null})));
  await pass(1000);
  expect(requests()).toEqual([]);
  expect(shown.at(-1)).toBe('Some add failed: Lamp 2, Lamp 3: All gateways are offline, lights cannot be controlled');
});

test('a light that did not join as the server gave no answer is named', async () => {
  const {edits, pass} = open({
    hall: withoutMembers,
    reply({url, fail}) {
      // Only the request that adds lights fails; the others get an empty list.
      if (url.includes('items')) fail();
      return {data: {rows: []}};
    },
  });
  const nothing = () => undefined;
  const server = createServerMembers(edits, {members: nothing, candidates: nothing, search: () => ''});
  void server.add([sampleNode(2)]);
  await pass(20_000);
  expect(shown.at(-1)).toBe('Some add failed: Lamp 2: Network link error');
});

const lamps = [1, 2, 3].map((a) => sampleNode(a));
const sensor = sampleNode(4, {t: 32});
const small = sampleNode(5, {t: 3});
const hall = sampleGroup('Hall', {}, 1);
const underWay = sampleNode(6);
/**
 * Lamp 6 is not a member of Foyer yet, but `joining` makes it count as taken when a lamp may be in
 * one group only.
 */
const foyer = {...sampleGroup('Foyer', {}, 2), joining: [underWay.a]};
const groups = [sampleGroup('All', {is_all_group: true}), hall, foyer];

// Lamp 1 is in Hall and lamp 2 in Foyer. Exclusive membership leaves 3 and 5; otherwise only
// Hall's own lamp 1 is ruled out. The sensor, 4, never appears, and the group "All" takes nobody.
test.each([
  ['in no group, nor on their way there', true, undefined, [3, 5]],
  ['not in this group', false, undefined, [2, 3, 5, 6]],
  ['in no group, of one model', true, 3, [5]],
])('lights that are %s may join', (_, isExclusive, model, found) => {
  const nodes = [...lamps, sensor, small, underWay];
  expect(candidatesOf({nodes, groups, group: hall, model, isExclusive}).map(({a}) => a)).toEqual(found);
});
