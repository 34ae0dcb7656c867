// Every command to lamps, from the press to its end. A phone cannot hear whether a lamp has obeyed: it tells the lamp,
// asks it, and tells it again where it says otherwise, until it has obeyed, refused or been given up. From then on the
// word of the lamp counts, whoever has changed it.

import type {MeshModule} from '../../common/meshModule';
import {uptime} from '../../platform/uptime';
import {LOG} from '../../utils/log';
import {sleepMs} from '../../utils/timing';
import {underWay} from '../../utils/underWay';
import {lampsOnView} from '../lampsOnView';
import {meshOpcodes} from '../opcodes';
import {overAnyWay} from './anyWay';
import {createLamps, type Lamp} from './lamps';
import type {Order, Outcome, State} from './types';

/** until a silent lamp is asked again */
const AGAIN_MS = 500;
/** An order waits for a link as long as the phone may need to find a lamp and connect to it. */
const NO_LINK_MS = 15_000;
/** So long the phone may take a dead link for a living one. */
const DEAD_LINK_MS = 8000;
const LOOK_MS = 100;
/** Questions in a row that nobody has answered, the lamp next to the phone among the asked: its link is dead. */
const DEAF = 3;
/** after the last press: then all lamps are asked, as others may have changed them meanwhile */
const ROUNDS_MS = [1500, 3500, 6000];
/** A page shows lamps, which others may change: then they are asked this often. */
const WATCH_MS = 3500;
/** Of more lamps than this only those are asked that can be seen, as far as these are few. */
const FEW = 30;
const FEW_SEEN = 10;
/** One question to everybody takes less air time than so many to single lamps. */
const MANY = 3;
/** The answers of more lamps than this would fill the air for seconds. */
const CROWD = 100;

type Send = () => unknown;

interface Sending {
  messages: Send[];
  lamps: Lamp[];
}

interface Surroundings {
  /** addresses of all lights */
  lights(): readonly number[];
  /** what is known of the lamp from earlier starts */
  tellsLevel(address: number): boolean;
  learned(address: number, tellsLevel: boolean): void;
  /** Lamps that have not answered, however often they were asked. */
  missed(addresses: readonly number[]): void;
  link: {
    /** Without one, whether there may soon be one. */
    mayCome(): boolean;
    /** Looks for a lamp at once, and lets go of the one that there is. */
    renew(): void;
    /** address of the lamp that the phone is linked to, if it is one */
    next(): number | undefined;
  };
}

const nowhere: Surroundings = {
  lights: () => [],
  tellsLevel: () => false,
  learned: () => undefined,
  missed: () => undefined,
  link: {mayCome: () => false, renew: () => undefined, next: () => undefined},
};

type Orders = ReturnType<typeof createOrders>;

