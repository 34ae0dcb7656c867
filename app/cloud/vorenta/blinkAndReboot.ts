// Devices show where they are, and restart. Nobody confirms that, so the messages are repeated.

import type {MeshCommand, MeshModule} from '../../common/meshModule';
import {checkNodeIsLaserLight, denyBlink} from '../../common/nodeKinds';
import type {MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import {ordersOf} from '../../mesh/orders';
import {sleepMs} from '../../utils/timing';
import type {Actions} from '../actions';
import {tellUntold} from '../untoldFailure';
import {messageTo} from './messages';
import {goesByCloud, type Road, untilLinked} from './roadChoice';

const REPEAT_MS = 240;

/** Extra sends: nobody confirms these messages, but a large mesh has no air time to spare. */
export function getCommandMaxRetry({devicesLength}: {devicesLength: number}): number {
  if (devicesLength <= 10) return 3;
  if (devicesLength <= 30) return 2;
  return devicesLength <= 100 ? 1 : 0;
}

export async function sendCommand({meshModule, params}: {meshModule: MeshModule; params: MeshCommand}): Promise<true> {
  const repeats = getCommandMaxRetry({devicesLength: meshModule.devices?.length ?? 0});
  meshModule.sendCommand(params);
  for (let sent = 0; sent < repeats; sent++) {
    await sleepMs(REPEAT_MS);
    meshModule.sendCommand(params);
  }
  return true;
}

interface OfNode extends Road {
  actions: Actions;
  node: MeshNode;
  meshModule: MeshModule;
}

const LASER_PERIOD_MS = 6000;

let isBlinking = false;

/** Nothing for a device that cannot blink, and while another blink is being sent. */
export async function blink(request: OfNode): Promise<boolean | undefined> {
  const {actions, node, meshModule} = request;
  if (denyBlink({node})) return undefined;
  const period = checkNodeIsLaserLight({node}) ? LASER_PERIOD_MS : config.blinkPeriod;
  if (goesByCloud(request, node)) {
    actions.blinkNode({node, period, rejected: (failure) => tellUntold(failure, node.n)});
    return true;
  }
  if (isBlinking) return undefined;
  isBlinking = true;
  const {blinkDutyCycle: dutyCycle, blinkCount: count} = config;
  try {
    if (!(await untilLinked(request))) return false;
    return await sendCommand({meshModule, params: messageTo(node.a, 'VD_NODE_BLINK', {period, dutyCycle, count})});
  } finally {
    isBlinking = false;
  }
}

/** Gives the text that says why nothing was sent, for the caller to show. */
export async function reboot(request: OfNode): Promise<string | undefined> {
  const {actions, connected, node, meshModule} = request;
  if (goesByCloud(request, node)) actions.rebootNode({node});
  else if (!connected && !(await ordersOf(meshModule).untilLinked())) return t('NotConnect');
  else await sendCommand({meshModule, params: messageTo(node.a, 'VD_NODE_REBOOT', {})});
  return undefined;
}
