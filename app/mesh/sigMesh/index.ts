import {meshStack} from '../../platform/meshStack';
import type {MeshStack} from '../../platform/meshStack/types';
import {Questions} from '../../utils/questions';
import {cadence} from './cadence';
import {CommandQueue} from './commandQueue';
import {commands} from './commands';
import {sigConstants} from './constants';
import {type Core, type SigDriver, startState} from './core';
import {effects} from './effects';
import {firmware} from './firmware';
import {lifecycle} from './lifecycle';
import {lightStringSettings} from './lightStringSettings';
import {lights} from './lights';
import {link} from './link';
import {membership} from './membership';
import {parseLightString} from './notifications';
import {schedule} from './schedule';

/** Settings that the stack itself keeps. */
const stackSettings = (stack: MeshStack) => ({
  get manuallyCheckSystemLocation() {
    return stack.getManuallyCheckSystemLocation();
  },
  set manuallyCheckSystemLocation(on) {
    stack.setManuallyCheckSystemLocation(on);
  },
  get manuallyRequestLocationPermissions() {
    return stack.getManuallyRequestLocationPermissions();
  },
  set manuallyRequestLocationPermissions(on) {
    stack.setManuallyRequestLocationPermissions(on);
  },
});

const members = (core: Core) => ({
  ...sigConstants,
  ...startState(),
  ...lifecycle(core),
  ...link(core),
  ...commands(core),
  ...lights(core),
  ...effects(core),
  ...cadence(core),
  ...membership(core),
  ...schedule(core),
  ...lightStringSettings(core),
  ...firmware(core),
  parseVendorResponse: parseLightString,
});

export function createSigMeshDriver(stack: MeshStack) {
  const settings = stackSettings(stack);
  const driver = settings as typeof settings & SigDriver;
  const core = {driver, stack, queue: new CommandQueue(), questions: new Questions()};
  const whole = Object.assign(settings, members(core)) satisfies SigDriver;
  return whole as typeof whole & SigDriver;
}

/** Drives Bluetooth SIG meshes through the chip maker's stack. */
export const ChipBtSig2 = createSigMeshDriver(meshStack);
