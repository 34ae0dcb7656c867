// What the home page sends. Every command is an order: the newest one for a lamp takes the place of those before it.

import type {MeshModule} from '../../../common/meshModule';
import type {MeshNode, ProgramList, ProgramPart} from '../../../common/records';
import {ordersOf} from '../../../mesh/orders';
import {command} from '../../../mesh/orders/command';
import type {StringWish} from '../../../mesh/orders/types';
import {withDriver} from '../../../runtime/untilDriver';
import type {Hsv} from '../../../shell/widgets/ColorPlane';
import type {MeshNodeOnline} from '../../../store/device/runtimeRecords';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {wholeHsv} from '../../../utils/colors';
import {debounced} from '../../../utils/debounced';
import {sayNotConnected} from '../../../utils/nextStep';
import {say} from '../../../utils/say';
import {modeColorIds} from '../shared/fixedModes';
import {orderOf, type Press, withUntold} from './press';
import {type Aim, type Target, targetIn} from './targets';

/**
 * How long the finger must rest before a colour goes out; each newer colour within this time
 * replaces the one before.
 */
const COLOR_QUIET_MS = 100;
/**
 * The scene number that goes with a plain colour in the wish for a string.
 */
const ONE_COLOR = 0;
/** Light strings count levels up to this. */
const MOST = 255;

/** Orders wait while the link is being made. */
const mayReach = (driver: MeshModule, connected: boolean) => connected || ordersOf(driver).isLinkDue();

/**
 * A lamp without a type gets -1. A driver without a `color` list counts as one whose lamps take no
 * colour.
 */
const takesColor = (driver: MeshModule, type = -1) => !!driver.color?.includes(type);

/**
 * From the driver's scale to that of the strings: with a maximum of 100, 50 becomes 127.5 and is
 * rounded to 128.
 */
const stringLevel = (driver: MeshModule, percent: number) => Math.round((percent * MOST) / driver.BRIGHTNESS_MAX);

/** Of one lamp in a scene. One that is off hears nothing more. */
function lampMessages(driver: MeshModule, part: ProgramPart, aim: Aim): (() => unknown)[] {
  const {type = -1} = aim;
  const value = part.o === 1 ? driver.NODE_STATUS_ON : driver.NODE_STATUS_OFF;
  // These types get power, brightness and colour temperature in one message, so none of the
  // separate ones below follow. It is sent for a lamp that is off too, with the power value for
  // off.
  if (driver.changeBriTmpPwr && driver.passthroughMode?.drusk?.includes(type)) {
    return [() => driver.changeBriTmpPwr?.({...aim, brightness: part.b, colorTemp: part.t, power: value})];
  }
  const power = () => driver.changePower({...aim, value, immediate: false});
  if (!part.o) return [power];
  const color = {hue: part.h, saturation: part.s, value: part.b};
  // Nothing is sent here: the functions are run later, in this order, with power first. Brightness
  // travels as `value` in the colour message, so a lamp that takes colour needs no message of its
  // own for it. Other lamps get the brightness message with hue -1, which stands for no colour.
  return [
    power,
    takesColor(driver, type)
      ? () => driver.changeColor({...aim, ...color})
      : () => driver.changeBrightness({...aim, ...color, hue: -1}),
    ...(driver.colorTemp?.includes(type) ? [() => driver.changeColorTemp({...aim, value: part.t})] : []),
    ...(driver.scene?.includes(type)
      ? [() => driver.changeScene({...aim, scene: part.m, ...color, colorIds: modeColorIds})]
      : []),
  ];
}

/**
 * The same part as a single wish, for strings. Brightness goes into the level alone and the value
 * of the effect stays at its maximum, so that the light is not dimmed twice. With a maximum of
 * 100, `b: 50` gives level 128 and value 100. A part that is off gives neither level nor effect,
 * so the string keeps what it had.
 */
function stringWish(driver: MeshModule, {o, h, s, b, m}: ProgramPart): StringWish {
  if (!o) return {isOn: false};
  const effect = {scene: m, hue: h, saturation: s, value: driver.BRIGHTNESS_MAX};
  return {level: stringLevel(driver, b), effect};
}

