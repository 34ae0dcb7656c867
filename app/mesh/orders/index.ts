// Every command to lamps, from the press to its end. A phone cannot hear whether a lamp has obeyed: it tells the lamp,
// asks it, and tells it again where it says otherwise, until it has obeyed, refused or been given up. From then on the
// word of the lamp counts, whoever has changed it. `life.ts` has the steps in a table.

import type {MeshModule} from '../../common/meshModule';
import type {OtherPress} from '../../platform/meshStack/types';
import {uptime} from '../../platform/uptime';
import {sleepWhile} from '../../utils/timing';
import {underWay} from '../../utils/underWay';
import {lampsOnView, type Room} from '../lampsOnView';
import {createAnswers} from './answers';
import {createAnyWay} from './anyWay';
import {canAsk} from './canAsk';
import {createHearing} from './hearing';
import type {Lamp} from './lamp';
import {createLamps} from './lamps';
import {letGoOfSilent, settle} from './letGo';
import {createLevelTrust, type KnownLevels} from './levelTrust';
import {createLinkCheck} from './linkCheck';
import {createOutbox} from './outbox';
import {CROWD, createQuestions} from './questions';
import {createTurns} from './turns';
import type {Order, Outcome, State, StringWish} from './types';
import {createWatch} from './watch';

/** An order waits for a link as long as the phone may need to find a lamp and connect to it. */
const NO_LINK_MS = 15_000;
/** While a device is claimed an order waits for its turn: as long as the longest claim, as the control shows it all the time. */
const TURN_MS = 60_000;
const LOOK_MS = 100;
/** Others repeat what they tell light strings for about so long. */
const OTHERS_SPEAK_MS = 800;
/** Two presses within this time are one at the same time: so late a phone may have its turn, and be heard by the other one. */
const TOGETHER_MS = 300;
/** After so long a phone is heard to have pressed again, and is not only late. */
const INSIST_MS = 1200;
/** Of more lamps than this the rest is asked so long after those on view. */
const MANY = 10;
const REST_MS = 3000;

interface Surroundings extends KnownLevels {
  /** addresses of all lights */
  lights(): readonly number[];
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
  tellsLevel: () => undefined,
  learned: () => undefined,
  isMixed: () => false,
  missed: () => undefined,
  link: {mayCome: () => false, renew: () => undefined, next: () => undefined},
};

/** A claim mostly leaves the phone its link: then lamps obey at once, and are asked when their turn comes. */
const sayAhead = (message: () => unknown): void =>
  void Promise.resolve()
    .then(message)
    .catch(() => undefined);

type Orders = ReturnType<typeof createOrders>;

