// Laser lights want to be started before they obey, and take their levels enciphered. Only where the setting asks for it.

import type {MeshModule} from '../../common/meshModule';
import {checkNodeIsLaserLight} from '../../common/nodeKinds';
import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {fromBase64} from '../../platform/base64';
import {normalize} from '../../utils/numbers';
import {getRandomBytes, quickCrypto} from '../../utils/quickCrypto';
import {say} from '../../utils/say';
import {sleepMs} from '../../utils/timing';
import {getNodeGenCfg} from './deviceInfo';
import {messageTo} from './messages';
import type {Road} from './roadChoice';

const START_LEVELS = [50, 50];
const START_MS = 2000;

interface Laser extends Road {
  node: MeshNode;
  meshModule: MeshModule;
}

async function start(laser: Laser): Promise<void> {
  const {node, meshModule} = laser;
  try {
    const {genCfg} = await getNodeGenCfg(laser);
    if (genCfg[0] !== 0) return;
    say('Starting up');
    meshModule.sendCommand(messageTo(node.a, 'VD_NODE_LEVELS_SET', {levels: START_LEVELS}));
    await sleepMs(START_MS);
  } catch {
    say('UnableToGetCurrentBrightnessValue');
  }
}

/** by address: whoever changes a light that starts up waits for the same start, so that the last change wins */
const starting = new Map<number, Promise<void>>();

export async function laserEnsureStart(laser: Laser): Promise<void> {
  const {node} = laser;
  if (!config.laserTT || !checkNodeIsLaserLight({node})) return;
  const started = starting.get(node.a) ?? start(laser).finally(() => starting.delete(node.a));
  starting.set(node.a, started);
  await started;
}

/** Two digits, from 00 to 99. */
export const laserTwo = (value: number): string => String(normalize(Math.trunc(value), 0, 99)).padStart(2, '0');

/** The first two levels as four digits, enciphered, and the vector behind them: 32 bytes. */
export async function laserRawDataTransArray([first = 0, second = 0]: readonly number[]): Promise<number[]> {
  const iv = getRandomBytes();
  const {ciphertext} = await quickCrypto({
    utf8text: laserTwo(first) + laserTwo(second),
    algorithm: 'aes-128-cbc',
    key: fromBase64(`${config.lkb1}${config.lkb2}==`),
    iv,
  });
  return [...ciphertext, ...iv];
}
