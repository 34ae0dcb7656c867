/*
 * Drives the controller's changes of lamps, groups and areas against a test site with lamps of its
 * own and, where a server matters, a scripted one. Most tests start a change, let time go by with
 * `pass`, and then compare what the lamps shine, what was sent, what the store holds and which
 * texts the user saw. The first block covers the road over the mesh. The second covers a login,
 * where a request may go over the server, over the mesh, or over the mesh with a note to the
 * server.
 */
import {afterEach, describe, expect, test, vi} from 'vitest';
import type {AreaRecord} from '../../common/cloudRecords';
import type {ControlledNode, MeshGroup} from '../../common/records';
import {putInUse} from '../../configs/inUse';
import {buildWith} from '../../configs/testBuild';
import {type Asked, scriptServer} from '../scriptedServer';
import {VorentaController} from '.';
import {pass, shown, startSite} from './testSite';

/**
 * Taken out of the controller and called without it, so these methods must work without `this`.
 */
const {changeGroupPower, changeGroupBrightness, changeNodePower, changeNodeBrightness} = VorentaController;

/**
 * Does nothing until a test has a server. Tests that replace their server midway call it
 * themselves before they script the next one.
 */
let endServer = () => {};
afterEach(() => {
  endServer();
  endServer = () => {};
});
function server(reply: (asked: Asked) => unknown = () => ({data: {}})) {
  const {asked, end} = scriptServer(reply);
  endServer = end;
  // The list is built when the returned function is called, so it holds the requests made up to
  // then. Addresses are cut down to what follows `/api/v1`.
  return () => asked.map(({method, url, json}) => [`${method} ${url.split('/api/v1')[1]}`, json]);
}

/**
 * Shares of two channels in percent: at level 50 they give 40 and 30.
 */
const chnCfg = {chn: [80, 60], chnMaxLimit: [], chnSumLimit: 0};

