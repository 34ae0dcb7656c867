/*
 * Runs whole claims against a simulated building, NFC and server, and compares what the user is
 * told with what the device and the mesh hold afterwards. openPage joins the discovery of tags to
 * createTagClaim; its hold brings a device's tag to the phone, lets time pass and gives the last
 * message and outcome. Faults and refusals have to be set before the tap that they are meant for,
 * and cleared before the one that is to succeed.
 */
import {expect, test, vi} from 'vitest';
import type {Fault} from '../../../simulator/building/building';
import {flexModule, gateway} from '../../../simulator/building/furniture';
import {createTag} from '../../../simulator/building/tag';
import {type Claiming, endProcess, expectAllKnown, startClaiming} from '../claims/testClaims';
import {pass} from '../testPhone';
import {writeNfcDeviceInfoRecord} from './deviceInfo';
import {createTagClaim, type TagClaimOptions, type TagMessage, type TagOutcome} from './tagClaim';

const LAMP = 'A4:C1:38:00:10:10';

/** A page that waits for tags, and a hand that holds the phone to devices. */
function openPage({context, nfc, building}: Claiming, way?: TagClaimOptions['way']) {
  const told: TagMessage[] = [];
  // Without a way this passes undefined, for which createTagClaim puts its empty default.
  const claims = createTagClaim({...context, way, tell: (message) => told.push(message)});
  const outcomes: (TagOutcome | undefined)[] = [];
  nfc.discover({
    // A tag that is passed over adds undefined here, so the outcomes keep step with the tags and
    // not with the claims.
    found: (tag) => claims.found(tag).then((outcome) => outcomes.push(outcome)),
    missing: vi.fn(),
    disabled: vi.fn(),
    failed: vi.fn(),
    promptNeeded: vi.fn(),
  });
  return {
    claims,
    told,
    /** Gives the last text. */
    async hold(mac = LAMP) {
      nfc.hold(await createTag(building, building.device(mac)));
      // Nothing here awaits the claim itself. The time must be long enough for its waits and for a
      // server that does not answer, or the text would be that of a claim still under way.
      await pass(30_000);
      nfc.hold();
      return {text: told.at(-1)?.text, isNextWelcome: outcomes.at(-1)?.isNextWelcome};
    },
  };
}

const CLAIMED = {text: 'Claim successfully', isNextWelcome: true};
const TAP_AGAIN = 'Failed, please tap the device again';

test('a lamp joins with the key and the composition that its tag told', async () => {
  const app = await startClaiming();
  const page = openPage(app);
  expect(await page.hold()).toEqual(CLAIMED);
  expect(page.told[0]).toMatchObject({text: 'Claiming, please wait a moment', isModal: true});
  expectAllKnown(app);
  const first = app.building.device(LAMP).membership?.address ?? 0;
  expect(await page.hold('A4:C1:38:00:10:11')).toEqual(CLAIMED);
  expect(app.building.device('A4:C1:38:00:10:11').membership?.address).toBe(first + 1);
  expectAllKnown(app);
});

test.each([false, true])(
  'with a login %s, a member of the network keeps its address and its group',
  async (isCloudLogin) => {
    const member = 'A4:C1:38:00:10:01';
    const app = await startClaiming({
      isCloudLogin,
      // With a login, refuseMember turns away only members that are registered; others are claimed
      // to their end. The nodes therefore get an id, for which their own address will do.
      prepare(mesh) {
        for (const node of mesh.b_virtual_screens) node.id = node.a;
      },
    });
    // A copy, so that a later change to the membership in the building cannot change what it is
    // compared with.
    const before = structuredClone(app.building.device(member).membership);
    const page = openPage(app);
    const text = 'Office (MESH network) Already own this device, maybe you need delete it first';
    expect(await page.hold(member)).toEqual({text, isNextWelcome: true});
    expect(app.building.device(member).membership).toMatchObject({address: before?.address, groups: before?.groups});
    // A phone that is held to a new one for long finds its tag twice.
    expect([await page.hold(), await page.hold()]).toEqual([CLAIMED, CLAIMED]);
    // The second tap got its node from the map of claimed devices, which is asked before
    // refuseMember. So it was told of success, not of a device already owned, and nothing was
    // written again: device and mesh still agree on one address.
    expect(app.building.device(LAMP).membership?.address).toBe(
      app.mesh().b_virtual_screens.find(({m}) => m === LAMP)?.a,
    );
    expectAllKnown(app);
  },
);

