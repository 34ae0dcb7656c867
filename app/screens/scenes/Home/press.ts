// What goes out when somebody presses: light strings hear in one message what is the same for them, lamps their own.

import type {MeshModule} from '../../../common/meshModule';
import type {MeshNode} from '../../../common/records';
import type {LampOrder, Order, StringWish} from '../../../mesh/orders/types';
import {isLightString} from '../../../mesh/sigMesh/lightStringNodes';
import {modeColorIds} from '../shared/fixedModes';
import {type Aim, aimAt} from './targets';

type Send = () => unknown;

export interface Press {
  node: MeshNode;
  /** absent where strings are told like lamps */
  wish?: StringWish;
  /** for what is no string */
  messages(aim: Aim): Send[];
}

/** Strings are told several times, which takes so long: whoever asks them sooner is in the way. */
const TOLD_MS = {power: 500, others: 1500};

/**
 * The next press takes the place of the order before, of which some may not have gone out yet, or into a dead link: as far as
 * it stands, it is told together with the new one.
 */
export function withUntold(older: StringWish = {}, newer: StringWish): StringWish {
  const isNew = newer.effect || newer.isOn === false;
  return {...(isNew ? {level: older.level} : older), ...newer};
}

/** Those that shall do the same, in the order in which they are told. */
function alike<T>(presses: readonly Press[], partOf: (wish: StringWish) => T | undefined): [T, MeshNode[]][] {
  const found = new Map<string, [T, MeshNode[]]>();
  for (const {node, wish = {}} of presses) {
    const part = partOf(wish);
    if (part === undefined) continue;
    const key = JSON.stringify(part);
    const [, nodes] = found.get(key) ?? [part, []];
    found.set(key, [part, [...nodes, node]]);
  }
  return [...found.values()];
}

/** `strings`: all that there are. Where all are meant, nobody needs to be named. Absent: who is told again is named. */
function stringMessages(driver: MeshModule, presses: readonly Press[], strings = Number.POSITIVE_INFINITY): Send[] {
  const isAgain = strings === Number.POSITIVE_INFINITY;
  const addressesOf = (nodes: readonly MeshNode[]) => (nodes.length < strings ? nodes.map(({a}) => a) : []);
  const {defaultAllGroupAddress: meshAddress = 0} = driver;
  return [
    ...alike(presses, ({level}) => level).map(
      ([level, nodes]) =>
        () =>
          driver.tellStrings?.({addresses: addressesOf(nodes), level, isAgain}),
    ),
    ...alike(presses, ({effect}) => effect).map(([effect, nodes]) => {
      const aim = {...aimAt(nodes[0]), meshAddress, meshAddresses: addressesOf(nodes)};
      return () => driver.changeScene({...aim, ...effect, colorIds: modeColorIds});
    }),
    ...alike(presses, ({isOn, effect}) => (effect ? undefined : isOn)).map(
      ([isOn, nodes]) =>
        () =>
          driver.tellStrings?.({addresses: addressesOf(nodes), isOn, isAgain}),
    ),
  ];
}

/**
 * `all`: the nodes of the mesh. `hasStrangers`: members that only another phone knows were heard, and are not meant. `group`:
 * where lamps can be told together.
 */
export function orderOf(
  driver: MeshModule,
  presses: readonly Press[],
  {all, hasStrangers = false, group}: {all: readonly MeshNode[]; hasStrangers?: boolean; group?: Aim},
): Order {
  const isString = ({node, wish}: Press) => !!wish && isLightString(driver, node.t);
  const strings = presses.filter(isString);
  const others = presses.filter((press) => !isString(press));
  const count = all.filter(({t}) => isLightString(driver, t)).length + Number(hasStrangers);
  const together = group && !strings.length ? others.slice(0, 1).map(({messages}) => messages(group)) : undefined;
  const each = together ?? others.map(({node, messages}) => messages(aimAt(node)));
  const sendAll = (messages: readonly Send[]) => () => {
    for (const message of messages) message();
  };
  const switching = (isOn: boolean) => (addresses: readonly number[]) =>
    driver.tellStrings?.({addresses: addresses.length < count ? addresses : [], isOn, isAgain: true});
  const [switchOn, switchOff] = [switching(true), switching(false)];
  const lamps = presses.map((press): LampOrder => {
    const {node, wish = {}} = press;
    // Nobody knows whether a string counts as on that shows black.
    const lamp = {address: node.a, isOn: wish.effect ? wish.effect.value > 0 || undefined : wish.isOn};
    if (!isString(press)) return {...lamp, send: sendAll(press.messages(aimAt(node)))};
    const isBlind = !!wish.effect || wish.level !== undefined;
    const isDimming = isBlind && !wish.effect && wish.isOn === undefined;
    // Where messages are held up, questions are too many: the answer to the switch itself has to do.
    const again = isBlind || !driver.messageMs?.() ? undefined : wish.isOn ? switchOn : switchOff;
    const transitionMs = isBlind ? TOLD_MS.others : TOLD_MS.power;
    // One more may be there than this phone knows: it is named. Another phone may have dimmed it since.
    const send = () => sendAll(stringMessages(driver, [{...press, wish: order.wish}]))();
    const order: LampOrder = {...lamp, wish, isBlind, isDimming, again, transitionMs, send};
    return order;
  });
  const address = presses.length > 1 ? (driver.defaultAllGroupAddress ?? 0) : presses[0].node.a;
  return {address, lamps, messages: [...stringMessages(driver, strings, count), ...each.flat()]};
}
