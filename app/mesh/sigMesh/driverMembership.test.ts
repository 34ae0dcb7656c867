/*
 * Plays claims, releases and group changes through the driver of a test phone and looks at both
 * ends: what the promises give and what the simulated devices then hold. The building keeps the
 * devices and can be ordered to refuse or lose a claim, while pass lets the time go by in which
 * answers and timeouts come. A request is therefore started first, then time passes, and its
 * promise is awaited last.
 */
import {describe, expect, test} from 'vitest';
import {pass, startPhone} from './testPhone';

const OCCUPIED = 'Association already in progress. Parallel association disabled';
const LAMP_MODELS = [
  {modelId: 0x1000, isSig: true},
  {modelId: 0x1307, isSig: true},
  {modelId: 0x010002e5, isSig: false},
];

/** A claim, or what it failed with. */
const endOf = (promise: Promise<unknown>) => promise.catch(({message}: Error) => message);

describe('a claim', () => {
  test('gives keys and node info as texts, with which the lamp joins groups and is released', async () => {
    const {driver, building} = await startPhone();
    const lamp = building.state.devices.filter(({membership}) => !membership)[0];
    const claim = driver.configNode({node: {macAddress: lamp.mac, meshAddress: 20, name: 'new'}, isToClaim: true});
    await pass(2000);
    const {dhmKey = '', nodeInfo = '', ...rest} = await claim;
    expect(rest).toMatchObject({meshAddress: 20, elementCnt: 1, name: 'new', type: lamp.type});
    // Characters 8 to 39 of the node info are its bytes 4 to 19, the 16 bytes of the device key,
    // so both texts must agree on the key.
    expect([dhmKey, nodeInfo.slice(8, 40)]).toEqual([lamp.membership?.deviceKey, dhmKey]);

    const group = {toDel: false, meshAddress: 20, groupAddress: 0xc005, modelSubList: LAMP_MODELS};
    // A claim does not enter the lamp into driver.devices, where the group change looks it up;
    // until the push below it fails before the stack is asked.
    await expect(driver.setNodeGroupAddr(group)).rejects.toThrow('setNodeGroupAddr device null');
    driver.devices.push({meshAddress: 20, macAddress: lamp.mac, elementCnt: 1, dhmKey, nodeInfo});
    driver.replaceMeshSetting();
    const joined = driver.setNodeGroupAddr(group);
    await pass(1000);
    await joined;
    // The key 49157 is 0xc005 in decimal. Of the three models asked for, 0x1307 does not join.
    expect(lamp.membership?.groups).toEqual({49157: [0x1000, 0x010002e5]});

    const released = driver.configNode({node: {meshAddress: 20, dhmKey}, isToClaim: false});
    await pass(1000);
    await released;
    expect(lamp.membership).toBeUndefined();
    expect(driver.removeDeviceByMesh(20)).toBe(false);
  });

  test('runs alone and without the extended bearer, which comes back however it ends', async () => {
    const {driver, building, stack} = await startPhone('fresh');
    const modes: number[] = [];
    stack.resetExtendBearerMode = (mode) => void modes.push(mode);
    const [refusing, silent, good] = building.state.devices.map(({mac}) => mac);
    building.order({kind: 'refused', mac: refusing, of: 'claim'});
    building.order({kind: 'lost', mac: silent, of: 'claim'});
    const {GATT_ADV, NONE} = driver.EXTEND_BEARER_MODE;
    driver.extendBearerMode = GATT_ADV;
    const claim = (macAddress: string, meshAddress: number) =>
      endOf(driver.configNode({node: {macAddress, meshAddress}, isToClaim: true}));

    // Not awaited, so that it still runs when the next claim comes; that one must fail at once and
    // leave the bearer at NONE.
    const refused = claim(refusing, 1);
    expect([await claim(good, 2), driver.extendBearerMode]).toEqual([OCCUPIED, NONE]);
    await pass(2000);
    expect([await refused, driver.extendBearerMode]).toEqual(['The device refused the claim.', GATT_ADV]);

    const unanswered = claim(silent, 1);
    await pass(1000);
    driver.startScan({});
    // The scan has ended the silent claim for the driver, so this one may start. It finds the
    // bearer already at NONE, yet brings back GATT_ADV, which the silent claim put aside; hence
    // four switches and not five.
    const next = claim(good, 2);
    await pass(2000);
    expect([await next, driver.extendBearerMode]).toMatchObject([{meshAddress: 2}, GATT_ADV]);
    expect(modes).toEqual([NONE, GATT_ADV, NONE, GATT_ADV]);
    await pass(60_000);
    expect(await unanswered).toBe('configNode time out 60000ms');
  });

  test('can take in all light strings at once', async () => {
    const {driver, building} = await startPhone('fresh');
    const string = building.state.devices.find(({type}) => type === 0xfcc8);
    // An empty composition counts as 0 elements. The string has type 0xfcc8 and is taken under the
    // pid 0xfc00, while the other devices stay unclaimed.
    const batch = driver.claimAllAtOnce?.({meshAddress: 7, privateDeviceList: [{pid: 0xfc00, cpsData: []}]});
    await pass(5000);
    await batch;
    expect(building.state.devices.filter(({membership}) => membership)).toEqual([string]);
    expect(string?.membership?.address).toBe(7);
  });
});

test('a group that the node does not confirm fails in the end', async () => {
  const {driver, stack} = await startPhone();
  // This promise never settles, so the end can come only from the time limit of 10 seconds.
  stack.setNodeGroupAddr = () => new Promise(() => undefined);
  const end = endOf(
    driver.setNodeGroupAddr({toDel: true, meshAddress: 1, groupAddress: 0xc001, modelSubList: LAMP_MODELS}),
  );
  await pass(10_000);
  expect(await end).toBe('setNodeGroupAddr time out');
});