describe('over the mesh', () => {
  // Each row ends with what lamps 1 and 2 shine. Lamp 1 has a single channel and takes the level
  // itself; lamp 2 has two and takes the shares of it. At level 1 its first channel stays at 1
  // while the second drops to 0, so the lamp does not go dark.
  test.each<[string, Partial<MeshGroup>, unknown[]]>([
    ['at its level', {level: 50}, [[50], [40, 30]]],
    ['at half when it has none', {level: undefined}, [[50], [40, 30]]],
    ['as faintly as can be', {level: 1}, [[1], [1, 0]]],
    ['off', {onOff: 0, level: 80}, ['off', 'off']],
  ])('a group is switched %s, by one message a channel count, and the others stay', async (_, change, lamps) => {
    const site = await startSite();
    const group: MeshGroup = {...site.group('Meeting room'), onOff: 1, transitionTime: 1500, chnCfg, ...change};
    const done = changeGroupPower({...site.props(), group});
    await pass(4000);
    expect(await done).toBe(true);
    expect(site.shines(1, 2, 3)).toEqual([...lamps, 'off']);
    // One message for each possible number of channels, 240 ms apart: at 0, 240, 480, 720 and 960
    // ms. The counts that the group's own lamps have, 2 and 1, come first. A message has five
    // parameters besides its channels, so the one for two channels has seven.
    expect(site.told().map(({ms, address, params}) => [ms - site.sent[0].ms, address, params.length - 5])).toEqual(
      [2, 1, 5, 4, 3].map((channels, place) => [place * 240, 0xc001, channels]),
    );
    // The store keeps the level of a group that is switched off, here 80, and notes 50 for one
    // that had none.
    expect(site.group('Meeting room')).toMatchObject({onOff: group.onOff, level: change.level ?? 50});
  });

  test('however fast one slides, each lamp ends at the last level chosen', async () => {
    const site = await startSite();
    const slide = (address: number, l: number) =>
      changeNodeBrightness({...site.props(), node: {...site.node(address), o: 1, l}});
    const first = slide(3, 1);
    // Lamp 3 gets a new level every 25 ms, and lamp 4 joins at 10, 20, 30 and 40. The changes of
    // one lamp must not push out those of the other.
    for (let level = 2; level <= 40; level++) {
      slide(3, level);
      if (level % 10 === 0) slide(4, level);
      await pass(25);
    }
    await pass(500);
    expect(await first).toBe(true);
    expect(site.shines(3, 4)).toEqual([Array(3).fill(40), Array(4).fill(40)]);
    // There were 44 calls, so most levels in between were never sent.
    expect(site.told().length).toBeLessThan(8);
  });

  test('a level that is lost is told again, unless another mesh is open by then', async () => {
    const site = await startSite();
    const dim = (address: number, l: number) =>
      changeNodeBrightness({...site.props(), node: {...site.node(address), o: 1, l}});
    // Two messages get lost, yet the lamp must still reach 30.
    site.building.order({kind: 'lost', times: 2});
    dim(3, 30);
    await pass(2000);
    expect(site.shines(3)).toEqual([Array(3).fill(30)]);
    const {length} = site.sent;
    dim(3, 60);
    await pass(10);
    // The first message with level 60 is out by now. With another network key no repeat may
    // follow, hence exactly one message more in the ten seconds after.
    site.driver.netKey = 'another network!';
    await pass(10_000);
    expect(site.sent).toHaveLength(length + 1);
  });

  test('a group that is changed again gets no more of the change before', async () => {
    const site = await startSite();
    const group: MeshGroup = {...site.group('Corridor'), onOff: 1};
    changeGroupBrightness({...site.props(), group: {...group, level: 10}});
    await pass(300);
    changeGroupBrightness({...site.props(), group: {...group, level: 90}});
    await pass(3000);
    // After 300 ms only the messages at 0 and 240 ms have gone out with level 10. The other three
    // are dropped, and the new level starts again with all five.
    expect(site.told().map(({params}) => params[0])).toEqual([10, 10, 90, 90, 90, 90, 90]);
    expect([site.shines(3), site.group('Corridor').level]).toEqual([[[90, 90, 90]], 90]);
  });

  test.each<[string, object]>([
    ['no link', {}],
    ['no link, and a server that does not know the lamp or group', {isCloudCtrl: true, isCloudLogin: true}],
  ])('with %s nothing is sent, and nothing claimed', async (_, flags) => {
    const requests = server();
    const site = await startSite('furnished', {isConnected: false});
    const before = site.store.getState();
    // The lamp has no `id`, so even with the flags for the server it cannot be reached there and
    // falls back to the mesh.
    const node: ControlledNode = {...site.node(1), o: 1, l: 30};
    const group: MeshGroup = {...site.group('Corridor'), onOff: 1, level: 30};
    const ends = [changeNodePower, changeNodeBrightness].map((change) => change({...site.props(), ...flags, node}));
    ends.push(...[changeGroupPower, changeGroupBrightness].map((change) => change({...site.props(), ...flags, group})));
    expect(await Promise.all(ends)).toEqual([false, false, false, false]);
    expect(shown).toEqual(Array(4).fill('Not yet connected, can be retried later'));
    // The state is compared by identity: it must be the same object as before, not merely an equal
    // one.
    expect([site.sent, requests(), site.store.getState() === before]).toEqual([[], [], true]);
  });

  test.each([
    ['that the phone knows', 2, 'Its lights are in another mesh: Office'],
    ['that the phone has yet to read', 0, 'Its lights are in another mesh'],
  ])('a group whose lamps are in another network %s says so, and waits for no link', async (_, known, more) => {
    const site = await startSite('furnished', {isConnected: false});
    const group: MeshGroup = {...site.group('Corridor'), id: 7, totalCnt: 2, onOff: 1};
    // With the lamps known, the text can name their mesh; with an empty list it leaves the name
    // out.
    const nodes = known ? site.mesh().b_virtual_screens : [];
    const meshs = [{...site.mesh(), b_screen_groups: [group], b_virtual_screens: nodes}];
    const rejected = vi.fn();
    const request = {...site.props(), meshs, meshFetched: [], isCloudLogin: true, group, rejected};
    // There is no link in this test, yet the text is about the missing lamps and not about the
    // connection: that check has to come first.
    expect(await changeGroupPower(request)).toBe(false);
    expect(shown).toEqual([`No device in this group: ${more}`]);
    // Nothing stands on its row: no link would help.
    expect(rejected.mock.calls).toEqual([['']]);
  });

  test('a group whose lamps have not told their channels stays as it was', async () => {
    const site = await startSite();
    const group: MeshGroup = {...site.group('Corridor'), onOff: 1};
    const meshFetched = site.props().meshFetched.map((node) => ({...node, c: null}));
    expect(await changeGroupPower({...site.props(), meshFetched, group})).toBe(false);
    // Without a number of channels no message can be composed, so nothing is sent and the store
    // still has the group switched off.
    expect([site.sent, site.group('Corridor').onOff, shown]).toEqual([[], 0, ['No channel amount in this device']]);
  });

  test('a page with a slider for each channel controls the selected lamp, else the selected group', async () => {
    const site = await startSite();
    const {changeBrightness, changePower} = VorentaController;
    const {meshFetched: nodesFetched, ...props} = site.props();
    const values = {chn1Value: 10, chn2Value: 20, chn3Value: 30, chn4Value: 40, chn5Value: 50};
    const groupSelected = site.group('Meeting room');
    const selection = {...props, ...values, nodesFetched, nodes: [site.node(1), site.node(2)], groupSelected};
    changeBrightness({...selection, nodeSelected: site.node(5)});
    // No lamp of the site is found under address 99, so this call falls through to the selected
    // group, while the call before it reaches lamp 5 alone.
    changeBrightness({...selection, nodeSelected: {a: 99}});
    await pass(3000);
    // A lamp takes as many sliders as it has channels: lamp 1 the first, lamp 2 the first two.
    // Lamp 3 is not among `nodes` and stays off.
    expect(site.shines(1, 2, 3, 5)).toEqual([[10], [10, 20], 'off', [10, 20, 30, 40, 50]]);
    // The sliders find them there.
    const levels = [10, 20, 30, 40, 50];
    // The values of the sliders are kept as shares under a level of 100, so level times share
    // gives each slider its own value again.
    expect(site.group('Meeting room')).toMatchObject({onOff: 1, level: 100, chnCfg: {chn: levels}});
    expect([site.node(2), site.node(5)]).toMatchObject([
      {l: 100, cl: [10, 20]},
      {l: 100, cl: levels},
    ]);
    changePower({...selection, value: 0, meshOnline: []});
    await pass(500);
    // Without a selected lamp the power goes to the group, so lamp 5 keeps its light.
    expect(site.shines(1, 2, 5)).toEqual(['off', 'off', [10, 20, 30, 40, 50]]);
    expect(changeBrightness({...selection, nodes: []})).toBe(VorentaController.NO_DEVICE_IN_THIS_GROUP);
    expect(shown).toEqual(['No device in this group']);
  });

  test('a laser light is started first, gets its levels enciphered, and ends at the last one', async () => {
    const key = Array.from('0123456789ABCDEF', (letter) => letter.charCodeAt(0));
    // Sixteen bytes make 24 characters of base64, of which the last two are padding. The remaining
    // 22 are split into 9 and 13 for the build. The lamp is given the same key below, as it could
    // not read the levels otherwise.
    const text = btoa(String.fromCharCode(...key)).replace('==', '');
    buildWith({laserTT: true, lkb1: text.slice(0, 9), lkb2: text.slice(9)});
    const site = await startSite();
    site.building.state.laserKey = key;
    const change = (l: number) =>
      changeNodeBrightness({...site.props(), node: {...site.node(6), o: 1, l, cl: [100, 50]}});
    change(30);
    await pass(1000);
    // After one second the lamp has started and shines at 50 on both channels, not yet at the
    // level asked for.
    expect([shown, site.shines(6)]).toEqual([['Starting up'], [[50, 50]]]);
    change(70);
    await pass(4000);
    // Level 70 with the shares 100 and 50 gives 70 and 35.
    expect(site.shines(6)).toEqual([[70, 35]]);
  });
});

