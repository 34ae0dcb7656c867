// The phone is carried through a house and its garden, and whoever takes it out presses.

import {expect, test} from 'vitest';
import {meshOpcodes} from '../../app/mesh/opcodes';
import {vorentaPackets} from '../../app/mesh/packets/vorenta';
import {pass} from '../../app/runtime/testPhone';
import {
  live,
  openHouse,
  openOther,
  openTwoHouses,
  pressInHaste,
  ROOMS,
  timeOfNews,
  timeOfRows,
  timeOfTruth,
  type walks,
} from './testHouse';

// Each row gives the walk, the number of lamps, the first of five seeds and the most milliseconds
// that a press may take.
test.each<[keyof typeof walks, number, number, number]>([
  ['out of the pocket in another room', 24, 22, 5000],
  ['out of the pocket in another room', 100, 20, 5000],
  ['some seconds after it was taken out of the pocket', 60, 1, 1500],
  ['pressed in vain from the garden, then again at the door', 24, 1, 8000],
  ['just back at the door, still linked to the lamp in the garden', 60, 1, 8000],
  ['back from the garden, still linked to the lamp there', 60, 1, 1500],
])(
  '%s, with %i lamps: every press reaches its lamp soon, and nobody reads of a failure',
  async (walk, lamps, firstSeed, mostMs) => {
    for (let seed = firstSeed; seed < firstSeed + 5; seed++) {
      // A walk without a time counts as endless, so a press that never arrives cannot pass as a
      // quick one.
      const {ms = Number.POSITIVE_INFINITY, failures} = await live(walk, {lamps, seed});
      // The seed stands on both sides only to show up in a failure, and a time that is too long
      // appears there as its number.
      expect([seed, ms < mostMs ? 'soon' : ms, failures]).toEqual([seed, 'soon', []]);
    }
  },
);

test.each([8, 24, 60])(
  'a press on all of %i lamps also reaches those in the garden, which hear none in the house, and so does the next one',
  async (lamps) => {
    for (let seed = 1; seed <= 4; seed++) {
      const house = await openTwoHouses({lamps, seed});
      // The second level differs from the first, so lamps that merely keep the first one do not
      // count as done.
      for (const level of [40, 60]) {
        // All that remains beside the time has to be empty: no lamp undone, none shown offline, no
        // words to the user.
        const {ms, ...wrong} = await house.pressAllOver(level);
        expect([seed, ms < 9000 ? 'soon' : ms, wrong]).toEqual([seed, 'soon', {undone: 0, offline: 0, words: []}]);
      }
      // Each house is closed before the next one opens, so that nothing of it runs on into the
      // next seed.
      house.end();
    }
  },
);

test('nor are those in the garden left behind where they are many of 100 lamps', async () => {
  for (const seed of [2, 4, 9]) {
    const house = await openTwoHouses({lamps: 100, seed});
    // Only the time is checked here, with a wider limit than for fewer lamps.
    for (const level of [40, 60]) expect((await house.pressAllOver(level)).ms).toBeLessThan(20_000);
    house.end();
  }
});

test('a scene, which tells each lamp its own level, reaches lamps that are out of hearing of each other', async () => {
  for (let seed = 1; seed <= 4; seed++) {
    const house = await openTwoHouses({lamps: 12, seed});
    // The same measure as for a press on all, but a scene has to carry a level for each lamp.
    const {ms, ...wrong} = await house.playScene();
    expect([seed, ms < 8000 ? 'soon' : ms, wrong]).toEqual([seed, 'soon', {undone: 0, offline: 0, words: []}]);
    house.end();
  }
});

test('after presses on all of 60 lamps nobody reads of a failure, though their answers fill the air and a tenth is lost', async () => {
  for (let seed = 1; seed <= 4; seed++) {
    const house = await openHouse({lamps: 60, seed, lost: 0.1, outside: 0});
    const end = house.watch();
    await pass(20_000);
    // Not awaited, so the pauses here set the pace and not the end of the press.
    void house.pressAll(40);
    await pass(20_000);
    void house.pressAll(70);
    await pass(6000);
    // Comes only 6 s after the second press on all, when answers to that may still be arriving.
    await house.press(house.lampIn(3), true);
    expect([seed, house.shown]).toEqual([seed, []]);
    end();
    house.end();
  }
});

