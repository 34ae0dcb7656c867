// For tests and benchmarks: an app that presses lamps over the radio of the building.

import {VorentaController} from '../../app/cloud/vorenta';
import {emptyProgramLists} from '../../app/common/newGroup';
import type {MeshConfig} from '../../app/common/records';
import {pass, startApp} from '../../app/runtime/testPhone';
import {joinGroup} from '../../app/store/device/programParts';
import type {Building, BuildingState} from '../building/building';
import {isNear, isThere} from '../building/device';
import {createScenario} from '../building/scenarios';
import {createPhoneStack} from './phoneStack';

const {changeGroupBrightness, changeGroupPower, changeNodeBrightness, changeNodePower} = VorentaController;
/**
 * How long openHome lets the app find its link before it gives up with an error.
 */
const QUIET_MS = 20_000;

const FIRST_PHONE = 0x7d00;

/** another phone that is there already */
export interface Beside {
  building: Building;
  /**
   * Its radio is handed to the new phone's stack too, so that both phones share one.
   */
  stack: ReturnType<typeof createPhoneStack>;
}

export type Home = Awaited<ReturnType<typeof openHome>>;

/** The same building for another phone, which is elsewhere in it. */
function forOwnPhone(building: Building): Building {
  // A copy, so that moving the second phone or switching off its Bluetooth leaves the first as it
  // is.
  const phone = {...building.state.phone};
  const isPhoneNear: Building['isPhoneNear'] = (device) => phone.place === undefined || isNear(phone, device);
  // Lamps and the rest of the state are still read from the shared building through the prototype;
  // just the phone is its own.
  return {
    ...building,
    state: Object.create(building.state, {phone: {value: phone, enumerable: true}}),
    // Changes the copy in place, because the state and both reach checks hold this same object.
    setPhone: (changes) => void Object.assign(phone, changes),
    isPhoneNear,
    isReachable: (device) => phone.bluetooth && phone.permission && isThere(device) && isPhoneNear(device),
  };
}

/** The phone knows who listens to which group. */
function setGroups(mesh: MeshConfig, {devices}: BuildingState): void {
  // Object keys are strings, so they become numbers to be comparable with group_address. Devices
  // without a membership are left out, and their nodes end up with no groups.
  const groupsOf = new Map(
    devices.flatMap(({membership}) =>
      membership ? [[membership.address, Object.keys(membership.groups).map(Number)]] : [],
    ),
  );
  mesh.b_virtual_screens = mesh.b_virtual_screens.map((node) => ({...node, g: groupsOf.get(node.a)}));
  mesh.b_screen_groups = mesh.b_screen_groups.map((group) => {
    if (group.is_all_group) return group;
    const members = [...groupsOf].flatMap(([address, groups]) => (groups.includes(group.group_address) ? address : []));
    return joinGroup({...group, b_program_lists: emptyProgramLists()}, members, undefined);
  });
}

/** An app that is linked to so many lamps. `setUp` puts them into other groups. */
export async function openHome(
  lamps: number,
  trouble: (building: Building) => void = () => undefined,
  {beside, setUp}: {beside?: Beside; setUp?(state: BuildingState): void} = {},
) {
  // Beside another phone this is the live state of its building, so cutting the list or running
  // setUp touches what the first phone sees as well. Give the same number of lamps for both.
  const state = beside?.building.state ?? createScenario('thousand').building;
  state.devices = state.devices.slice(0, lamps);
  // Has to come before the app starts, as setGroups reads the new memberships while the records
  // are prepared.
  setUp?.(state);
  const app = await startApp('thousand', {
    state,
    building: beside && forOwnPhone(beside.building),
    stackIn: (building) => createPhoneStack(building, undefined, beside?.stack.radio),
    prepare(mesh) {
      // Counts on addresses that run from 1 in the order of the devices: with 12 lamps, nodes 1 to
      // 12 stay.
      mesh.b_virtual_screens = mesh.b_virtual_screens.filter(({a}) => a <= lamps);
      if (setUp) setGroups(mesh, state);
      // Two phones need different source addresses, since mesh nodes drop messages whose sequence
      // number is not newer than the last from that source.
      if (beside) mesh.meshAddressOfApp = FIRST_PHONE;
    },
  });
  // Comes before the wait, so the link has to be made in spite of the trouble.
  trouble(app.building);
  await pass(QUIET_MS);
  if (!app.device().connected) throw new Error('There is no link.');
  const {home, node, mesh, stack} = app;
  function groupThat(isIt: (group: {name: string; is_all_group?: boolean}) => unknown) {
    const group = mesh().b_screen_groups.find(isIt);
    if (!group) throw new Error('There is no such group.');
    return group;
  }
  // The group is looked up at each press, so its records are those of that moment.
  const pressGroup = (isIt: Parameters<typeof groupThat>[0]) => (level: number) =>
    changeGroupBrightness({...home(), group: {...groupThat(isIt), onOff: 1, level}});
  return {
    ...app,
    press: (address: number, isOn: boolean) => changeNodePower({...home(), node: {...node(address), o: isOn ? 1 : 0}}),
    dim: (address: number, l: number) => changeNodeBrightness({...home(), node: {...node(address), o: 1, l}}),
    pressAll: pressGroup(({is_all_group}) => is_all_group),
    pressFloor: pressGroup(({name}) => name === 'Floor 3'),
    dimGroup: (wanted: string, level: number) => pressGroup(({name}) => name === wanted)(level),
    switchGroup: (wanted: string, isOn: boolean) =>
      changeGroupPower({...home(), group: {...groupThat(({name}) => name === wanted), onOff: isOn ? 1 : 0}}),
    /** how many go on the air meanwhile, the answers included */
    async packetsOf(press: () => unknown, ms: number) {
      const before = stack.packets();
      // Not awaited, since the press may need the time that the next line lets pass. Other traffic
      // in that time is counted too.
      void press();
      await pass(ms);
      return stack.packets() - before;
    },
  };
}

/** A fifth of all messages. */
export const lose = (building: Building) => building.order({kind: 'lost', of: 'air', chance: 0.2});

/** The far half of the lamps is behind an old relay. */
export function hideBehindRelay({state, setPhone}: Building) {
  const half = state.devices.length >> 1;
  for (const [index, device] of state.devices.entries()) device.place = index < half ? 0 : 2;
  // The last lamp of the near half becomes the relay. Of 9 lamps, the first 3 are at place 0, the
  // fourth at 1 and the other 5 at 2. It takes at least two lamps.
  state.devices[half - 1].place = 1;
  state.relayMs = 430;
  setPhone({place: -1});
}

/** ms until the work has ended */
export async function timeOf(work: Promise<unknown>): Promise<number> {
  const start = Date.now();
  let isOver = false;
  void work.then(() => {
    isOver = true;
  });
  // The result is a multiple of 10: work of 123 ms gives 130, and work that is already done gives
  // 10. The loop ends only when the work fulfils.
  while (!isOver) await pass(10);
  return Date.now() - start;
}
