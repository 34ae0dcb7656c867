// @vitest-environment node
import {get} from 'node:http';
import {io} from 'socket.io-client';
import {expect, test, vi} from 'vitest';
import type {EndpointName} from '../../app/configs/api';
import {gateway, lamp} from '../building/furniture';
import {settleAll} from '../building/newDevice';
import {createScenario} from '../building/scenarios';
import {site} from '../building/site';
import {firstState} from './seed';
import {asUser, logIn, openBuilding, type Server, startServer} from './testApp';

/**
 * The user that the site scenario comes with; the tests log in as this one wherever they need
 * existing networks.
 */
const {account} = site();
/**
 * Tries again every 20 ms for up to 3 seconds. Devices and reports follow a request with some
 * delay, so a check that fails at first only means "not yet".
 */
const eventually = <T>(check: () => T) => vi.waitFor(check, {timeout: 3000, interval: 20});
/**
 * Reads the code off the end of the newest log line, so it has to be called before anything else
 * is logged.
 */
const codeIn = (lines: string[]) => lines.at(-1)?.slice(-6);

/**
 * Registers in two steps and logs in. The code is in the log only once the first request has been
 * answered, so the order is fixed.
 */
async function register(server: Server, email: string, password: string) {
  const anybody = asUser(server);
  await anybody.get('registerRequestPOST', {email});
  await anybody.get('registerVerifyPOST', {email, password, code: codeIn(server.lines)});
  return logIn(server, email, password);
}

test('a new user sets up a network, and its lamps act together on a command from afar', async () => {
  const server = await startServer();
  const user = await register(server, 'new@vorenta.example', 'secret');
  const {networkId, netKey, appKey} = await user.get('networkCreateRequest', {name: 'Home'});
  // The server gives the keys as hex of their text, while the devices hold the text: '6b6579'
  // would become 'key'.
  const keys = {netKey: Buffer.from(netKey, 'hex').toString(), appKey: Buffer.from(appKey, 'hex').toString()};

  // The app claims them over Bluetooth, each at an address that the server has reserved.
  const devices = [lamp(1, 1), lamp(2, 3), gateway(3, {server: server.address})];
  // Puts every device in a list of its own.
  settleAll(
    keys,
    devices.map((device) => [device]),
  );
  const building = openBuilding(server, {...createScenario('fresh').building, devices});
  // Does what the app does for a claimed device: has an address reserved, then adds the node.
  // Returns the id under which the server knows it.
  const register1 = async (index: number, nodeType: string) => {
    const {mac, membership} = devices[index];
    const sn = mac.replaceAll(':', '');
    const {nodeAddrOffset} = await user.get('networkNodeAddress', {networkId, sns: [sn], count: 1});
    // The device already has its address from settleAll, so the server must reserve exactly that
    // one.
    expect(nodeAddrOffset).toBe(membership?.address);
    // Fits addresses of one digit, which is enough for these few devices: 2 becomes 0x0002.
    const unicastAddress = `0x000${nodeAddrOffset}`;
    const nodeInfo = `00000100${membership?.deviceKey}0000`;
    const node = {unicastAddress, macAddress: mac, sn, name: mac, nodeInfo, extraInfo: {}};
    return (await user.get('networkAddNodeRequest', {networkId, nodeType, nodes: [node]})).nodes[0].id;
  };
  // One after the other and in the order of the list, since each reserved address has to match the
  // one that the device already holds.
  const lightIds = [await register1(0, 'light'), await register1(1, 'light')];
  await register1(2, 'gateway');
  const {groupId} = await user.get('createOneGroupPOST', {groupName: 'Kitchen'});
  await user.get('groupAddItemsRequest', {groupId, groupAddress: '0xC000', lightIds});
  // 53249 is 0xD001, not the 0xC000 (49152) of the request: the lamps hold another group address
  // than the one sent. The gateway joins no group.
  expect(devices.map(({membership}) => Object.keys(membership?.groups ?? {}))).toEqual([['53249'], ['53249'], []]);

  const [{pid}] = (await user.get('networkListRequest')).rows;
  // Listening starts before the command, or its reports could be missed.
  const reports = await user.listen([pid]);
  await user.get('dispGroupScreenCTRL', {groupId, onOff: true, level: 50, levels: [100, 60, 20], transitionTime: 500});
  await eventually(() => {
    // The devices hold each channel scaled by the overall level: 50 % of 100, 60 and 20 is 50, 30
    // and 10. The lamp with one channel takes the first value, and the gateway has no levels and
    // stays off.
    expect(building.state.devices.map(({isOn, levels}) => [isOn, ...levels])).toEqual([
      [true, 50],
      [true, 50, 30, 10],
      [false],
    ]);
    // Reports of other types carry no lightList. Those that do give level and levels apart, so
    // 100, 60 and 20 appear unscaled beside 50.
    const shown = reports.flatMap(({lightList = []}) => lightList);
    expect(shown).toContainEqual(
      expect.objectContaining({
        macAddress: devices[1].mac,
        status: 'online',
        onOff: true,
        level: 50,
        levels: [100, 60, 20],
      }),
    );
  });
  // Checked without waiting, so the report on the group must have come by the time the one on the
  // lamp has.
  expect(reports).toContainEqual(expect.objectContaining({type: 'groupStatus', groupId, onOff: true, level: 50}));
});