// A failure to read is worded by readDevice. A lost write is noticed only when writeVerified reads
// the bytes back, and ends in "Fail", as does a refused signal. A refused write rejects by itself
// and gets the general text from found.
test.each<[Omit<Fault, 'mac'>, string]>([
  [{kind: 'refused', of: 'tagAsk', times: 3}, TAP_AGAIN],
  [{kind: 'refused', of: 'tagSelect'}, TAP_AGAIN],
  [{kind: 'refused', of: 'tagRead'}, TAP_AGAIN],
  [{kind: 'lost', of: 'tagWrite'}, 'Fail'],
  [{kind: 'refused', of: 'tagWrite'}, 'Failed, please tap the device again'],
  [{kind: 'refused', of: 'tagSignal'}, 'Fail'],
])('after %j the lamp is not in the mesh, and the next tap claims it at an address of its own', async (fault, text) => {
  const app = await startClaiming();
  const page = openPage(app);
  app.building.order({...fault, mac: LAMP});
  expect(await page.hold()).toEqual({text, isNextWelcome: true});
  expectAllKnown(app);
  app.building.endFaults();
  // Another lamp is claimed first, so a free address is already taken when the failed one gets its
  // second try.
  const other = 'A4:C1:38:00:10:11';
  expect([await page.hold(other), await page.hold()]).toEqual([CLAIMED, CLAIMED]);
  expectAllKnown(app);
});

// The refusals of check and nodeAddress come before the tag is written. Those of addNode come
// after handOver, when the lamp has been given its keys, so there it has to be out of the mesh
// again.
test.each([
  ['check', 'refused', 'no check'],
  ['check', 'silent', 'Inquire device on server timeout'],
  ['nodeAddress', 'forbidden', 'Can not request node address'],
  ['addNode', 'refused', 'no addNode'],
  ['addNode', 'silent', 'Add device on server failed, please try again'],
] as const)('with a server whose "%s" is %s, the lamp stays out until the next tap', async (work, refusal, text) => {
  const app = await startClaiming({isCloudLogin: true});
  const page = openPage(app);
  app.cloud.refusals.set(work, refusal);
  expect(await page.hold()).toEqual({text, isNextWelcome: true});
  // The message hangs on a timer of 3000 ms that found clears when the claim ends. A prompt
  // refusal is over before that; a silent server is not.
  expect(page.told.some((message) => message.text === 'Accessing server')).toBe(refusal === 'silent');
  expect(app.building.device(LAMP).membership).toBeUndefined();
  expectAllKnown(app);
  app.cloud.refusals.clear();
  expect(await page.hold()).toEqual(CLAIMED);
  expect(app.mesh().b_virtual_screens.find(({m}) => m === LAMP)?.id).toBe(app.cloud.nodes.at(-1)?.id);
  expectAllKnown(app);
});

test('a lamp whose registration the app does not live to see is on record, and registered at the next tap', async () => {
  const app = await startClaiming({isCloudLogin: true});
  app.cloud.refusals.set('addNode', 'silent');
  openPage(app);
  app.nfc.hold(await createTag(app.building, app.building.device(LAMP)));
  // By now the keys are handed over, but addNode has no answer yet: the process ends between
  // joining and registration.
  await pass(2000);
  endProcess(app);

  const after = await startClaiming({...app, isCloudLogin: true, state: app.building.snapshot()});
  const {membership} = after.building.device(LAMP);
  const node = after.mesh().b_virtual_screens.find(({m}) => m === LAMP);
  // Address and device key are on record because handOver notes the node before it writes the tag.
  expect([node?.a, node?.k]).toEqual([membership?.address, membership?.deviceKey]);
  after.cloud.refusals.clear();
  // The restarted page has an empty map of claimed devices, and refuseMember lets a member without
  // registration pass, so this tap goes on to the server.
  expect(await openPage(after).hold()).toEqual(CLAIMED);
  expectAllKnown(after);
});