describe('with a login', () => {
  const flags = {isCloudCtrl: true, isCloudLogin: true};

  test('a lamp and a group near by obey without internet, and nothing calls that a failure', async () => {
    const {asked, end} = scriptServer();
    endServer = end;
    const site = await startSite();
    // `isCloudCtrl` is left out: the lamps are told over the mesh, and the server merely gets a
    // note of the change by PUT.
    const props = {...site.props(), isCloudLogin: true};
    changeNodePower({...props, node: {...site.node(1), id: 7, o: 1, l: 30}});
    const group: MeshGroup = {...site.group('Corridor'), id: 9, onOff: 1, level: 40};
    changeGroupPower({...props, meshs: [{...site.mesh(), b_screen_groups: [group]}], group});
    await pass(3000);
    // The requests stay open until here, so the lamps had to obey before any answer. Their failure
    // afterwards must not bring up a text.
    for (const {fail} of asked) fail();
    await pass(100);
    expect([site.shines(1, 3), asked.map(({method}) => method)]).toEqual([
      [[30], [40, 40, 40]],
      ['PUT', 'PUT'],
    ]);
    expect(shown).toEqual([]);
  });

  // The last two columns are what the PUT may hold: 2.1.0 gets state and transition, 2.0.5 the
  // state alone, and an unknown version neither. The control requests always carry the state, and
  // the transition follows the same column.
  test.each<[string, object, object]>([
    ['2.1.0', {onOff: true, level: 50}, {transitionTime: 700}],
    ['2.0.5', {onOff: true, level: 50}, {}],
    ['', {}, {}],
  ])('a server of version "%s" gets the fields that it knows', async (apiVersion, state, transition) => {
    putInUse({apiVersion});
    const requests = server();
    const site = await startSite();
    const group: MeshGroup = {...site.group('Corridor'), id: 9, onOff: 1, level: undefined, totalCnt: 1};
    Object.assign(group, {chnCfg, transitionTime: 700});
    const props = {...site.props(), meshs: [{...site.mesh(), b_screen_groups: [group]}], group};
    expect(await changeGroupPower({...props, ...flags})).toBe(true);
    await changeGroupBrightness({...props, ...flags, isChnCfg: true});
    // With both flags the server does the work and the mesh stays silent. The call after this one
    // lacks `isCloudCtrl`, so it adds the PUT.
    expect(site.sent).toEqual([]);
    changeGroupPower({...props, isCloudLogin: true});
    await pass(2000);
    expect(requests()).toEqual([
      ['POST /group/ctrl', {groupId: 9, onOff: true, level: 50, ...transition}],
      ['POST /group/ctrl', {groupId: 9, onOff: true, levels: [80, 60], ...transition}],
      ['PUT /group', {groupId: 9, groupName: 'Corridor', chnCfg, ...state, ...transition}],
    ]);
  });

  test('the phone notes what its lamps do although the server refuses to', async () => {
    server((asked) => asked.answer([{error: 'No.'}], 500));
    const site = await startSite();
    const group: MeshGroup = {...site.group('Corridor'), id: 9, onOff: 1, level: 30};
    const meshs = [{...site.mesh(), b_screen_groups: [group]}];
    changeGroupPower({...site.props(), meshs, group, isCloudLogin: true});
    await pass(2000);
    // The refusal is shown with the name of the group, but the level of 30 stays noted, since the
    // lamps did change.
    expect([shown, site.group('Corridor').level]).toEqual([['Corridor: No.'], 30]);
  });

  test('a lamp goes over the server when that knows it, else over the mesh', async () => {
    const requests = server();
    const site = await startSite();
    // Without an `id` the server cannot address the lamp, so the request goes over the mesh
    // despite the flags. The transition `d` of 200 appears as `transitionTime` once an `id` is
    // given.
    const node: ControlledNode = {...site.node(1), o: 1, l: 30, d: 200};
    const done = changeNodePower({...site.props(), ...flags, node});
    await pass(1000);
    expect(await done).toBe(true);
    expect([site.shines(1), requests()]).toEqual([[[30]], []]);
    expect(await changeNodePower({...site.props(), ...flags, node: {...node, id: 5, l: 60}})).toBe(true);
    // The lamp still shines at 30, because the level of 60 went to the scripted server alone. A
    // lamp with one channel has its share sent as 100.
    expect([site.shines(1), requests()]).toEqual([
      [[30]],
      [['POST /light/ctrl', {lightId: 5, onOff: true, level: 60, levels: [100], transitionTime: 200}]],
    ]);
    endServer();
    server((asked) => asked.answer([], 500));
    expect(await changeNodePower({...site.props(), ...flags, node: {...node, id: 5}})).toBe(false);
  });

  // An area without a level is switched on at 50. One that is switched off sends no level, even
  // though it has 70. A single channel is sent as 100 whatever its share, here 40, since the level
  // alone dims it.
  test.each<[Partial<AreaRecord>, boolean, object]>([
    [{onOff: 1}, false, {onOff: true, level: 50, transitionTime: 5}],
    [{onOff: false, level: 70}, false, {onOff: false, transitionTime: 5}],
    [{onOff: true, level: 70, chnCfg: {chn: [40]}}, true, {onOff: true, levels: [100], transitionTime: 5}],
  ])('an area %j is asked for at the server alone', async (change, isChnCfg, json) => {
    const requests = server();
    const area = {id: 4, groups: [{}], transitionTime: 5, ...change};
    const {changeAreaBrightness, changeAreaPower} = VorentaController;
    expect(await (isChnCfg ? changeAreaBrightness({area, isChnCfg}) : changeAreaPower({area}))).toBe(true);
    expect(requests()).toEqual([['POST /area/ctrl', {areaId: 4, ...json}]]);
    endServer();
    server((asked) => asked.fail());
    expect(await changeAreaPower({area})).toBe(false);
    expect(await changeAreaPower({area: {...area, groups: []}})).toBe(false);
    // The failed request gives false without a text, as telling it is left to the caller. Only the
    // area without groups speaks up by itself.
    expect(shown).toEqual(['No group in this area']);
  });
});
