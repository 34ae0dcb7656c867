/*
 * Drives the controller for lamps and sensors against a simulated building, and against a scripted
 * server where the answers come from there. A test starts its own site, may order a fault or
 * change a device, calls the controller and then moves time on with `pass`, because answers,
 * repeats and timeouts need time to go by. What came of it is read from the result, the stored
 * nodes and groups, the messages in `site.sent` and the texts in `shown`. The pure parts, such as
 * parsing a reply or the number of repeats, are called without a site.
 */
import {describe, expect, test} from 'vitest';
import type {Fault} from '../../../simulator/building/building';
import {writeFields} from '../../mesh/packets/fields';
import {vorentaPackets} from '../../mesh/packets/vorenta';
import {scriptServer} from '../scriptedServer';
import {VorentaController} from '.';
import {pass, shown, startSite} from './testSite';

const {VD_NODE_BLINK, VD_NODE_PROFILE_CFG_GET, VD_NODE_PROFILE_CFG_SET, VD_NODE_DYNAMIC_INFO_GET} = vorentaPackets;

/** What it gave, or what it failed with. */
const endOf = async (promise: Promise<unknown>) => {
  // The catch is attached before time moves on, so a promise that rejects during the 8000 ms is
  // already handled. A failure thus comes out as its message and can stand in the same table
  // column as a result.
  const end = promise.catch(({message}: Error) => message);
  await pass(8000);
  return end;
};

describe('the profile of a lamp', () => {
  // An answer from the wrong sender ends like a lost one, as a timeout: it must not be taken for
  // the profile of the lamp that was asked.
  test.each<[Fault['kind'] | undefined, unknown]>([
    [undefined, {meshAddress: 3, profileCfg: {driverType: 0, channel: 3, powerUpLevel: 255, autoDetect: 0}}],
    ['lost', 'getNodeProfileCfg timeout'],
    ['wrongSender', 'getNodeProfileCfg timeout'],
  ])('is read from that lamp alone (%s)', async (kind, end) => {
    const site = await startSite();
    const {mac} = site.building.device(3);
    if (kind) site.building.order({kind, mac, of: VD_NODE_PROFILE_CFG_GET.opcode});
    const ask = (address: number) => VorentaController.getNodeProfileCfg({...site.props(), node: site.node(address)});
    // Asked before lamp 3 and not awaited, so both questions are open at once. The fault is bound
    // to the mac of lamp 3, hence lamp 4 must still give its own 4 channels.
    const other = ask(4);
    expect([await endOf(ask(3)), await other]).toMatchObject([end, {profileCfg: {channel: 4}}]);
  });

  test('is there though two questions are lost', async () => {
    const site = await startSite();
    const node = site.node(3);
    // `times: 2` loses two questions and lets the next one through. The controller is called just
    // once, so the repeats are its own.
    site.building.order({kind: 'lost', mac: node.m, of: VD_NODE_PROFILE_CFG_GET.opcode, times: 2});
    const asked = VorentaController.getNodeProfileCfg({...site.props(), node});
    expect(await endOf(asked)).toMatchObject({profileCfg: {channel: 3}});
  });

  // Success resolves to undefined, while false means that nothing was sent; `save` in
  // editProfile.ts tells the two apart with `=== false`. The last column is the channel count in
  // the simulated lamp afterwards: 2 if it took the profile, else still 5.
  test.each<[Fault['kind'] | undefined, object, unknown, number]>([
    [undefined, {}, undefined, 2],
    ['refused', {}, 'setNodeProfileCfg failed', 5],
    ['lost', {}, 'setNodeProfileCfg timeout', 5],
    [undefined, {rs485Cfg: {baudRate: 300}}, false, 5],
  ])('counts as written when the lamp says so (%s, %j)', async (kind, more, end, channels) => {
    const site = await startSite();
    if (kind) site.building.order({kind, of: VD_NODE_PROFILE_CFG_SET.opcode});
    const profileSaved = {driverType: 1, channel: 2, powerUpLevel: 80, autoDetect: 0 as const, ...more};
    const written = VorentaController.setNodeProfileCfg({...site.props(), node: site.node(5), profileSaved});
    expect(await endOf(written)).toBe(end);
    expect(site.building.device(5).levels).toHaveLength(channels);
  });
});