test('a gateway that goes takes its lamps along, and without one nothing is claimed to have changed', async () => {
  const server = await startServer();
  const building = openBuilding(server, createScenario('site').building);
  const user = await logIn(server, account.email, account.password);
  const {rows} = await user.get('networkListRequest');
  const reports = await user.listen([rows[0].pid]);
  // One count for each network, in the order of the list.
  const online = async () =>
    (await user.get('networkListRequest')).rows.map((row: {lightOnlineCnt: number}) => row.lightOnlineCnt);
  // The gateways first have to connect and report their lamps, so this waits up to 5 seconds,
  // longer than eventually does.
  await vi.waitFor(async () => expect(await online()).toEqual([28, 21, 0]), {timeout: 5000});

  const {groups} = await user.get('dispGroupsGET', {isAllGroup: false, keyword: 'show'});
  const {id: groupId, gatewayOnlineCnt, gatewayOfflineCnt, lights} = groups[0];
  expect([gatewayOnlineCnt, gatewayOfflineCnt, lights.length]).toEqual([1, 0, 10]);
  const [gateway] = (await user.get('networkDetailRequest', {networkId: rows[0].id})).gateways;
  // Only the gateway loses its power; the lamps themselves keep theirs.
  building.change(gateway.macAddress, {isPowered: false});
  await eventually(() => {
    expect(reports).toContainEqual({type: 'gatewayStatus', macAddress: gateway.macAddress, status: 'offline'});
    expect(reports).toContainEqual({type: 'groupGatewayCount', groupId, onlineCnt: 0, offlineCnt: 1});
  });
  // All 28 lamps of the first network count as offline, because nothing can reach them any more;
  // the second network keeps its 21.
  expect(await online()).toEqual([0, 21, 0]);
  // Uses ask, which hands back status and body, because a refusal is what is expected.
  const refused = await user.ask('dispGroupScreenCTRL', {groupId, onOff: true, level: 50});
  expect(refused).toMatchObject({status: 409, body: [{error: expect.stringMatching('offline')}]});
  // The refused command must leave no trace: the group is still stored as off.
  expect((await user.get('dispGroupDetailGET', {groupId})).groups[0].onOff).toBe(false);
});

