// For tests and benchmarks: a house with its lamps over four rooms and one in the garden, in which a phone is carried about.
// Its connections take as long as those of real phones.

import {lampOrder, levelsMessage} from '../../app/cloud/vorenta/levels';
import {meshOpcodes} from '../../app/mesh/opcodes';
import {ordersOf} from '../../app/mesh/orders';
import {vorentaPackets} from '../../app/mesh/packets/vorenta';
import {EVERYBODY} from '../../app/mesh/wakingBeacon';
import {pass} from '../../app/runtime/testPhone';
import {toWord} from '../building/answers/sig';
import type {Building} from '../building/building';
import type {Device} from '../building/device';
import {SUBSCRIBED_MODELS} from '../building/newDevice';
import {nextRandom} from '../building/random';
import {createPhoneStack} from './phoneStack';
import {type Beside, openHome} from './testHome';
import {KEYS, membersOf} from './testPhone';

/** Radio carries to the next one. */
export const ROOMS = [0, 1, 2, 3];
/** The lamp there hears none in the house, while a phone at the door hears both. */
const DOOR = -1;
const GARDEN = -2;
/** of a list that can be seen */
const ROWS = 8;
/** The phone has not missed the lamp of the other room yet. */
const JUST_LEFT_MS = 2000;
const FOLLOWED_MS = 30_000;
const LONGEST_MS = 120_000;
/** The stack of a phone tells a lamp no longer. */
const PRESS_MS = 5000;
const LOOK_MS = 50;
/** until a lamp that has obeyed has said so */
const NEWS_MS = 3000;
const LINK_MS = 20_000;
const OTHER_PHONE = 0x7e00;
const FIRST_GROUP = 0xc001;

interface Plan {
  lamps: number;
  seed: number;
  beside?: Beside;
  /** share of the messages that a lamp does not hear */
  lost?: number;
  /** how many of them hang in the garden */
  outside?: number;
  trouble?(building: Building): void;
}

export type House = Awaited<ReturnType<typeof openHouse>>;

export async function openHouse({lamps, seed, lost, outside = 1, trouble, beside}: Plan) {
  const state = {seed: seed * 7919};
  nextRandom(state);
  const upTo = (end: number) => Math.floor(nextRandom(state) * end);
  const oneOf = <T>(all: readonly T[]) => all[upTo(all.length)];
  function furnish(building: Building) {
    Object.assign(building.state, {seed});
    for (const [index, device] of building.state.devices.entries())
      device.place = index < outside ? GARDEN : ROOMS[index % ROOMS.length];
    building.setPhone({connectMs: [1000, 2300], place: oneOf(ROOMS)});
    if (lost) building.order({kind: 'lost', of: 'air', chance: lost});
    trouble?.(building);
  }
  const home = await openHome(lamps, beside ? undefined : furnish, {
    beside,
    setUp({devices}) {
      for (const [index, {membership}] of devices.entries())
        if (membership) membership.groups = {[FIRST_GROUP + (index % ROOMS.length)]: SUBSCRIBED_MODELS};
    },
  });
  const {building, go} = home;
  const {phone, devices} = building.state;
  const addressesIn = (place: number) =>
    devices.flatMap((device) => (device.place === place ? (device.membership?.address ?? []) : []));
  await pass(upTo(20_000));

  return {
    ...home,
    upTo,
    oneOf,
    /** one that hangs there, or in any room */
    lampIn: (place = oneOf(ROOMS)) => oneOf(addressesIn(place)),
    /** A page shows the first of its lamps. */
    watch: () => ordersOf(home.driver()).watch(Array.from({length: Math.min(lamps, ROWS)}, (_, row) => row + 1)),
    /** without a look at what comes of it */
    switch: home.press,
    walk: (place: number) => building.setPhone({place}),
    /** The phone is put into the pocket here, and taken out two or three rooms away. */
    async carry(ms: number) {
      go('background');
      await pass(ms - JUST_LEFT_MS);
      building.setPhone({place: oneOf(ROOMS.filter((room) => Math.abs(room - (phone.place ?? 0)) > 1))});
      await pass(JUST_LEFT_MS);
      go('active');
    },
    /**
     * Switches or dims the lamp. Gives the ms until it obeys for good, if it does, and what the user reads. The clock goes on
     * meanwhile: two at a time would stop it.
     */
    async press(address: number, isDimmed = false) {
      const level = 20 + upTo(60);
      const isOn = isDimmed || !building.device(address).isOn;
      const start = Date.now();
      const wordsBefore = home.shown.length;
      void (isDimmed ? home.dim(address, level) : home.press(address, isOn));
      let obeyedAt: number | undefined;
      while (Date.now() < start + FOLLOWED_MS) {
        await pass(LOOK_MS);
        const lamp = building.device(address);
        const isObeying = lamp.isOn === isOn && (!isDimmed || Math.max(...lamp.levels) === level);
        obeyedAt = isObeying ? (obeyedAt ?? Date.now()) : undefined;
      }
      return {
        ms: obeyedAt && obeyedAt - start,
        failures: home.shown
          .slice(wordsBefore)
          .flatMap(({text1, text2, props}) => (props?.infoType === 'error' ? `${text1}: ${text2}` : [])),
      };
    },
  };
}