function createOrders(driver: MeshModule) {
  let {netKey} = driver;
  let surroundings = nowhere;
  /** how many wait for what becomes of a press, or for a link */
  let waiting = 0;
  /** when everybody is to be asked, unless somebody waits: the answers of many would hold up his */
  let roundAt = Number.POSITIVE_INFINITY;
  /** since when there is no link; 0 while there is one */
  let unlinkedAt = 0;
  /** address of the node at the other end */
  let speaker: number | undefined;
  /** the one at the end of the last link: where it is silent now, it is rather gone than behind a slow lamp */
  let lastSpeaker: number | undefined;
  /** when any lamp was heard last */
  let heardAt = 0;
  /** when the newest order was given */
  let givenAt = 0;
  /** A claim has the radio, and gives it back before the next one. */
  let isTurnDue = false;
  /** when it was given back last */
  let turnAt = 0;
  let giveUp: ReturnType<typeof setTimeout> | undefined;

  /** orders that somebody waits for */
  const given = new Set<Pick<Order, 'later'> & {told: readonly Lamp[]}>();

  const patienceMs = () => (isTurnDue ? TURN_MS : NO_LINK_MS);

  const hearing = createHearing((address) => driver.messageMs?.(address === lastSpeaker ? undefined : address) ?? 0);
  const trust = createLevelTrust(() => surroundings);
  const lamps = createLamps({
    trust,
    hearing,
    lineMs: () => driver.lineMs?.() ?? 0,
    tellAgain: (lamp, {send}) => outbox.putFirst({messages: [send], lamps: [lamp]}),
  });
  const watch = createWatch({lights: () => surroundings.lights(), strain: hearing.strain});
  const outbox = createOutbox(
    driver,
    lamps,
    (told) => anyWay.areManySought(told),
    () => plan(),
  );
  const answers = createAnswers({lamps, trust, hearing, surprised: watch.lookAgain, confirmed: watch.confirmed});
  const nearest = () => surroundings.link.next();
  const link = createLinkCheck({lamps, nearest});
  const anyWay = createAnyWay({driver, lamps, hearing, nearest, over: () => plan()});
  /** Whoever is only out of hearing for now is not said to be offline, unless somebody has pressed it in vain. */
  const missed = (addresses: readonly number[]) =>
    surroundings.missed(addresses.filter((address) => lamps.get(address)?.order || !anyWay.isBeyond(address)));
  const {isSought, isLeft} = anyWay;
  const isWaited = () => waiting > 0;
  const questions = createQuestions({driver, lamps, answers, hearing, nearest, isWaited, isSought, isLeft, missed});
  const turns = createTurns(driver, nextMessage, plan);

  function startRound(): void {
    roundAt = Number.POSITIVE_INFINITY;
    const lights = surroundings.lights();
    // The answers of many would hold up whoever presses meanwhile: they are asked one by one.
    if (lights.length && (lights.length <= MANY || lights.length > CROWD)) questions.askAll();
    watch.askedAll();
    // Of a crowd it is not noticed who stays silent.
    if (lights.length <= CROWD) lights.forEach(lamps.doubt);
  }

  function look(): void {
    const isTogether = watch.isTogether();
    if (isTogether) questions.askAll();
    for (const {address, lights} of watch.next()) {
      // Those that have been given up hear a question to all, and need not be asked one by one each time.
      const heard = lights.filter((light) => !lamps.isSilent(light));
      if (isTogether) heard.forEach(lamps.doubt);
      else for (const light of heard.length > 1 ? heard : lights) lamps.look(light, address, lights.length);
    }
  }

  /** When somebody who looks at lamps wants to know how they are. Presses come first. */
  const lookAt = () => (driver.hasOnlineStatusNotify || lamps.isPressed() ? Number.POSITIVE_INFINITY : watch.dueAt());

  const roundDueAt = () => (waiting ? Number.POSITIVE_INFINITY : roundAt);

  /** Presses go before questions. */
  function nextMessage(): (() => unknown) | undefined {
    followNetwork();
    const order = outbox.next();
    if (order) return order;
    if (link.isDead()) {
      surroundings.link.renew();
      return undefined;
    }
    anyWay.look();
    if (roundDueAt() <= uptime()) startRound();
    if (lookAt() <= uptime()) look();
    return questions.next();
  }

  function plan(): void {
    clearTimeout(giveUp);
    const open = lamps.open();
    if (unlinkedAt) {
      turns.stop();
      const endAt = Math.max(unlinkedAt, givenAt, turnAt) + patienceMs();
      if (open.length) giveUp = setTimeout(end, endAt - uptime());
      return;
    }
    turns.takeAt(!outbox.isEmpty() ? 0 : Math.min(questions.dueAt(), lookAt(), roundDueAt()));
  }

  function end(why: Parameters<typeof lamps.end>[0] = 'no link'): void {
    turns.stop();
    outbox.clear();
    questions.drop();
    roundAt = Number.POSITIVE_INFINITY;
    lamps.end(why);
  }

  const askAfterOthers = (address: number) => lamps.askIn(lamps.ask(address), OTHERS_SPEAK_MS);

  /** Nothing that was meant for one network reaches the lamps of another. */
  function followNetwork(): void {
    if (driver.netKey === netKey) return;
    netKey = driver.netKey;
    trust.forget();
    end('user leaves');
  }

  async function whileWaited<T>(work: () => Promise<T>): Promise<T> {
    waiting++;
    try {
      return await work();
    } finally {
      waiting--;
      plan();
    }
  }

  return {
    /** Takes the place of all orders before it, as far as they are for the same lamps. Gives the end for each lamp. */
    async give({address: group, lamps: ordered, messages, forUnknown, later: tellLater}: Order): Promise<Outcome[]> {
      followNetwork();
      givenAt = uptime();
      if (unlinkedAt) surroundings.link.renew();
      const silent = ordered.flatMap(({address}) => (lamps.isSilent(address) ? address : []));
      const told: Lamp[] = [];
      const company = ordered.length;
      const ends = ordered.map(
        (order) => new Promise<Outcome>((learn) => void told.push(lamps.order(order, {group, company}, learn))),
      );
      const later = (late: Outcome[]) => tellLater?.(lamps.asOfNow(told, late));
      const order = {told, later};
      given.add(order);
      outbox.put({messages, forUnknown, lamps: told, later});
      const isGone = ({address}: Lamp) => silent.includes(address);
      // A single lamp without power keeps nobody waiting.
      if (!unlinkedAt && !anyWay.pressed(told, silent) && silent.length)
        void Promise.all(ends.filter((_, place) => !isGone(told[place])))
          .then(() => letGoOfSilent(told, told.filter(isGone)))
          .then(later);
      if (isTurnDue && unlinkedAt && canAsk(driver)) messages.forEach(sayAhead);
      plan();
      const ended = await whileWaited(() => Promise.all(ends)).finally(() => given.delete(order));
      const outcomes = lamps.asOfNow(told, ended);
      for (const [place, {address}] of ordered.entries()) if (outcomes[place] === 'silent') watch.failed(address);
      plan();
      return outcomes;
    },

    /** Takes what a lamp says of itself, and gives what of it counts by now. */
    hear(address: number, state: State): State {
      followNetwork();
      heardAt = uptime();
      link.heard(address);
      anyWay.heard(address);
      watch.heard(address);
      outbox.heard();
      const news = answers.hear(address, state);
      hearing.answered(address);
      plan();
      return news;
    },

    /** Somebody was heard whom nobody asks. */
    hearAnybody: () => outbox.heard(),

    /** Learns the state of every light, of many those on view first: whoever has just come presses one of them. */
    askAll(): void {
      if (unlinkedAt) surroundings.link.renew();
      const areMany = surroundings.lights().length > MANY;
      if (areMany) watch.beginAnew();
      roundAt = uptime() + (areMany ? REST_MS : 0);
      plan();
    },

    /** For as long as a page shows lamps; `seen`: what can be seen of a long list. Returns how to end it. */
    watch(seen?: readonly (number | Room)[]): () => void {
      const end = lampsOnView.begin(seen);
      watch.opened();
      plan();
      return () => {
        end();
        plan();
      };
    },

    /** Without a link an order may be given all the same: it waits for one. */
    isLinkDue: (): boolean => surroundings.link.mayCome(),
    /** Whoever waits for a claim reads of that already. */
    isLookingForLink: (): boolean => !!unlinkedAt && !isTurnDue,
    /** What a light string is still to be told, or may have missed: over a dead link, or as it was told only once. */
    untold(address: number): StringWish | undefined {
      const {stage = 'known', order, toldAt = 0, state} = lamps.get(address) ?? {};
      const isInDoubt = toldAt >= heardAt || (order?.again && state?.isOn === undefined);
      return stage === 'waiting' || (stage !== 'known' && isInDoubt) ? order?.wish : undefined;
    },
    lateOrder: lamps.lateOrder,
    /** Somebody has pressed, and not all lamps have answered him yet. */
    isAwaited: () => lamps.isPressed() || lamps.isFollowed() || waiting > 0,
    /** For what is no order, but needs the link as well. Gives whether it has come. */
    async untilLinked(): Promise<boolean> {
      const {mayCome, renew} = surroundings.link;
      if (!mayCome()) return false;
      if (unlinkedAt) renew();
      const noLongerWaits = underWay.begin();
      await whileWaited(() => sleepWhile(() => !!unlinkedAt && mayCome(), patienceMs(), LOOK_MS));
      noLongerWaits();
      return !unlinkedAt;
    },

    /** `through`: address of the node at the other end. Another one takes its place at times without an end in between. */
    setLinked(isLinked: boolean, through?: number): void {
      followNetwork();
      if (isLinked === !unlinkedAt && (!isLinked || through === speaker)) return;
      const isChange = isLinked && !unlinkedAt;
      const endedAt = unlinkedAt || uptime();
      const told = isLinked && uptime() < endedAt + NO_LINK_MS ? outbox.sayAgain(endedAt) : undefined;
      if (isLinked) link.begin();
      anyWay.linked(isChange);
      lastSpeaker = speaker ?? lastSpeaker;
      speaker = through;
      unlinkedAt = isLinked ? 0 : uptime();
      outbox.dropEchoes();
      if (isLinked) lamps.startAnew((lamp) => !!told?.has(lamp), isChange);
      if (isChange) outbox.tellSought();
      plan();
    },

    /** To be called when a claim takes the radio. Whoever presses meanwhile waits for what is returned: then it is free. */
    awaitTurn(): () => void {
      isTurnDue = true;
      plan();
      return () => {
        isTurnDue = false;
        turnAt = uptime();
        plan();
      };
    },

    /** Somebody else has switched or dimmed these lamps: told again, they would undo that. */
    overruled(addresses: readonly number[], isDimming = false): void {
      // Whoever dims several may be linked to one of them, whose level cannot be heard here: none is told its level again.
      if (isDimming && addresses.length)
        for (const {tells, order} of lamps.open())
          if (tells && order?.wish) order.wish = {...order.wish, level: undefined};
      for (const address of addresses) {
        const order = lamps.toldOrder(address);
        const isUndone = order && !!order.isDimming === isDimming;
        // Nobody can ask how brightly a string shines.
        const isNews = !isDimming && lampsOnView.isAny() && lamps.isKnown(address);
        if (isUndone || isNews) askAfterOthers(address);
      }
      plan();
    },

    /**
     * Somebody else has told this lamp or group something: whoever looks at it sees soon what has come of it. `overruled`: those
     * that may do otherwise now. The last press holds, as both phones would go on against each other. Where both have pressed
     * at the same time, both fall silent; then the one with the higher address says it again as a new press, and the other one
     * gives way. Should it hear none, it says its own.
     */
    toldByOthers(
      address: number,
      overruled: readonly number[] = [],
      {since, isHigher, isSame}: OtherPress = {since: uptime(), isHigher: true},
    ): void {
      const open = overruled
        .flatMap((each) => lamps.get(each) ?? [])
        .filter((lamp) => lamps.isOrdered(lamp.address) && !(isSame && lamp.group === address));
      // A single lamp cannot end mixed.
      const isTie = (lamp: Lamp) => (!isHigher || lamp.company > 1) && Math.abs(since - lamp.since) < TOGETHER_MS;
      // What the other one has yet to say of an older press may undo this one: he tells the lamps in another turn.
      const isUndone = (lamp: Lamp) => since < lamp.since && lamp.group !== address;
      const held = open.filter((lamp) => isTie(lamp) || isUndone(lamp));
      for (const lamp of open) if (since >= lamp.since && !held.includes(lamp)) askAfterOthers(lamp.address);
      outbox.insist(held, isHigher ? 2 * INSIST_MS : INSIST_MS);
      lamps.outdate(overruled);
      watch.toldByOthers(address);
      plan();
    },

    isOrdered: lamps.isOrdered,
    follow: lamps.follow,
    overhear: answers.overhear,

    /** Somebody else in this phone asks it: what it says from now on is no late answer to what it was asked here. */
    askedBeside(address: number): void {
      if (lamps.isKnown(address)) hearing.end(address);
      hearing.askedBeside(address);
    },

    /** It is a member no more: what it was told is no failure. */
    left(address: number): void {
      const lamp = lamps.get(address);
      if (lamp) lamps.happen(lamp, 'lamp leaves');
      plan();
    },

    serve(given: Surroundings): void {
      surroundings = given;
    },
    /** There is no link, and whoever waits is told. */
    end: () => end(),
    /** The app may end before the lamps have answered: then it would come back with their levels of before. */
    settle(): void {
      for (const {told, later} of given) void settle(told).then(later);
    },
    /** The app is away for longer, or the mesh is left. */
    forget: () => end('user leaves'),
  };
}

const all = new WeakMap<MeshModule, Orders>();

/** Each driver has its own. */
export function ordersOf(driver: MeshModule): Orders {
  const orders = all.get(driver) ?? createOrders(driver);
  all.set(driver, orders);
  return orders;
}

/** The driver stops: whoever still waits for a message to go out is told. */
export function endOrders(driver: MeshModule): void {
  const orders = all.get(driver);
  orders?.forget();
  // Else the end of a press would go on with the questions to lamps on view.
  orders?.setLinked(false);
  all.delete(driver);
}