test('a lamp that has missed a press on all of 60 obeys within seconds, though its first answer is lost as well', async () => {
  const house = await openHouse({lamps: 60, seed: 1, outside: 0});
  const {building} = house;
  const end = house.watch();
  void house.pressAll(40);
  await pass(40_000);
  const times: number[] = [];
  for (const place of ROOMS) {
    const lamp = building.device(house.lampIn(place));
    // Each place has its own level, 80 for place 3, so the lamp cannot have it from an earlier
    // round.
    const level = 50 + 10 * place;
    // It hears those for all five kinds of lamps, each three times.
    building.order({kind: 'lost', of: vorentaPackets.VD_NODE_LEVELS_SET.opcode, mac: lamp.mac, times: 15});
    // The first question of each sort gets no answer either, so the lamp can be found out only by
    // asking again.
    for (const of of [meshOpcodes.G_ONOFF_GET, meshOpcodes.G_LEVEL_GET])
      building.order({kind: 'unanswered', of, mac: lamp.mac, times: 1});
    const start = Date.now();
    void house.pressAll(level);
    // The highest of its channels is compared, as not every lamp has the same number of them. A
    // lamp that stays behind ends the loop after 60 s and so fails the limit of 11 s.
    while (Math.max(...lamp.levels) !== level && Date.now() < start + 60_000) await pass(100);
    times.push(Date.now() - start);
    // Faults that were not used up would otherwise still hit this lamp in the next round.
    building.endFaults();
    await pass(20_000);
  }
  end();
  // The times that are too long are listed themselves, so a failure shows how long they were.
  expect([times.filter((ms) => ms > 11_000), house.shown]).toEqual([[], []]);
});

test('nor does one of 100 stay behind that says only after many others that it has missed the press', async () => {
  const house = await openHouse({lamps: 100, seed: 1, outside: 0});
  const {building} = house;
  void house.pressAll(40);
  await pass(60_000);
  const lamp = building.device(50);
  building.order({kind: 'lost', of: vorentaPackets.VD_NODE_LEVELS_SET.opcode, mac: lamp.mac, times: 15});
  // The answer comes 7.5 s late, so the phone must still act on news of a missed press after it
  // has dealt with many other lamps.
  building.order({kind: 'late', of: meshOpcodes.G_LEVEL_GET, mac: lamp.mac, ms: 7500, times: 1});
  void house.pressAll(70);
  await pass(30_000);
  expect([Math.max(...lamp.levels), house.shown]).toEqual([70, []]);
});

test('what others switch shows soon on a long list, though a fifth is lost and some lamps have no power', async () => {
  const house = await openHouse({lamps: 30, seed: 3, lost: 0.2, outside: 0});
  // Lamps without power cost questions that are never answered, which takes time from the others.
  for (const address of [2, 5, 6]) house.building.change(address, {isPowered: false});
  const end = house.watch();
  await pass(60_000);
  const times: number[] = [];
  for (let change = 0; change < 40; change++) {
    times.push(await timeOfNews(house));
    // Pauses of differing length keep the changes from always falling on the same point of the
    // phone's rounds.
    await pass(house.upTo(40_000));
  }
  end();
  // A single lamp may miss several questions in a row.
  times.sort((one, other) => one - other);
  // Of the 40 sorted times, 36 must be below 13 s and the slowest below 25 s.
  expect([times[35] < 13_000, times[39] < 25_000]).toEqual([true, true]);
});

test('what a hand on the wall switches shows soon, also while many lamps are still asked how a press has ended', async () => {
  const times: number[] = [];
  for (let seed = 1; seed <= 2; seed++) {
    const house = await openHouse({lamps: 60, seed, lost: 0.1, outside: 0});
    const end = house.watch();
    await pass(20_000);
    // Twelve levels with two seeds make 24 times, and the thirteenth in order is the one that
    // counts.
    for (let level = 20; level < 32; level++) {
      void house.pressAll(level);
      // Short enough that the next press on all comes soon after the change has shown.
      await pass(15_000);
      times.push(await timeOfNews(house));
    }
    end();
    house.end();
  }
  expect(times.sort((one, other) => one - other)[12]).toBeLessThan(11_000);
});