test('single devices blink, tell, take a profile and leave their network through the gateway', async () => {
  const server = await startServer();
  const building = openBuilding(server, createScenario('site').building);
  const user = await logIn(server, account.email, account.password);
  // Asks the server anew at each call, so it shows the current state, and gives undefined once no
  // light matches.
  const light = async () => (await user.get('lightListRequest', {keyword: 'Showroom 5'})).rows[0];
  // The profile and the measured values below are read only after the light is online.
  await vi.waitFor(async () => expect(await light()).toMatchObject({status: 'online'}));
  const {id: lightId, sn, macAddress, networkId, unicastAddress, profileCfg, dynamicInfo} = await light();
  expect(profileCfg).toMatchObject({driverType: 'modbus-bld', channel: 3, powerUpLevel: -1, autoDetect: false});
  expect(dynamicInfo).toMatchObject({inputVoltage: 230, powerFactor: 0.95, voltage: [36, 36, 36], current: [0, 0, 0]});

  const blink = {lightId, period: 500, dutyCycle: 50, count: 3};
  // The second request has to follow at once, while the light still blinks from this one.
  expect((await user.ask('lightBlinkRequest', blink)).status).toBe(200);
  // The app knows this one by its words and keeps it to itself.
  const {body} = await user.ask('lightBlinkRequest', blink);
  expect(body).toEqual([{error: expect.stringContaining('already blink')}]);

  const changed = {...profileCfg, channel: 2, powerUpLevel: 40, autoDetect: true};
  await user.get('lightsProfileCfgUpdateRequest', {items: [{lightIds: [lightId], profileCfg: changed}]});
  // What the server calls true, the device keeps as 1; reading the profile back must give true
  // again.
  expect(building.device(macAddress).profile).toMatchObject({channel: 2, powerUpLevel: 40, autoDetect: 1});
  expect((await user.get('lightProfileCfgRequest', {lightId})).profileCfg).toEqual(changed);
  // With two channels in place of three, the light has to report two levels. That comes later than
  // the answer, hence the wait.
  await vi.waitFor(async () => expect((await light()).levels).toEqual([100, 100]));

  const [gateway] = (await user.get('networkDetailRequest', {networkId})).gateways;
  const {sequenceNumber} = await user.get('snoReadRequest', {gatewaySN: gateway.sn, unicastAddress});
  expect(sequenceNumber).toBeGreaterThan(0);

  await user.get('networkDeleteNodeRequest', {networkId, nodeType: 'light', nodeIds: [lightId]});
  // The server answers before the device has left its network, so its membership is waited for.
  await eventually(() => expect(building.device(macAddress).membership).toBeUndefined());
  expect(await light()).toBeUndefined();
  // The check passes now that the device belongs to nobody; the table below shows it refused with
  // 400 while another user has it.
  expect((await user.ask('networkNodeCheck', {sns: [sn]})).status).toBe(200);
});

/**
 * The table is built before a server runs, so its ids are taken from a state made here. They fit
 * only as long as every first state gives out the same ids.
 */
const {
  networks: [{id: networkId}],
  nodes: [{id: lightId, sn}],
} = firstState();
/**
 * A complete request, so that each row that uses it is wrong in one respect only: the user, or a
 * level of 101.
 */
