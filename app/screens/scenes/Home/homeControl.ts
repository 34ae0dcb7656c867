// What the home page sends. Every command is an order: the newest one for a lamp takes the place of those before it.

import type {MeshModule} from '../../../common/meshModule';
import type {MeshNode, ProgramList, ProgramPart} from '../../../common/records';
import {isSilence} from '../../../mesh/driverFailure';
import {ordersOf} from '../../../mesh/orders';
import {command} from '../../../mesh/orders/command';
import type {Outcome} from '../../../mesh/orders/types';
import {isLightString} from '../../../mesh/sigMesh/lightStringNodes';
import {withDriver} from '../../../runtime/untilDriver';
import type {Hsv} from '../../../shell/widgets/ColorPlane';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {wholeHsv} from '../../../utils/colors';
import {debounced} from '../../../utils/debounced';
import {inFront} from '../../../utils/inFront';
import {say} from '../../../utils/say';
import {modeColorIds} from '../shared/fixedModes';
import {type Aim, aimAt, type Target, targetIn} from './targets';

const COLOR_QUIET_MS = 100;

type Send = (aim: Aim, isAlone: boolean) => unknown;

interface LampInRounds {
  address: number;
  isOn: boolean;
  rounds: (() => unknown)[][];
  /** Nobody has pressed anything else for it since. */
  isMeant(): boolean;
}

/** Orders wait while the link is being made. */
const mayReach = (driver: MeshModule, connected: boolean) => connected || ordersOf(driver).isLinkDue();

/** Whether the strings of a group have heard is not told to anybody. */
const unheard = (answer: Promise<unknown> | undefined) => void answer?.catch(() => undefined);

const heardBy = ({name}: Aim, answer: Promise<unknown> | undefined) =>
  void answer?.catch((failure) => {
    if (name && isSilence(failure)) say('DeviceOffline', {isError: true, about: name});
  });

const takesColor = (driver: MeshModule, type = -1) => !!driver.color?.includes(type);

/** Light strings count levels up to 255. */
const levelFor = (driver: MeshModule, type: number | undefined, percent: number) =>
  isLightString(driver, type) ? Math.round((percent * 255) / driver.BRIGHTNESS_MAX) : percent;

const toColor = ({h, s, b}: Pick<ProgramPart, 'h' | 's' | 'b'>) => ({hue: h, saturation: s, value: b});