export function createControl(getState: () => RootState) {
  const deviceNow = () => getState().device;

  /** A press that waits for the driver means what was chosen then. */
  function aimed(press: (target: Target | undefined) => void): void {
    // Read before the wait, since the user may choose another group until the driver is there. The
    // rest of the state is read afterwards, so the nodes are those known by then.
    const {nodeSelected, meshGroupSelected} = deviceNow();
    withDriver(getState, () => {
      const state = getState();
      press(targetIn({...state, device: {...state.device, nodeSelected, meshGroupSelected}}));
    });
  }

  async function tell(driver: MeshModule, pressed: readonly Press[], group?: Aim): Promise<void> {
    // A new order replaces the one before it for the same lamp. Whatever that one has not yet
    // delivered is therefore joined to the new wish; otherwise a quick change of brightness could
    // lose the colour pressed just before. A press without a wish passes unchanged.
    const presses = pressed.map((press) => {
      const {node, wish} = press;
      return wish ? {...press, wish: withUntold(ordersOf(driver).untold(node.a), wish)} : press;
    });
    const {nodesFetched: all, device} = viewOf(getState());
    const nodes = presses.map(({node}) => node);
    // Somebody who is online without a MAC address and whose mesh address belongs to no known
    // node.
    const isStranger = ({macAddress, meshAddress}: MeshNodeOnline) =>
      !macAddress && !all.some(({a}) => a === meshAddress);
    const hasStrangers = device.meshOnline.some(isStranger);
    // `group` is there when all get the same press. A scene leaves it out, because each lamp has a
    // part of its own.
    await command(driver, orderOf(driver, presses, {all, hasStrangers, group}), nodes);
  }

  /** The driver, when it can be told something; otherwise the user reads why not. */
  function ready(): MeshModule | undefined {
    // Being connected is not required: a press is also accepted while a link is due, and its order
    // waits. Undefined means that the user has been told, so callers just return.
    const {connected, meshModule: driver} = deviceNow();
    if (driver && mayReach(driver, connected)) return driver;
    sayNotConnected();
    return undefined;
  }

  /** The same for all of them. */
  function order(
    target: Target | undefined,
    wish: ((driver: MeshModule) => StringWish) | undefined,
    message: (driver: MeshModule, aim: Aim) => unknown,
  ): void {
    const driver = ready();
    if (!driver || !target) return;
    // Each press carries both forms, the wish for strings and the messages for other lamps. The
    // nodes share them, since they do not depend on the node; the address comes in later with
    // `aim`.
    const press = {wish: wish?.(driver), messages: (aim: Aim) => [() => message(driver, aim)]};
    const presses = target.nodes.map((node) => ({node, ...press}));
    if (presses.length) void tell(driver, presses, target.group);
    else say('NoDeviceInThisGroup');
  }

  // The target is kept with the colour, so that choosing another group during the quiet time does
  // not send the colour there.
  let coloured: {target: Target | undefined; color: Hsv} | undefined;
  const sendColor = debounced(
    () => {
      if (!coloured) return;
      const color = wholeHsv(coloured.color);
      const effect = {scene: ONE_COLOR, ...color};
      order(
        coloured.target,
        () => ({effect}),
        (driver, aim) => driver.changeColor({...aim, ...color}),
      );
    },
    {quietMs: COLOR_QUIET_MS},
  );

  async function play({b_program_parts: parts}: ProgramList): Promise<void> {
    const driver = ready();
    if (!driver) return;
    const {nodesFetched} = viewOf(getState());
    // Parts whose lamp is no longer in the mesh are dropped. If none is left, the user reads the
    // same message as for an empty group.
    const presses = parts.flatMap((part): Press[] => {
      const node: MeshNode | undefined = nodesFetched.find(({a}) => a === part.a);
      const messages = (aim: Aim) => lampMessages(driver, part, aim);
      return node ? [{node, wish: stringWish(driver, part), messages}] : [];
    });
    // Awaited, unlike in `order`, so that the promise of `playProgram` lasts until the command is
    // done.
    if (presses.length) await tell(driver, presses);
    else say('NoDeviceInThisGroup');
  }

  return {
    changePower(isOn: boolean): void {
      aimed((target) =>
        order(
          target,
          () => ({isOn}),
          (driver, aim) => {
            const value = isOn ? driver.NODE_STATUS_ON : driver.NODE_STATUS_OFF;
            return driver.changePower({...aim, value, immediate: false});
          },
        ),
      );
    },

    /** Without a colour the lamps keep theirs. */
    changeBrightness(value: number, color?: Hsv): void {
      // Hue -1 stands for no colour. It is also what lamps that take no colour get below, even
      // when one was given.
      const {hue, saturation} = color ? wholeHsv(color) : {hue: -1, saturation: 0};
      aimed((target) =>
        order(
          target,
          (driver) => ({level: stringLevel(driver, value)}),
          (driver, aim) =>
            driver.changeBrightness({...aim, saturation, hue: takesColor(driver, aim.type) ? hue : -1, value}),
        ),
      );
    },

    // No wish is passed, so nothing about colour temperature is expressed for strings.
    changeColorTemp: (value: number): void =>
      aimed((target) => order(target, undefined, (driver, aim) => driver.changeColorTemp({...aim, value}))),

    /** Called for each colour that the finger passes; the one where it rests is sent. */
    changeColor(color: Hsv): void {
      // The target is worked out anew for each colour, so the last call decides both where and
      // what is sent.
      aimed((target) => {
        coloured = {target, color};
        sendColor();
      });
    },

    changeScene(scene: number, color: Hsv): void {
      const effect = {scene, ...wholeHsv(color)};
      aimed((target) =>
        order(
          target,
          () => ({effect}),
          (driver, aim) => driver.changeScene({...aim, ...effect, colorIds: modeColorIds}),
        ),
      );
    },

    /** Shows a scene. */
    playProgram: (program: ProgramList): Promise<void> =>
      new Promise((resolve) => withDriver(getState, () => resolve(play(program)))),

    end: sendColor.cancel,
  };
}