test('a lamp whose channels nobody knows is asked once, and its group keeps its own shares', async () => {
  const site = await startSite();
  const chnCfg = {chn: [30, 60, 90], chnMaxLimit: [50, 50, 50], chnSumLimit: 150};
  const group = {...site.group('Corridor'), chnCfg, maxChannel: 3};
  const props = {...site.props(), group};
  props.actions.saveMeshGroup(group);
  // The record has two shares but no channel count. With 3 channels found, the missing share is
  // filled with 100, which makes [40, 60, 100]; the limits become 100 for each channel and 300 as
  // their sum.
  const node = {...site.node(3), c: null, cl: [40, 60]};
  const found = VorentaController.tryChangeNodeCIfNeeded({...props, node});
  await pass(1000);
  const known = {c: 3, cl: [40, 60, 100], cm: [100, 100, 100], cs: 300};
  expect([await found, site.node(3)]).toMatchObject([known, known]);
  // The group's limits of 50 and 150 differ on purpose from the 100 and 300 that the lamp gets, so
  // values copied from the lamp into the group would show here.
  expect([site.group('Corridor').chnCfg, site.group('Meeting room').chnCfg?.chn.length]).toEqual([chnCfg, 5]);
  // Emptied in place, so that the last check of this part sees just what the next two calls send.
  site.sent.length = 0;
  // `toBe` compares identity: a lamp whose channels are known comes back as the very same record,
  // without a question into the mesh.
  expect(await VorentaController.tryChangeNodeCIfNeeded({...props, node: site.node(3)})).toBe(site.node(3));
  expect(await VorentaController.tryChangeNodeCIfNeeded({...props, node: site.node(7)})).toBeUndefined();
  expect(site.sent).toEqual([]);

  site.building.change(4, {isPowered: false});
  const lost = VorentaController.tryChangeNodeCIfNeeded({...props, node: {...site.node(4), c: null}});
  // A lamp that does not answer gives undefined instead of a rejection, and the user is told. The
  // elements are evaluated in order, so the last text is read after the call has ended.
  expect([await endOf(lost), shown.at(-1)]).toEqual([undefined, 'Channel amount get failed, please try again']);
});

test('the first press on a lamp without internet learns its channels, and speaks of no failure', async () => {
  const {asked, end} = scriptServer();
  const site = await startSite();
  const node = {...site.node(3), id: 7, c: null};
  const found = VorentaController.tryChangeNodeCIfNeeded({...site.props(), isCloudLogin: true, node});
  await pass(1000);
  // Requests to the server fail by hand here, in two rounds, since `asked` grows while the
  // controller goes on. `slice(1)` passes over the first request, which has failed already.
  for (const {fail} of asked) fail();
  await pass(1000);
  for (const {fail} of asked.slice(1)) fail();
  await pass(1000);
  // Stands before the check because a failing `expect` throws and would skip it.
  end();
  expect([await found, shown.at(-1)]).toMatchObject([{c: 3}, 'Success']);
});