test('what may not be claimed is refused before anything is written', async () => {
  const [GATEWAY, SECOND, FLEX_MODULE] = ['20', '22', '21'].map((end) => `A4:C1:38:00:10:${end}`);
  const app = await startClaiming({isCloudLogin: true});
  app.building.state.devices.push(gateway(0x1020), gateway(0x1022), flexModule(0x1021));
  const page = openPage(app);
  const texts = [];
  // The order matters, as each claim is judged by the mesh that the one before left. The module is
  // refused while there is no gateway and accepted once there is one; the second gateway meets the
  // limit of 1.
  for (const mac of [FLEX_MODULE, GATEWAY, SECOND, FLEX_MODULE]) texts.push((await page.hold(mac)).text);
  expect(texts).toEqual([
    'Claim flex module need claim gateway first',
    'Claim successfully',
    'Max gateways per mesh is 1',
    'Claim successfully',
  ]);
  expect(app.building.device(SECOND).membership).toBeUndefined();
  expect(app.mesh().gateways).toMatchObject([{m: GATEWAY, n: 'Gateway'}]);
  expectAllKnown(app);

  // Only the login is changed, and view still asks the original each time. The mesh was not
  // created offline, so found stops before it reads the tag and asks for no further one.
  const withoutLogin = {...app, context: {...app.context, view: () => ({...app.context.view(), isCloudLogin: false})}};
  expect(await openPage(withoutLogin).hold()).toEqual({
    text: 'Claim device in current mesh need login first',
    isNextWelcome: false,
  });
});

test('a tag that comes while another is being claimed is passed over', async () => {
  const app = await startClaiming();
  const page = openPage(app);
  const tag = await createTag(app.building, app.building.device(LAMP));
  app.nfc.hold(tag);
  // The first claim is still busy here, so found returns at once and says nothing; a second claim
  // would have added messages of its own.
  app.nfc.hold(tag);
  await pass(5000);
  expect(page.told.map(({text}) => text)).toEqual(['Claiming, please wait a moment', 'Claim successfully']);
});

test('a page may leave it to the device to look at its tag, and free the server of its earlier record', async () => {
  const app = await startClaiming({isCloudLogin: true});
  const page = openPage(app, {isQuiet: true, leavesSignal: true, forgetsOlder: true});
  expect(await page.hold()).toEqual(CLAIMED);
  // A quiet page leaves out both the word at the start and that about the server, so only the
  // success remains.
  expect(page.told).toHaveLength(1);
  // With forgetsOlder neither the map of claimed devices nor refuseMember is asked, so the same
  // lamp runs through a whole claim again.
  app.nfc.hold(await createTag(app.building, app.building.device(LAMP)));
  await pass(5000);
  expect(app.building.device(LAMP).membership).toBeUndefined();
  await app.nfc.stop();
  // The earlier node was looked up before the new one went on record, and is deleted before the
  // new one is registered. One entry is left, not two.
  expect(app.cloud.nodes.map((node) => node.macAddress)).toEqual([LAMP]);
  expectAllKnown(app);
});

test('a device that got its tag in the factory can be claimed by it, one that got the tag of another cannot', async () => {
  const app = await startClaiming();
  const {building, nfc} = app;
  const [first, second] = [LAMP, 'A4:C1:38:00:10:11'];
  // Both tags get the serial number of the first lamp, A4C138001010, though each record is sealed
  // for the tag that it is written to.
  const record = new TextEncoder().encode(JSON.stringify({model: 'QM_T7_D1LX', sn: first.replaceAll(':', '')}));
  for (const mac of [first, second]) {
    const tag = await createTag(building, building.device(mac));
    nfc.hold(tag);
    expect(await writeNfcDeviceInfoRecord(tag, record)).toBe('written');
    nfc.hold();
    // The factory record has no nodeInfo, without which readDevice refuses a tag. The device gets
    // its turn once the phone is gone, and this waits for it.
    await tag.released?.();
  }
  const page = openPage(app);
  // The wrong lamp comes first, while the mesh does not know the serial number yet; the refusal
  // can then come only from its tag, not from an earlier claim.
  expect([await page.hold(second), await page.hold(first)]).toEqual([{text: TAP_AGAIN, isNextWelcome: true}, CLAIMED]);
  expectAllKnown(app);
});