function createOrders(driver: MeshModule) {
  let {netKey} = driver;
  let surroundings = nowhere;
  let queue: Sending[] = [];
  /** What went out last to lamps that nobody asks, with its time. */
  let unasked: (Sending & {at: number})[] = [];
  /** for the next turn, if nothing else wants it */
  let echo: Send | undefined;
  /** The next question goes to everybody. */
  let isRound = false;
  let rounds: number[] = [];
  let watchedAt = 0;
  /** when the next message may go */
  let freeAt = 0;
  let unlinkedAt = 0;
  /** of the newest order */
  let givenAt = 0;
  /** Lamps have answered since the link was last given up for dead. */
  let isHeard = true;
  let heardLast: number | undefined;
  /** questions since then */
  let unanswered = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const lamps = createLamps({
    tellAgain: (lamp, {send}) => void queue.unshift({messages: [send], lamps: [lamp]}),
    tellsLevel: (address) => surroundings.tellsLevel(address),
    learned: (address, tellsLevel) => surroundings.learned(address, tellsLevel),
  });

  /** Of a crowd it is not noticed who stays silent. */
  function startRound(): void {
    const lights = surroundings.lights();
    isRound = lights.length > 0;
    if (lights.length <= CROWD) lights.forEach(lamps.doubt);
  }

  function watch(): void {
    const lights = surroundings.lights();
    const seen = new Set(lampsOnView.seen());
    const areFew = lights.length <= FEW;
    const watched = areFew ? lights : seen.size <= FEW_SEEN ? lights.filter((light) => seen.has(light)) : [];
    isRound = areFew && lights.length > 0;
    // Those that have been given up hear a question to all, and need not be asked one by one each time.
    for (const light of watched) if (!areFew || !lamps.isSilent(light)) lamps.doubt(light);
    watchedAt = uptime();
  }

  const nextWatch = () =>
    lampsOnView.isAny() && !driver.hasOnlineStatusNotify ? watchedAt + WATCH_MS : Number.POSITIVE_INFINITY;

  /** Of whom to ask the same, and where the question goes. */
  function choose(due: Lamp[]): [Lamp[], number] {
    const {defaultAllGroupAddress: all = 0, devices = []} = driver;
    if (isRound) return [due.filter(({said}) => !said.isOn), all];
    const [first] = due;
    const alike = due.filter(({said}) => said.isOn === first.said.isOn);
    const members = alike.filter(({group}) => group === first.group);
    // Groups listen for this one question alone; a lamp that stays silent may have missed its group.
    if (members.length > 1 && !first.asks && !first.said.isOn) return [members, first.group];
    return alike.length >= MANY && devices.length <= CROWD ? [alike, all] : [[first], first.address];
  }

  /** Out of reach, a link stays silent for seconds before the phone hears of its end. */
  function isLinkDead(): boolean {
    const next = surroundings.link.next() ?? heardLast;
    if (!unanswered || !isHeard || next === undefined) return false;
    lamps.doubt(next);
    return lamps.open().some(({address, asks, due}) => address === next && asks >= DEAF && due <= uptime());
  }

  function question(): Send | undefined {
    if (isLinkDead()) {
      isHeard = false;
      surroundings.link.renew();
      return undefined;
    }
    const due = lamps.due(surroundings.missed);
    if (!due.length && !isRound) return undefined;
    const [asked, meshAddress] = choose(due);
    isRound = false;
    unanswered++;
    for (const lamp of asked) {
      const isAlone = asked.length < MANY;
      Object.assign(lamp, {phase: 'asked', due: uptime() + AGAIN_MS, asks: lamp.asks + 1, isAlone});
    }
    const opcode = asked[0]?.said.isOn ? meshOpcodes.G_LEVEL_GET : meshOpcodes.G_ONOFF_GET;
    return () => driver.sendCommand({opcode, meshAddress, valueArray: []});
  }

  /** Presses go before questions. */
  function nextMessage(): Send | undefined {
    const again = echo;
    echo = undefined;
    queue = queue.filter((sending) => sending.lamps.some(lamps.isCurrent));
    const [sending] = queue;
    if (!sending) return again ?? question();
    const message = sending.messages.shift();
    if (message && driver.hasOnlineStatusNotify) {
      const at = uptime();
      unasked = [...unasked.filter((each) => each.at > at - DEAD_LINK_MS), {...sending, messages: [message], at}];
    }
    if (sending.messages.length) return message;
    queue.shift();
    for (const lamp of sending.lamps.filter(lamps.isCurrent)) {
      // Some lamps tell by themselves, and nobody asks a crowd.
      lamps.told(lamp, !driver.hasOnlineStatusNotify && sending.lamps.length <= CROWD);
      if (lamps.mayHaveMissed(lamp)) echo = message;
    }
    return message;
  }

  function turn(): void {
    followNetwork();
    if (!lamps.open().length) {
      if (rounds[0] <= uptime()) {
        rounds.shift();
        if (surroundings.lights().length <= CROWD) startRound();
      } else if (nextWatch() <= uptime()) watch();
    }
    const send = nextMessage();
    if (send) freeAt = uptime() + driver.DELAY_MS_COMMAND;
    try {
      send?.();
    } catch (error) {
      LOG.extend('MESH').error('A lamp could not be told:', error);
    }
    plan();
  }

  function plan(): void {
    clearTimeout(timer);
    const open = lamps.open().map(({due}) => due);
    if (unlinkedAt) {
      if (open.length) timer = setTimeout(() => end(), Math.max(unlinkedAt, givenAt) + NO_LINK_MS - uptime());
      return;
    }
    const isDue = queue.length || echo || isRound;
    const dueAt = isDue
      ? 0
      : open.length
        ? Math.min(...open)
        : Math.min(rounds[0] ?? Number.POSITIVE_INFINITY, nextWatch());
    if (dueAt === Number.POSITIVE_INFINITY) return;
    const ms = Math.max(freeAt, dueAt) - uptime();
    if (ms > 0) timer = setTimeout(turn, ms);
    else turn();
  }

  function end(toldEnd: Outcome = 'unlinked'): void {
    clearTimeout(timer);
    queue = [];
    unasked = [];
    rounds = [];
    echo = undefined;
    isRound = false;
    lamps.end(toldEnd);
  }

  /** Nothing that was meant for one network reaches the lamps of another. */
  function followNetwork(): void {
    if (driver.netKey === netKey) return;
    netKey = driver.netKey;
    lamps.forget();
    end();
  }

  return {
    /** Takes the place of all orders before it, as far as they are for the same lamps. Gives the end for each lamp. */
    give({address: group, lamps: ordered, messages}: Order): Promise<Outcome[]> {
      followNetwork();
      givenAt = uptime();
      if (unlinkedAt) surroundings.link.renew();
      const told: Lamp[] = [];
      const isOneOfMany = ordered.length >= MANY && (driver.devices ?? []).length > CROWD;
      const ends = ordered.map(
        (order) =>
          new Promise<Outcome>((end) => {
            told.push(lamps.watch(order.address, {phase: 'waiting', group, order, end, isOneOfMany}));
          }),
      );
      queue.push({messages: [...messages], lamps: told});
      rounds = driver.hasOnlineStatusNotify ? [] : ROUNDS_MS.map((ms) => uptime() + ms);
      plan();
      return Promise.all(ends);
    },

    /** Takes what a lamp says of itself, and gives what of it counts by now. */
    hear(address: number, state: State): State {
      followNetwork();
      isHeard = true;
      heardLast = address;
      unanswered = 0;
      const news = lamps.hear(address, state);
      plan();
      return news;
    },

    /** Learns the state of every light. */
    askAll(): void {
      if (unlinkedAt) surroundings.link.renew();
      startRound();
      plan();
    },

    /** For as long as a page shows lamps; `seen`: addresses of those that can be seen of a long list. Returns how to end it. */
    watch(seen?: readonly number[]): () => void {
      const end = lampsOnView.begin(seen);
      plan();
      return () => {
        end();
        plan();
      };
    },

    /** Without a link an order may be given all the same: it waits for one. */
    isLinkDue: (): boolean => surroundings.link.mayCome(),
    /** Somebody has pressed, and no lamp has answered him yet. */
    isAwaited: (): boolean => lamps.open().some(({order}) => order !== undefined),
    /** For what is no order, but needs the link as well. Gives whether it has come. */
    async untilLinked(): Promise<boolean> {
      const {mayCome, renew} = surroundings.link;
      if (!mayCome()) return false;
      if (unlinkedAt) renew();
      const noLongerWaits = underWay.begin();
      for (const end = uptime() + NO_LINK_MS; unlinkedAt && mayCome() && uptime() < end; ) await sleepMs(LOOK_MS);
      noLongerWaits();
      return !unlinkedAt;
    },

    setLinked(isLinked: boolean): void {
      if (isLinked === !unlinkedAt) return;
      if (isLinked && uptime() < unlinkedAt + NO_LINK_MS) {
        // The link was dead before it ended.
        queue.unshift(...unasked.filter(({at}) => at > unlinkedAt - DEAD_LINK_MS));
        unasked = [];
      }
      unlinkedAt = isLinked ? 0 : uptime();
      echo = undefined;
      lamps.askAgain();
      plan();
    },

    serve(given: Surroundings): void {
      surroundings = given;
    },
    end: () => end(),
    /** The app may end before the lamps have answered: then it would come back with their levels of before. */
    settle: lamps.settle,
    /** The app is away for longer. What it comes back to is news, and nothing that anybody has failed to do. */
    forget: () => end('overtaken'),
  };
}

function createWholeOrders(driver: MeshModule): Orders {
  const orders = createOrders(driver);
  return {...orders, give: overAnyWay(driver, orders.give)};
}

const all = new WeakMap<MeshModule, Orders>();

/** Each driver has its own. */
export function ordersOf(driver: MeshModule): Orders {
  const orders = all.get(driver) ?? createWholeOrders(driver);
  all.set(driver, orders);
  return orders;
}

/** The driver stops: whoever waits is told. */
export function endOrders(driver: MeshModule): void {
  all.get(driver)?.end();
  all.delete(driver);
}
