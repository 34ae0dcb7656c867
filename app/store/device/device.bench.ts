/*
 * Prints how long the reducer and the check of a server answer take, at full size and at a tenth
 * of it, as medians of many runs. An entry of `works` builds one action per run, and the reducer
 * gets the state that the run before it left, so those runs depend on their order. The start from
 * storage and the check get freshly parsed input each time instead. Cost that grows in step with
 * the size shows as a factor near ten, quadratic cost as one near a hundred.
 */
import {test} from 'vitest';
import {newAllGroup} from '../../common/newGroup';
import {soundAnswer} from '../../common/serverFields';
import {putInUse} from '../../configs/inUse';
import type {Action} from '../action';
import {deviceReducer} from './index';
import {macOf, partsOf, sampleGroup, sampleMesh, sampleNode, sampleState} from './sampleMesh';
import type {DeviceState} from './state';

/**
 * An odd number, so that the median is one measured time, with 50 on either side.
 */
const RUNS = 101;
const NODES = 2000;
const GROUPS = 100;
/**
 * Reports name every 17th address from 1 on: the last is 99 * 17 + 1 = 1684, at a tenth 9 * 17 + 1
 * = 154, so all of them meet a node of the mesh.
 */
const REPORTS = 100;
const SCANNED = 300;
const LIGHTS = 5000;

/** A furnished mesh with everybody online; a tenth of it has a tenth of everything. */
function furnished(share: number): DeviceState {
  const addresses = Array.from({length: NODES * share}, (_, i) => i + 1);
  const groups = Array.from({length: GROUPS * share}, (_, i) => {
    // Of 100 groups, group 0 gets the addresses 100, 200 … 2000 and group 5 gets 5, 105 … 1905. At
    // a tenth, 200 addresses fall to 10 groups, so a group has 20 members at either size.
    const members = addresses.filter((a) => a % (GROUPS * share) === i);
    return sampleGroup(`Group ${i}`, {id: i + 1, group_address: 0xd001 + i}, ...members);
  });
  const all = {...newAllGroup(0xffff), b_program_lists: [{name: 'Scene0', b_program_parts: partsOf(...addresses)}]};
  const mesh = sampleMesh(1, {
    b_screen_groups: [all, ...groups],
    b_virtual_screens: addresses.toReversed().map((a) => sampleNode(a, {g: [0xd001 + (a % (GROUPS * share))]})),
  });
  const meshOnline = addresses.map((a) => ({macAddress: macOf(a), meshAddress: a, isOnline: true, isOn: true}));
  return sampleState([mesh], {meshOnline});
}

type Work = (share: number, run: number) => Pick<Action, 'type' | 'payload'> & {data?: unknown};

/** Every run changes something, as a report or command that says nothing new costs less. */
const works: Record<string, Work> = {
  'batch of 300 scan results': (share, run) => ({
    type: 'ADD_MESH_NODES_UNCLAIMED_BATCH',
    data: Array.from({length: SCANNED * share}, (_, i) => ({m: `${run}:${i}`, n: '', t: 7, p: {}})),
  }),
  'batch of 100 status reports': (share, run) => ({
    type: 'ADD_MESH_NODES_ONLINE',
    data: Array.from({length: REPORTS * share}, (_, i) => ({
      macAddress: macOf(i * 17 + 1),
      isOn: run % 2 === 0,
      temperature: `${run} ℃`,
      level: run % 100,
    })),
  }),
  'one light': (share, run) => ({
    type: 'CTRL_LIGHT',
    data: {lightId: 1000 + NODES * share * 0.5, onOff: run % 2, level: run % 100},
  }),
  'group list of 100 groups': (share, run) => ({
    type: 'UPDATE_MY_DISGROUP',
    payload: {
      data: {
        groups: Array.from({length: GROUPS * share}, (_, i) => ({
          id: i + 1,
          name: `Group ${i}`,
          level: run % 100,
          networks: [{networkId: 10, groupAddress: 0xd001 + i}],
          lights: Array.from({length: NODES / GROUPS}, (_, k) => {
            // Names the same members as `furnished`. For i = 0 the sum starts at 100, as there is
            // no address 0, and ends at 19 * 100 + 100 = 2000.
            const a = k * GROUPS * share + (i || GROUPS * share);
            return {light: {networkId: 10, macAddress: macOf(a), unicastAddress: a}};
          }),
        })),
      },
    },
  }),
};

const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1];

function timeOf(work: Work, share: number): number {
  let state = furnished(share);
  const times = Array.from({length: RUNS}, (_, run) => {
    // The action is built before the clock starts, so that only the reducer is measured.
    const {data, ...action} = work(share, run);
    const start = performance.now();
    const next = deviceReducer(state, {...action, meta: {data}} as Action);
    const time = performance.now() - start;
    // A reducer that hands back the same object took the short way out, and its time would say
    // nothing of the work.
    if (next === state) throw new Error(`${action.type} has changed nothing`);
    // Scans start anew, so that the list of finds does not grow with the runs.
    state = {...next, meshUnclaimed: []};
    return time;
  });
  return median(times);
}

/** The stored record as the storage gives it back, parsed. */
function timeOfStart(share: number): number {
  const {meshModule: _, ...stored} = furnished(share);
  const text = JSON.stringify(stored);
  const times = Array.from({length: RUNS}, () => {
    // Parsed anew for each run, so that nothing kept for the objects of an earlier run can shorten
    // the time.
    const payload = {device: JSON.parse(text)};
    const before = sampleState([]);
    const start = performance.now();
    deviceReducer(before, {type: 'GET_REDUCER_FROM_ASYNC_STORAGE', payload});
    return performance.now() - start;
  });
  return median(times);
}

/** An answer of the server, as it comes in. */
function timeOfCheck(share: number): number {
  const lights = Array.from({length: LIGHTS * share}, (_, i) => ({
    id: i + 1,
    sn: macOf(i).replaceAll(':', ''),
    name: `Lamp ${i}`,
    macAddress: macOf(i),
    unicastAddress: `0x${i.toString(16)}`,
    nodeInfo: 'ab'.repeat(100),
    status: 'online',
    failureMode: [0, 0],
    staticInfo: {version: [{type: 'BASE', model: 'QM_T7_D1LX'}]},
    dynamicInfo: {voltage: [24, 24], current: [0.1, 0.1]},
    onOff: true,
    level: 50,
    levels: [50, 50],
    chnCfg: {chn: [50, 50], chnMaxLimit: [100, 100], chnSumLimit: 200},
    transitionTime: null,
  }));
  const text = JSON.stringify({success: true, data: {lights}});
  const times = Array.from({length: RUNS}, () => {
    const answer = JSON.parse(text);
    const start = performance.now();
    // A sound answer has to come back as the same object; anything else would mean that the time
    // includes mending.
    if (soundAnswer(answer) !== answer) throw new Error('The answer was mended.');
    return performance.now() - start;
  });
  return median(times);
}

// Asynchronous, for the runner calls a plain function more than once.
async function print() {
  putInUse({domain: 'https://server.example', loginName: 'ann'});
  const line = (name: string, full: number, tenth: number) =>
    console.log(`${name}: ${full.toFixed(3)} ms, at a tenth of the size ${tenth.toFixed(3)} ms`);
  for (const [name, work] of Object.entries(works)) line(name, timeOf(work, 1), timeOf(work, 0.1));
  line('start state from storage', timeOfStart(1), timeOfStart(0.1));
  line('check of an answer with 5,000 lights', timeOfCheck(1), timeOfCheck(0.1));
}

test('device slice with 2,000 nodes and 100 groups', print);