const oneLight = {lightId, onOff: true};
// Columns: who asks, what is refused, the endpoint, its fields, the status, and the single item of
// the answer, where undefined stands for an empty list.
test.each<[string, string, EndpointName, object, number, object | undefined]>([
  ['nobody', 'a request without a login', 'networkListRequest', {}, 403, undefined],
  ['stranger', 'a light of another user', 'lightCtrlRequest', oneLight, 404, {error: expect.any(String)}],
  ['stranger', 'a network of another user', 'networkDetailRequest', {networkId}, 404, {error: expect.any(String)}],
  ['stranger', 'a device of another user', 'networkNodeCheck', {sns: [sn]}, 400, {error: expect.any(String)}],
  ['owner', 'a missing field', 'lightCtrlRequest', {onOff: true}, 400, {error: expect.stringMatching('lightId')}],
  [
    'owner',
    'a wrong field',
    'lightCtrlRequest',
    {...oneLight, level: 101},
    400,
    {error: expect.stringMatching('level')},
  ],
  [
    'owner',
    'a second group of the same name',
    'createOneGroupPOST',
    {groupName: 'Office'},
    400,
    {error: expect.any(String)},
  ],
  [
    'nobody',
    'a wrong password',
    'appLoginPOST',
    {username: account.email, password: 'x'},
    400,
    {errCode: 'appLoginPOST_2', keyWord: 'password'},
  ],
  [
    'nobody',
    'a code that was not sent',
    'resetPasswordPOST',
    {email: account.email, newPassword: 'mine now', code: '000000'},
    400,
    {errCode: 'userResetPasswdPOST_2', keyWord: 'code'},
  ],
])('%s is refused %s', async (who, _, endpoint, fields, status, item) => {
  const server = await startServer();
  // Functions, so that only the user whom the row names is registered or logged in.
  const users = {
    nobody: () => asUser(server, 'not a token'),
    stranger: () => register(server, 'stranger@vorenta.example', 'secret'),
    owner: () => logIn(server, account.email, account.password),
  };
  const user = await users[who as keyof typeof users]();
  expect(await user.ask(endpoint, fields)).toEqual({status, body: item ? [item] : []});
});

test('a user who registers in one step finds a first network, and passes a device on', async () => {
  const server = await startServer();
  const [ann, bob] = ['ann@vorenta.example', 'bob@vorenta.example'];
  const anybody = asUser(server);
  await anybody.get('registerRequestPOST', {email: ann});
  // b_screen_groups is not among the fields that registerPOST names; registering has to work all
  // the same.
  const account = {password: 'secret', id2: 'kq4m0030', devCfg: {name: 'mesh0', b_screen_groups: []}};
  // The refusal must not use up the code that was sent, because the next request registers with
  // it.
  const wrong = await anybody.ask('registerPOST', {...account, email: ann, verifCode: '-'});
  expect(wrong.body).toEqual([{errCode: 'registerPOST_1', keyWord: 'code'}]);
  await anybody.get('registerPOST', {...account, email: ann, verifCode: codeIn(server.lines)});
  const user = await logIn(server, ann, 'secret');
  expect((await user.get('networkListRequest')).rows).toMatchObject([{name: 'mesh0'}]);
  // The id comes as the bare body here, not inside a list.
  expect((await user.ask('currentUserIdGET')).body).toBe((await user.get('checkLoginGET')).id);

  // Bob registers before the device is passed on, since his registration logs a code too and
  // codeIn reads only the newest.
  const next = await register(server, bob, 'secret');
  const {id} = await user.get('registerDevPOST', {id2: 'kq4m0030', sign: '', key: 'k'});
  const own = {devDbid: id, phone: bob};
  await user.get('userChangeDevOwnerVerificationPUT', {place: bob});
  // Bob has the right code but not the device, so he is refused. The code must survive this, as
  // the owner uses it in the next request.
  expect((await next.ask('changeDeviceOwnerPUT', {...own, code: codeIn(server.lines)})).status).toBe(404);
  await user.get('changeDeviceOwnerPUT', {...own, code: codeIn(server.lines)});
  // The device has changed hands: it no longer exists for its former owner, while the new one can
  // delete it.
  expect((await user.ask('devOwnerPunitPUT', {vsDbid: id})).status).toBe(404);
  await next.get('destroyDevDELETE', {devId: id});
});