test('what another phone switches shows at once, as its commands are heard', async () => {
  const house = await openHouse({lamps: 30, seed: 3, outside: 0});
  const press = await openOther(house);
  const end = house.watch();
  await pass(60_000);
  for (let change = 0; change < 20; change++) {
    // Each of the twenty changes has to keep this limit, not just the middle one, since no packets
    // are lost here by default settings of the test.
    expect(await timeOfNews(house, press)).toBeLessThan(3000);
    await pass(house.upTo(20_000));
  }
  end();
});

test('what another phone tells all or a room shows at once, and a lamp that has missed it shows as it is soon', async () => {
  const house = await openHouse({lamps: 60, seed: 2, lost: 0.1, outside: 0});
  const press = await openOther(house);
  const end = house.watch();
  await pass(60_000);
  const times: number[] = [];
  for (let change = 0; change < 20; change++) {
    // Odd changes go to 0xffff, the mesh address of all nodes, and even ones to a room's group.
    // Change 0 tells group 0xc001 off at level 20, change 1 tells all on at 21.
    press(change % 2 ? 0xffff : 0xc001 + (change % ROOMS.length), change % 3 > 0, 20 + change);
    times.push(await timeOfRows(house));
  }
  // Of the twenty times, eleven must be below 2.5 s and eighteen below 15 s.
  times.sort((one, other) => one - other);
  // The messages for all kinds of lamps take more than a second to go out.
  expect([times[10] < 2500, times[17] < 15_000]).toEqual([true, true]);
  const {mac} = house.building.device(2);
  house.building.order({kind: 'lost', of: vorentaPackets.VD_NODE_LEVELS_SET.opcode, mac});
  press(0xffff, true, 90);
  await pass(1500);
  // Shows that the lamp has really missed the 90: 39 is from the last change above, number 19,
  // which went to all and switched on.
  expect(Math.max(...house.building.device(2).levels)).toBe(39);
  expect(await timeOfRows(house)).toBeLessThan(15_000);
  end();
});

test.each([
  ['another phone', false],
  ['a dimmer of another maker', true],
])('what %s dims shows soon too', async (_, isForeign) => {
  const house = await openHouse({lamps: 30, seed: 3, outside: 0});
  const press = await openOther(house, isForeign);
  const end = house.watch();
  // The lamp is on before the rounds start, so that each of them changes only the level.
  press(3, true);
  await pass(60_000);
  const times: number[] = [];
  // Nine levels, of which seven must show within 3 s.
  for (let level = 20; level < 29; level++) {
    press(3, true, level);
    const start = Date.now();
    // Gives up after 30 s, and such a round then counts with that time.
    while (house.node(3).l !== level && Date.now() < start + 30_000) await pass(100);
    times.push(Date.now() - start);
    await pass(house.upTo(20_000));
  }
  end();
  // A press that comes while the lamp is being asked waits for the next round.
  expect(times.sort((one, other) => one - other)[6]).toBeLessThan(3000);
});

test('a lamp without power that was pressed does not keep the others from showing what another phone switches', async () => {
  const house = await openHouse({lamps: 30, seed: 3, lost: 0.1, outside: 0});
  const press = await openOther(house);
  const end = house.watch();
  house.building.change(20, {isPowered: false});
  await pass(60_000);
  const times: number[] = [];
  // The middle one of the 35 times counts, the eighteenth in order.
  for (let change = 0; change < 35; change++) {
    // Pressed anew in each round, so the phone is waiting for this lamp whenever the other phone
    // switches something.
    house.switch(20, change % 2 === 0);
    await pass(1000);
    times.push(await timeOfNews(house, press));
    await pass(20_000);
  }
  end();
  // One answer or another is lost.
  expect(times.sort((one, other) => one - other)[17]).toBeLessThan(3000);
});

