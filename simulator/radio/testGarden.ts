// For tests and benchmarks: an app that presses light strings over the radio of a garden, where every tenth packet is lost.

import {newGroupState} from '../../app/common/newGroup';
import type {MeshConfig, MeshGroup, ProgramList, ProgramPart} from '../../app/common/records';
import {pass, startStrings} from '../../app/effects/testStrings';
import {createControl} from '../../app/screens/scenes/Home/homeControl';
import {joinGroup} from '../../app/store/device/programParts';
import type {Building} from '../building/building';
import {createScenario} from '../building/scenarios';
import {createPhoneStack} from './phoneStack';

const LINK_MS = 20_000;
const LOST = 0.1;
const hedged = [1, 2, 3, 4];

/** A tenth of all packets, between the phone and the string next to it too. */
export function loseTenth(building: Building) {
  for (const of of ['air', 'pdu'] as const) building.order({kind: 'lost', of, chance: LOST});
}

export type Garden = Awaited<ReturnType<typeof openGarden>>;

interface Start {
  seed?: number;
  trouble?(building: Building): void;
  /** changes what the phone knows of its network */
  prepare?(mesh: MeshConfig): void;
  /** another phone that is in the garden already */
  beside?: {building: Building; stack: ReturnType<typeof createPhoneStack>};
}

const FIRST_PHONE = 100;

/** Ten strings: "Trees" has them all, "Hedge" the first four. */
export async function openGarden({seed = 1, trouble = loseTenth, prepare, beside}: Start = {}) {
  const state = beside?.building.state ?? createScenario('tenStrings').building;
  state.seed = seed;
  state.phone.connectMs = [1000, 2300];
  const app = await startStrings({
    scenario: 'tenStrings',
    state,
    prepare(mesh) {
      Object.assign(mesh, {meshAddressOfApp: FIRST_PHONE + Number(!!beside)});
      prepare?.(mesh);
    },
    stackIn: (building) => createPhoneStack(building, undefined, beside?.stack.radio),
  });
  await pass(LINK_MS);
  const hedge = {name: 'Hedge', group_address: 0xc005, ...newGroupState()} as MeshGroup;
  app.actions.saveMeshGroup(joinGroup(hedge, hedged, app.driver()));
  trouble(app.building);
  const control = createControl(app.store.getState);
  let meant: readonly number[] = [];
  const strings = Array.from({length: 10}, (_, index) => index + 1);
  return {
    ...app,
    control,
    strings,
    chosen: app.chosen,
    meant: () => meant,
    choose(name: string, address?: number) {
      meant = address === undefined ? (name === 'Hedge' ? hedged : strings) : [address];
      app.actions.selectMeshGroup(app.group(name));
      app.actions.selectMeshNode(address === undefined ? undefined : app.node(address));
    },
    /** A scene in which all of them do the same, or each what `more` says. */
    scene: (addresses: readonly number[], more: (address: number) => Partial<ProgramPart>): ProgramList => ({
      name: 'Evening',
      b_program_parts: addresses.map((a) => ({a, o: 1, h: 0, s: 100, b: 100, t: 100, m: 0, ...more(a)})),
    }),
    toasts: () => app.shown.map(({text1, text2}) => [text1, text2].filter(Boolean).join(': ')),
  };
}

/** ms after which each string is as it shall be; nothing for those that are not within `limitMs`. */
export async function timesUntil(strings: readonly number[], isDone: (address: number) => boolean, limitMs: number) {
  const times = new Map<number, number>();
  for (let ms = 0; ms <= limitMs && times.size < strings.length; ms += 10) {
    for (const address of strings) if (!times.has(address) && isDone(address)) times.set(address, ms);
    await pass(10);
  }
  return strings.map((address) => times.get(address));
}