describe('readings', () => {
  const LIGHT_1 = [
    0, 0, 0x10, 0, 230, 0, 0x2c, 1, 60, 0, 50, 0, 0xb6, 3, 35, 0, 0, 0, 9, 0, 0, 0, 4, 0, 1, 0, 0, 0, 0, 0,
  ];
  const LIGHT_3 = [50, 95, 1, 0x2c, 0, 230, 0, 60, 0, 1, 2, 0, 0, 0, 9, 0, 35, 24, 0, 2, 4, 0, 36, 0, 250, 0, 9, 7];
  // The reply does not carry the name of its layout; that is handed over with the question as
  // `fwHeadFile`. In the last row nothing can be read, and the result is undefined rather than a
  // report without values.
  test.each<[string, number[], object | undefined]>([
    [
      'light1',
      [...LIGHT_1, 0x69, 1, 27, 0],
      {
        uptimeMin: 16,
        inputVoltage: '230V',
        inputCurrent: '300mA',
        inputPower: '60W',
        inputFrequency: '50Hz',
        powerFactor: '0.95',
        temperature: '35℃',
        activeEnergy: '9Wh',
        failureMode: ['No failure', '4'],
        isFailure: true,
        operativeMode: 1,
        voltage: ['36V'],
        current: ['270mA'],
      },
    ],
    [
      'light3',
      LIGHT_3,
      {
        lampOnTime: 258,
        driverOpTime: 516,
        internalTemperature: '35℃',
        externalTemperature: '24℃',
        activeEnergy: '9Wh',
        voltage: ['36V'],
        current: ['250mA'],
        ledPower: ['9W'],
        failureMode: ['7'],
        isFailure: true,
      },
    ],
    [
      'sensor2',
      [250, 215, 0, 0, 0x80, 2, 0, 0, 0, 0, 0, 0, 0xa4, 1],
      {
        humidity: '25%RH',
        temperature: '22℃',
        CO2: '640ppm',
        illuminance: '420Lux',
      },
    ],
    ['light2', [0], undefined],
  ])('in the layout %s become texts, once for each question', async (fwHeadFile, params, texts) => {
    const site = await startSite();
    const reply = {opcode: VD_NODE_DYNAMIC_INFO_GET.opcode, meshAddress: 3, params};
    const {parseVendorResponse, getNodeDynamicInfo} = VorentaController;
    // Nobody has asked yet, so no layout is known for address 3 and the reply is dropped.
    expect(parseVendorResponse(reply)).toBeUndefined();
    expect(getNodeDynamicInfo({...site.props(), node: site.node(3), fwHeadFile})).toBe(true);
    // The same bytes from lamp 4 are dropped too, and must not use up what is expected of lamp 3.
    expect(parseVendorResponse({...reply, meshAddress: 4})).toBeUndefined();
    const told = parseVendorResponse(reply);
    if (texts) expect(told).toMatchObject({opcode: 'DYNAMIC_INFO', meshAddress: 3, ...texts});
    else expect(told).toBeUndefined();
    // The expectation was used up by the reply before, so a repeated one gives nothing.
    expect(parseVendorResponse(reply)).toBeUndefined();
  });
});

// A shorter reply leaves out the later fields, and what is cut off becomes an empty text. The name
// of the driver joins its ratings in hex: series 05, model 00, 100 W as 0064, 48 V as 0030, 3
// channels as 03 and type 01.
test.each([
  [8, {}],
  [20, {series: '0x5', channel: 3, baseModelName: 'QM_T7_M0L3', swvr: '1.2.3.4', proxyModelName: '', sn: ''}],
  [42, {series: '0x5', proxyModelName: '0500006400300301', sn: 'AB'.repeat(12), manuDate: 7}],
])('of %i bytes about what a lamp is, those are read that make sense', (length, record) => {
  const {opcode, reply} = vorentaPackets.VD_NODE_STATIC_INFO_GET;
  const info = {baseFamily: 0, baseModel: 8, baseSoftware: [1, 2, 3, 4], baseHardware: [5, 6], baseFlags: 0, series: 5};
  const ratings = {model: 0, maxPower: 100, maxVoltage: 48, channel: 3, commType: 1, proxyDelta: 1, manuDate: 7};
  const versions = {proxySoftware: [1, 0, 0, 0], proxyHardware: [2, 0, 0, 0], serial: Array(12).fill(0xab)};
  const params = writeFields(reply, {...info, ...ratings, ...versions}).slice(0, length);
  const told = VorentaController.parseVendorResponse({opcode, meshAddress: 3, params});
  expect(told?.opcode).toBe(length < 9 ? undefined : 'STATIC_INFO');
  expect(told).toMatchObject(record);
});