test('a row is right soon after its lamp is back, that was dimmed and has missed the next press', async () => {
  // Each seed has to keep the limit by itself; there is no middle value here that would hide a
  // slow one.
  for (let seed = 1; seed <= 5; seed++) expect(await timeOfTruth(seed)).toBeLessThan(5000);
});

test('after presses every 0.1 s all rows are right, and nobody reads of a failure, though a fifth is lost', async () => {
  const house = await openHouse({lamps: 12, seed: 5, lost: 0.2, outside: 0});
  const end = house.watch();
  // The second value has to be 0 after each burst, so rows may not be put right only by a later
  // one.
  for (let burst = 0; burst < 15; burst++) expect((await pressInHaste(house))[1]).toBe(0);
  expect(house.shown).toEqual([]);
  end();
});

test('rooms that are switched on one after the other shine soon, also the last one, and so does a lamp nobody knows of there', async () => {
  const house = await openHouse({lamps: 12, seed: 1, outside: 0});
  const {devices} = house.building.state;
  // Another phone has put it into a second room, where none has as many channels.
  const stranger = devices[8];
  // Copies the groups of another lamp into this one on the device only, so the phone has not been
  // told of them.
  Object.assign(stranger.membership?.groups ?? {}, {...devices[1].membership?.groups});
  const start = Date.now();
  for (const room of ['Floor 2', 'Floor 3', 'Floor 4']) {
    // Not awaited: the next room is pressed 400 ms later, while this one may still be in progress.
    void house.switchGroup(room, true);
    await pass(400);
  }
  // Indexes 0, 4 and 8 are left out, as their room is not switched. The stranger is number 8 and
  // is checked separately below.
  const isLit = () => devices.every((device, index) => index % 4 === 0 || device.isOn);
  while (!isLit() && Date.now() < start + 20_000) await pass(50);
  // The loop gives up only after 20 s, so this line is what sets the limit.
  expect(Date.now() - start).toBeLessThan(2500);
  // The stranger gets three seconds more, as it has more channels than the others in that room.
  await pass(3000);
  expect(stranger.isOn).toBe(true);
  house.end();
});

test('a lamp out of reach keeps nobody waiting for its room, and how the others are dimmed shows at once', async () => {
  const times: number[][] = [[], [], []];
  for (let seed = 1; seed <= 6; seed++) {
    const house = await openHouse({lamps: 12, seed, lost: 0.1});
    const end = house.watch();
    await pass(30_000);
    const start = Date.now();
    // Takes the time until the press itself ends, while the next line takes the time until the row
    // of lamp 5 is right.
    void house.dimGroup('Floor 1', 40).then(() => times[0].push(Date.now() - start));
    times[1].push(await timeOfRows(house, [5]));
    // Of this one nobody knows yet that it is gone.
    house.building.change(9, {isPowered: false});
    // The second press meets a lamp that has just lost its power, which the phone can find out
    // only by waiting in vain.
    void house.dimGroup('Floor 1', 70);
    times[2].push(await timeOfRows(house, [5]));
    // The user must still be told of lamp 1, though the others were not held up by it.
    expect(house.shown[0]).toMatchObject({text1: house.node(1).n, text2: 'Device offline'});
    end();
    house.end();
  }
  // Four of the six times in each list must be below 6 s. A press that never ended leaves its list
  // short, and a missing fourth entry fails too.
  for (const each of times) expect(each.sort((one, other) => one - other)[3]).toBeLessThan(6000);
});

test('whoever walks to the door is linked to the house, not to the lamp in the garden next to him', async () => {
  const times: number[] = [];
  for (let seed = 1; seed <= 6; seed++) {
    const walk = 'from a room to the door, with the lamp in the garden next to it';
    const {ms = Number.POSITIVE_INFINITY, failures} = await live(walk, {lamps: 12, seed});
    expect(failures).toEqual([]);
    times.push(ms);
  }
  // The slowest seed counts, and a walk without a time has entered the list as endless.
  expect(Math.max(...times)).toBeLessThan(5500);
});
