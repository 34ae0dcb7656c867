import {isVorenta} from '../../../configs/project';
import {genericMessages} from '../../../mesh/genericMessages';
import {sayNotConnected} from '../../../utils/nextStep';
import type {ListContext} from '../list/context';
import type {ListedNode} from '../list/types';
import {changeBusPower, isOnBus} from './busPower';

/** What a press on a row does where nothing else is asked for: the node shows itself. */
export function changePowerOffOn({view}: ListContext, {a}: ListedNode): void {
  const {connected, meshModule} = view().device;
  if (!isVorenta() && connected && a) meshModule?.remind({meshAddress: a});
}

/** Switches nodes; each message has another number, 0 to 255, so that none counts as a repetition. */
export function createPower(context: ListContext) {
  let tid = 0;

  return async function changePower(node: ListedNode, on: 0 | 1): Promise<void> {
    if (isOnBus(node)) return changeBusPower(context, node, on === 1);
    if (!(await context.untilLinked())) return sayNotConnected();
    const {meshModule: driver} = context.view().device;
    const {a: meshAddress, t: type} = node;
    if (!driver || meshAddress === undefined) return;
    const value = on ? driver.NODE_STATUS_ON : driver.NODE_STATUS_OFF;
    if (isVorenta()) {
      driver.sendCommand({
        opcode: genericMessages.G_ONOFF_SET_NOACK[0],
        meshAddress,
        valueArray: [value, tid],
        tidPosition: 1,
        immediate: true,
      });
      tid = (tid + 1) & 0xff;
      return;
    }
    // Light strings answer; nobody waits for it.
    driver.changePower({meshAddress, value, type})?.catch(() => undefined);
  };
}