describe('a lamp that shall show itself', () => {
  // A refusal does not stop the repeats: each of the four messages brings a text, and the call
  // still gives true.
  test.each<[Fault['kind'] | undefined, string[]]>([
    [undefined, []],
    ['refused', Array(4).fill('It did not work, please try again')],
  ])('is told often enough, once at a time (%s)', async (kind, texts) => {
    const site = await startSite();
    if (kind) site.building.order({kind, of: VD_NODE_BLINK.opcode});
    const blink = (address: number) => VorentaController.blink({...site.props(), node: site.node(address)});
    const first = blink(1);
    // Lamp 1 is still being told, so this call ends at once with undefined and sends nothing, as
    // the list of messages below confirms.
    expect(await blink(2)).toBeUndefined();
    await pass(2000);
    expect(await first).toBe(true);
    expect(site.sent.map(({ms, address}) => [ms - site.sent[0].ms, address])).toEqual(
      [0, 240, 480, 720].map((ms) => [ms, 1]),
    );
    expect(shown).toEqual(texts);
    const again = blink(2);
    await pass(2000);
    // Lamp 7 is asked only after `again` has ended, so its undefined is not owed to a run that is
    // still going on.
    expect([await again, await blink(7)]).toEqual([true, undefined]);
  });

  test('or restart needs a link', async () => {
    const site = await startSite('furnished', {isConnected: false});
    const request = {...site.props(), node: site.node(1)};
    // Without a link `blink` gives false, unlike the undefined of a call that is turned away, and
    // `reboot` resolves to the reason as text. The two calls together show a single text.
    expect(await VorentaController.blink(request)).toBe(false);
    expect(await VorentaController.reboot(request)).toBe('Not yet connected, can be retried later');
    expect([site.sent, shown.length]).toEqual([[], 1]);
  });
});

// The rows lie on both sides of each limit: up to 10 devices 3 repeats, up to 30 two, up to 100
// one, beyond that none.
test.each([
  [10, 3],
  [11, 2],
  [30, 2],
  [31, 1],
  [100, 1],
  [101, 0],
])('in a mesh of %i devices a message is repeated %i times', (devicesLength, repeats) => {
  expect(VorentaController.getCommandMaxRetry({devicesLength})).toBe(repeats);
});

test('a node tells the number that it has heard of an address, unless it knows none', () => {
  const {opcode, reply} = vorentaPackets.VD_NODE_RPL_GET;
  const tell = (flag: number) =>
    VorentaController.parseVendorResponse({
      opcode,
      meshAddress: 3,
      params: writeFields(reply, {src: 9, flag, sno: 70_000}),
    });
  expect([tell(0), tell(1)]).toEqual([{opcode: 'RPL_INFO', meshAddress: 3, snos: [{src: 9, sno: 70_000}]}, {}]);
});

test('the server tells of a device what it would tell by itself, in its own units', async () => {
  const site = await startSite();
  // The rule gives `current` the unit A, so it stays 0.0125A, while `inputCurrent` has no rule and
  // is told in whole milliamperes. The three register indexes are what the channel count of 3 is
  // taken from, as the node starts with `c: null`.
  const rules = [
    {propertyName: 'dynamicInfo', keys: [{keyName: 'current', unit: 'A'}]},
    {propertyName: 'genCfg', keys: [{keyName: 'level', registerIndexes: [1, 2, 3]}]},
  ];
  const data = {
    status: 'online',
    dynamicInfo: {keys: {current: [0.0125], inputCurrent: 0.0125}},
    staticInfo: {lightSn: 'S', version: [{type: 'COMPONENT', model: 'M'}]},
    profileCfg: {propertyRules: rules},
  };
  const server = scriptServer(() => ({data}));
  const node = {...site.node(3), id: 5, c: null};
  const request = {...site.props(), node, isCloudCtrl: true, isOneApiCall: true, fwHeadFile: ''};
  expect(VorentaController.getNodeDynamicInfo(request)).toBe(true);
  // With `isOneApiCall` the request for the readings brings the identity as well, so this one
  // returns undefined without asking; hence the single request counted below.
  expect(VorentaController.getNodeStaticInfo(request)).toBeUndefined();
  await pass(0);
  server.end();
  expect(server.asked).toHaveLength(1);
  expect(site.store.getState().device.meshOnline.find(({macAddress}) => macAddress === node.m)).toMatchObject({
    isOnline: true,
    current: ['0.0125A'],
    inputCurrent: '12mA',
    sn: 'S',
    proxyModelName: 'M',
    baseModelName: '',
  });
  expect(site.node(3)).toMatchObject({c: 3, cs: 300});
});