/** Ways of a phone to a press. */
export const walks = {
  async 'out of the pocket in another room'(house: House) {
    await house.carry(10_000);
    return house.press(house.upTo(2) ? house.lampIn(house.building.state.phone.place) : house.lampIn());
  },
  async 'some seconds after it was taken out of the pocket'(house: House) {
    await house.carry(10_000);
    await pass(3000 + house.upTo(6000));
    return house.press(house.lampIn());
  },
  async 'back from the garden, still linked to the lamp there'(house: House) {
    house.walk(GARDEN);
    await pass(10_000 + house.upTo(50_000));
    house.walk(DOOR);
    await pass(20_000);
    return house.press(house.lampIn(), house.upTo(2) > 0);
  },
  async 'just back at the door, still linked to the lamp in the garden'(house: House) {
    house.walk(GARDEN);
    await pass(10_000 + house.upTo(50_000));
    house.walk(DOOR);
    await pass(house.upTo(8000));
    return house.press(house.lampIn(), house.upTo(2) > 0);
  },
  async 'from a room to the door, with the lamp in the garden next to it'(house: House) {
    house.walk(2);
    await pass(40_000);
    house.walk(DOOR);
    await pass(house.upTo(4000));
    return house.press(house.lampIn());
  },
  async 'pressed in vain from the garden, then again at the door'(house: House) {
    house.walk(GARDEN);
    await pass(20_000);
    const address = house.lampIn();
    await house.press(address);
    house.walk(DOOR);
    return house.press(address);
  },
};

/** What becomes of the last press of each such walk. */
export async function live(walk: keyof typeof walks, plan: Plan) {
  const house = await openHouse(plan);
  const end = house.watch();
  const outcome = await walks[walk](house);
  end();
  house.end();
  return outcome;
}

/** A house with a third of its lamps out of hearing of the others; the phone at the door hears both. */
export async function openTwoHouses(plan: Omit<Plan, 'outside'>) {
  const house = await openHouse({...plan, outside: Math.ceil(plan.lamps / 3)});
  const end = house.watch();
  house.walk(DOOR);
  await pass(40_000);
  const {devices} = house.building.state;
  const addressOf = ({membership}: Device) => membership?.address ?? 0;
  const isOffline = (device: Device) => !!house.online(addressOf(device))?.isSilent;

  return {
    ...house,
    end() {
      end();
      house.end();
    },
    /** Each lamp is told a level of its own, as in a scene. */
    playScene() {
      const driver = house.driver();
      const levelFor = (device: Device) => 20 + addressOf(device);
      const lamps = devices.map((device) => {
        const levels = device.levels.map(() => levelFor(device));
        return lampOrder(driver, levels, levelsMessage(addressOf(device), levels));
      });
      const order = {address: driver.defaultAllGroupAddress ?? 0, lamps, messages: lamps.map(({send}) => send)};
      return this.follow(ordersOf(driver).give(order), levelFor);
    },
    pressAllOver(level: number) {
      return this.follow(house.pressAll(level), () => level);
    },
    /**
     * All lamps are being told their level. Gives the ms until the last one obeys, and what the user sees that is not so: how many have yet to obey
     * when the press is said to be done, how many read offline after they have obeyed, and failures.
     */
    async follow(press: Promise<unknown>, levelFor: (device: Device) => number) {
      const start = Date.now();
      const wordsBefore = house.shown.length;
      const isLeft = (device: Device) => !device.isOn || Math.max(...device.levels) !== levelFor(device);
      let undone = 0;
      let ms: number | undefined;
      void press.then(() => {
        undone = devices.filter(isLeft).length;
      });
      const offline = new Set<Device>();
      while (Date.now() < start + FOLLOWED_MS || (!ms && Date.now() < start + LONGEST_MS)) {
        await pass(LOOK_MS);
        if (!ms && !devices.some(isLeft)) ms = Date.now() - start;
        if (ms && Date.now() > start + ms + NEWS_MS)
          for (const device of devices.filter(isOffline)) offline.add(device);
      }
      return {ms: ms ?? Number.POSITIVE_INFINITY, undone, offline: offline.size, words: house.shown.slice(wordsBefore)};
    },
  };
}

