/*
 * Runs the temperature and light commands against one faked lamp with two elements, once with an
 * answer to the range question and once without. Two commands go through the range lookup to a
 * recorded send, whose last entry shows element and kelvin.
 */
import {expect, test} from 'vitest';
import type {StackDevice} from '../../platform/meshStack/types';
import {buildComposition} from '../deviceCompositions';
import {NodeInfo} from '../nodeInfo';
import {meshOpcodes} from '../opcodes';
import {createLights, createTemperatures} from './lights';
import type {Question} from './speech';

/** As the standard has it: the temperature is set at the second element, and the first one tells its range. */
const LAMP = 5;
const composition = buildComposition({
  cid: 0x1234,
  pid: 1,
  version: '10',
  elements: [
    ['G_ONOFF_S', 'G_LEVEL_S', 'LIGHTNESS_S', 'LIGHT_CTL_S'],
    ['G_LEVEL_S', 'LIGHT_CTL_TEMP_S'],
  ],
});
const lamp = {
  meshAddress: LAMP,
  macAddress: '',
  elementCnt: 2,
  dhmKey: [],
  nodeInfo: NodeInfo.of(composition, LAMP, Array(16).fill(1)).toVCNodeInfo(),
} satisfies StackDevice;

// Half of the way from 2200 to 5000 adds 1400; the usual 2700 to 6500 adds 1900.
test.each([
  ['tells its range', true, 2200 + 1400],
  ['stays silent', false, 2700 + 1900],
])('a lamp that %s gets its colour temperature where it is set', async (_, isAnswering, kelvin) => {
  const devices = new Map([[LAMP, lamp]]);
  const sent: [number, number, number][] = [];
  const asked: number[] = [];
  const ask = async ({to, answerOpcode: opcode}: Question) => {
    asked.push(to);
    if (!isAnswering) throw new Error('no answer');
    return {opcode, meshAddress: to, params: [0, 2200 & 0xff, 2200 >> 8, 5000 & 0xff, 5000 >> 8]};
  };
  // The kelvin come low byte first; push gives the new length, so this resolves to true.
  const send = async (to: number, opcode: number, params: ArrayLike<number>) =>
    sent.push([to, opcode, params[0] + params[1] * 256]) > 0;
  const temperatures = createTemperatures({devices, ask, after: (ms, run) => setTimeout(run, ms)});
  const {changeColorTemp} = createLights({devices, send}, temperatures, () => 1);
  // Nothing is awaited in between: the second command finds the first one's question pending and
  // shares it.
  for (const percent of [0, 50]) changeColorTemp(LAMP, percent);
  await expect.poll(() => sent.at(-1)).toEqual([LAMP + 1, meshOpcodes.LIGHT_CTL_TEMP_SET, kelvin]);
  expect(asked).toEqual([LAMP]);
  // Element 6 lies within 5 to 6, so the range of lamp 5 counts.
  expect(temperatures.toPercent(temperatures.nodeOf(LAMP + 1), kelvin)).toBe(50);
});