test('a login that is over hears no more, and a changed password ends the others', async () => {
  const server = await startServer();
  const [here, there] = [
    await logIn(server, account.email, account.password),
    await logIn(server, account.email, account.password),
  ];
  const [{pid}] = (await there.get('networkListRequest')).rows;
  const reports = await there.listen([pid]);
  // The report is sent again at every try, because one that goes out before the connection listens
  // would be lost.
  await eventually(() => {
    server.report(pid, 'first', {});
    expect(reports).not.toEqual([]);
  });
  await here.get('changeUserPasswdPUT', {oldPassword: account.password, password: 'another'});
  // Sent after the password has changed, when the login of the listener is over.
  server.report(pid, 'second', {});
  expect((await there.ask('networkListRequest')).status).toBe(403);
  expect((await here.ask('networkListRequest')).status).toBe(200);
  // The two requests before this leave a stray report some time to arrive.
  expect(reports).not.toContainEqual({type: 'second'});
  await expect(there.listen([pid])).rejects.toThrow('expired');
});

test('orders decide what a request is answered, each for as long as it holds', async () => {
  const server = await startServer();
  const user = asUser(server);
  // Boils an answer down to its status and one value: the error if there is one, else success,
  // else the body itself.
  const ask = async () => {
    const {status, body} = await user.ask('sysCfgGET');
    return [status, body?.[0]?.error ?? body?.success ?? body];
  };
  server.order({endpoint: 'sysCfgGET', answer: 'refuse', error: 'Busy', times: 1});
  server.order({endpoint: 'sysCfgGET', answer: 'forbidden', times: 1});
  server.order({answer: 'rubbish', times: 1});
  server.order({endpoint: 'versionGET', answer: 'silent'});
  // The calls run in turn, and each uses up one order. The third meets the order without an
  // endpoint, which applies here too; the fourth finds none left, as the order for versionGET does
  // not concern it.
  expect([await ask(), await ask(), await ask(), await ask()]).toEqual([
    [500, 'Busy'],
    [403, []],
    [200, undefined],
    [200, true],
  ]);
  // A silent endpoint never answers, so the request is given up after 100 ms and that timeout is
  // the proof.
  const silence = fetch(`${server.address}/api/v1/version`, {signal: AbortSignal.timeout(100)});
  await expect(silence).rejects.toThrow('timeout');
  server.endOrders();
  expect((await user.ask('versionGET')).status).toBe(200);
});

test('pages of others get no answer and no connection, and a message without sense ends nobody else', async () => {
  const {address, lines} = await startServer();
  // Sets Origin and Host separately, so that each can be wrong while the other is right.
  const ask = async (origin: string, host = 'localhost') =>
    new Promise((resolve) => {
      get(address, {headers: {origin, host}}, ({statusCode}) => resolve(statusCode));
    });
  // The second origin only begins with localhost, so comparing the start of the name would not be
  // enough.
  expect(await Promise.all([ask('https://evil.example'), ask('http://localhost.evil.example')])).toEqual([403, 403]);
  // A foreign host is refused even with a local origin, while the port makes no difference.
  expect([await ask('http://localhost:1', 'evil.example'), await ask('http://localhost:8081')]).toEqual([403, 200]);

  // Every socket gets a connection of its own and does not reconnect, so the first end is the
  // final one.
  const connect = (origin: string) => {
    const options = {path: '/ws', transports: ['websocket'], forceNew: true, reconnection: false};
    return io(`${address}/gateways`, {...options, extraHeaders: {origin}, auth: {sn: 'none'}});
  };
  const ends = ['https://evil.example', 'http://localhost:8081'].map((origin) => {
    const socket = connect(origin);
    return new Promise((resolve) => {
      socket.on('connect_error', () => resolve('refused'));
      // A report of null makes no sense to the server, which should end this connection and no
      // other.
      socket.on('connect', () => socket.emit('report', null));
      socket.on('disconnect', resolve);
    });
  });
  // 'io server disconnect' is the reason that Socket.IO gives when the server closed the socket.
  expect(await Promise.all(ends)).toEqual(['refused', 'io server disconnect']);
  // The bad message leaves one line in the log, and the server goes on answering.
  expect([lines.length, await ask('http://localhost:8081')]).toEqual([1, 200]);
});