type Switch = (address: number, isOn: boolean, level?: number) => void;

/**
 * Gives how another phone in the house switches a lamp or a group, with the same messages as this one; or how a dimmer of another
 * maker does, whose messages tell this phone nothing of how the lamp is by now.
 */
export async function openOther({building, stack}: House, isForeign = false): Promise<Switch> {
  const other = createPhoneStack(building, undefined, stack.radio);
  other.doInit(...KEYS, OTHER_PHONE, membersOf(building), 1, 0, 1);
  building.startBeacon(EVERYBODY);
  await pass(100);
  other.autoConnect();
  await pass(LINK_MS);
  return (address, isOn, level = 100) => {
    if (isForeign) {
      // Signed, and counted, so that nobody takes it twice.
      const word = toWord(isOn ? level : 0) ^ 0x8000;
      other.sendCommand(meshOpcodes.G_LEVEL_SET_NOACK, address, [word & 0xff, word >> 8, 0], -1, 2, true);
      return;
    }
    const lamp = building.find(address);
    const lamps = lamp ? [lamp] : building.state.devices;
    for (const channels of new Set(lamps.map(({levels}) => levels.length))) {
      const levels = Array<number>(channels).fill(isOn ? level : 0);
      other.sendCommand(vorentaPackets.VD_NODE_LEVELS_SET.opcode, address, levels, -1, -1, true);
    }
  };
}

/**
 * ms from when somebody else has switched a lamp on view, at the lamp itself or however `press` does, until its row shows it.
 * 0 where bad air has kept the press from the lamp.
 */
export async function timeOfNews(
  house: House,
  press: Switch = (address, isOn) => house.building.change(address, {isOn}),
): Promise<number> {
  const lamp = house.oneOf(house.building.state.devices.slice(0, ROWS).filter(({isPowered}) => isPowered));
  const address = lamp.membership?.address ?? 0;
  const isOn = !lamp.isOn;
  const pressedAt = Date.now();
  press(address, isOn);
  while (lamp.isOn !== isOn && Date.now() < pressedAt + PRESS_MS) await pass(LOOK_MS);
  const start = Date.now();
  while (house.online(address)?.isOn !== lamp.isOn && Date.now() < start + LONGEST_MS) await pass(LOOK_MS);
  return Date.now() - start;
}

function isRowRight({building, online, node}: House, address: number): boolean {
  const {isOn, levels} = building.device(address);
  return !!online(address)?.isOn === isOn && (!isOn || node(address).l === Math.max(...levels));
}

/** ms until the rows of these lamps are right for good */
export async function timeOfRows(house: House, addresses = Array.from({length: ROWS}, (_, row) => row + 1)) {
  const start = Date.now();
  let rightAt = start;
  while (Date.now() < start + FOLLOWED_MS) {
    await pass(LOOK_MS);
    if (!addresses.every((address) => isRowRight(house, address))) rightAt = Date.now();
  }
  return rightAt - start;
}

/**
 * Somebody presses every 0.1 s, whatever lamp on view. Gives how many rows are wrong 5 s and 30 s later; those count whose
 * newest press is over.
 */
export async function pressInHaste(house: House): Promise<[number, number]> {
  const {dim, upTo} = house;
  const newest = new Map<number, object>();
  for (let left = 5 + upTo(26); left; left--) {
    const address = 1 + upTo(ROWS);
    const press = upTo(2) ? dim(address, 1 + upTo(100)) : house.switch(address, upTo(2) > 0);
    newest.set(address, press);
    void press.then(() => newest.get(address) === press && newest.delete(address));
    await pass(100);
  }
  const countWrong = () =>
    Array.from({length: ROWS}, (_, row) => row + 1).filter((row) => !newest.has(row) && !isRowRight(house, row)).length;
  await pass(5000);
  const soon = countWrong();
  await pass(25_000);
  return [soon, newest.size + countWrong()];
}

/** A lamp is dimmed, and gets out of reach for a moment as it is switched off. Gives the ms after which its row is right. */
export async function timeOfTruth(seed: number, lost?: number): Promise<number> {
  const house = await openHouse({
    lamps: 12,
    seed,
    lost,
    outside: 0,
    trouble({state}) {
      for (const device of state.devices) device.isOn = true;
    },
  });
  const {building} = house;
  const end = house.watch();
  await pass(20_000);
  const address = 1 + house.upTo(ROWS);
  void house.dim(address, 7);
  await pass(450);
  building.change(address, {isInReach: false});
  void house.switch(address, false);
  await pass(6000);
  building.change(address, {isInReach: true});
  const ms = await timeOfRows(house, [address]);
  end();
  house.end();
  return ms;
}