export function createControl(getState: () => RootState) {
  const deviceNow = () => getState().device;
  /** what each lamp was last told for, by address */
  const newest = new Map<number, object>();

  /** A press that waits for the driver means what was chosen then. */
  function aimed(press: (target: Target | undefined) => void): void {
    const {nodeSelected, meshGroupSelected} = deviceNow();
    withDriver(getState, () => {
      const state = getState();
      press(targetIn({...state, device: {...state.device, nodeSelected, meshGroupSelected}}));
    });
  }

  /** `isOn` tells what the lamps are afterwards; absent: as they are. */
  function order(target: Target | undefined, aims: keyof Pick<Target, 'aims' | 'joint'>, send: Send, isOn?: boolean) {
    const {connected, meshModule: driver, meshOnline} = deviceNow();
    if (!driver || !mayReach(driver, connected)) return say('NotConnect');
    if (!target) return;
    if (!target.nodes.length) return say('DeviceOffline');
    for (const {a} of target.nodes) newest.set(a, target);
    const isShining = ({m}: MeshNode) => meshOnline.some((entry) => entry.macAddress === m && entry.isOn);
    const isAlone = target[aims].length === 1;
    const lamps = target.nodes.map((node) => ({
      address: node.a,
      isOn: isOn ?? isShining(node),
      send: () => send(aimAt(node), false),
    }));
    const messages = target[aims].map((aim) => () => send(aim, isAlone));
    void command(driver, {address: target[aims][0].meshAddress, lamps, messages}, target.nodes);
  }

  const driverNow = () => deviceNow().meshModule as MeshModule;
  let coloured: {target: Target | undefined; color: Hsv} | undefined;
  const sendColor = debounced(
    () => {
      if (!coloured) return;
      const {target, color} = coloured;
      order(target, 'aims', (aim) => driverNow().changeColor({...aim, ...wholeHsv(color)}), color.v > 0);
    },
    {quietMs: COLOR_QUIET_MS},
  );

  /** Of one lamp in a scene. One that is off hears nothing more. */
  function messagesOf(driver: MeshModule, node: MeshNode, part: ProgramPart): (() => unknown)[] {
    const aim = aimAt(node);
    const {type} = aim;
    const value = part.o === 1 ? driver.NODE_STATUS_ON : driver.NODE_STATUS_OFF;
    if (driver.changeBriTmpPwr && driver.passthroughMode?.drusk?.includes(type)) {
      return [() => driver.changeBriTmpPwr?.({...aim, brightness: part.b, colorTemp: part.t, power: value})];
    }
    const power = () => unheard(driver.changePower({...aim, meshAddresses: [node.a], value, immediate: false}));
    if (!part.o) return [power];
    const color = toColor(part);
    const dim = () => driver.changeBrightness({...aim, ...color, hue: -1, value: levelFor(driver, type, part.b)});
    const effect = {...aim, meshAddresses: [node.a], scene: part.m, ...color, colorIds: modeColorIds};
    // The effect gives light strings their colour, and switches them on.
    if (isLightString(driver, type)) {
      return [dim, () => unheard(driver.changeScene({...effect, value: driver.BRIGHTNESS_MAX}))];
    }
    return [
      power,
      takesColor(driver, type) ? () => driver.changeColor({...aim, ...color}) : dim,
      ...(driver.colorTemp?.includes(type) ? [() => driver.changeColorTemp({...aim, value: part.t})] : []),
      ...(driver.scene?.includes(type) ? [() => unheard(driver.changeScene(effect))] : []),
    ];
  }

  async function inRounds(driver: MeshModule, lamps: readonly LampInRounds[]): Promise<Outcome[]> {
    const outcomes = await Promise.all(
      lamps.map(async ({address, isOn, rounds: [messages]}) => {
        const send = () => {
          for (const message of messages) message();
        };
        const [outcome] = await ordersOf(driver).give({address, lamps: [{address, isOn, send}], messages});
        return outcome;
      }),
    );
    const left = lamps.filter((lamp, place) => lamp.rounds[1] && outcomes[place] === 'obeyed' && lamp.isMeant());
    const next = left.map((lamp) => ({...lamp, rounds: lamp.rounds.slice(1)}));
    return next.length ? [...outcomes, ...(await inRounds(driver, next))] : outcomes;
  }

  async function play({b_program_parts: parts}: ProgramList): Promise<void> {
    const {connected, meshModule: driver} = deviceNow();
    if (!driver || !mayReach(driver, connected)) return say('NotConnect');
    const {nodesFetched} = viewOf(getState());
    const orders = parts.flatMap((part) => {
      const node = nodesFetched.find(({a}) => a === part.a);
      if (!node) return [];
      const messages = messagesOf(driver, node, part);
      // No string takes a level while an effect begins, so that all of them are dimmed first.
      const rounds = isLightString(driver, node.t) ? messages.map((message) => [message]) : [messages];
      newest.set(node.a, parts);
      return {address: node.a, isOn: part.o === 1, rounds, isMeant: () => newest.get(node.a) === parts};
    });
    const [strings, others] = [true, false].map((isString) =>
      orders.filter(({rounds}) => rounds.length > 1 === isString),
    );
    const outcomes = await Promise.all([inRounds(driver, strings), inRounds(driver, others)]);
    if (outcomes.flat().includes('unlinked')) inFront.when(() => say('NotConnect'));
  }

  return {
    changePower(isOn: boolean): void {
      const send: Send = (aim, immediate) => {
        const driver = driverNow();
        const value = isOn ? driver.NODE_STATUS_ON : driver.NODE_STATUS_OFF;
        const parVer = driver.PAR_VER_useAddressesInsteadOfGroup;
        heardBy(aim, driver.changePower({...aim, value, immediate, ...(aim.meshAddresses && {parVer})}));
      };
      aimed((target) => order(target, 'joint', send, isOn));
    },

    /** Without a colour the lamps keep theirs. */
    changeBrightness(value: number, color?: Hsv): void {
      const {hue, saturation} = color ? wholeHsv(color) : {hue: -1, saturation: 0};
      const send: Send = (aim) => {
        const driver = driverNow();
        const target = {...aim, saturation, hue: takesColor(driver, aim.type) ? hue : -1};
        driver.changeBrightness({...target, value: levelFor(driver, aim.type, value)});
      };
      aimed((target) => order(target, 'aims', send));
    },

    changeColorTemp: (value: number): void =>
      aimed((target) => order(target, 'aims', (aim) => driverNow().changeColorTemp({...aim, value}))),

    /** Called for each colour that the finger passes; the one where it rests is sent. */
    changeColor(color: Hsv): void {
      aimed((target) => {
        coloured = {target, color};
        sendColor();
      });
    },

    changeScene(scene: number, color: Hsv): void {
      const effect = {scene, ...wholeHsv(color), colorIds: modeColorIds};
      const send: Send = (aim) => heardBy(aim, driverNow().changeScene({...aim, ...effect}));
      aimed((target) => order(target, 'joint', send, true));
    },

    /** Shows a scene, lamp by lamp. */
    playProgram: (program: ProgramList): Promise<void> =>
      new Promise((resolve) => withDriver(getState, () => resolve(play(program)))),

    end: sendColor.cancel,
  };
}
