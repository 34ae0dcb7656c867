/*
 * Builds the driver of a mesh as one object out of groups of methods, each made by a factory that
 * receives the same core. Methods of one group reach those of another through the driver in that
 * core. Settings that the stack decides stay accessors, so a read asks the stack at that moment.
 */
import type {MeshStack} from '../../platform/meshStack/types';
import {Questions} from '../../utils/questions';
import {meshStack} from '../stack/chosen';
import {cadence} from './cadence';
import {CommandQueue} from './commandQueue';
import {sigConstants} from './constants';
import {type Core, type SigDriver, startState} from './core';
import {commands} from './driverCommands';
import {batchClaim, membership} from './driverMembership';
import {effects} from './effects';
import {firmware} from './firmware';
import {lifecycle} from './lifecycle';
import {lightStringSettings} from './lightStringSettings';
import {lights} from './lights';
import {link} from './link';
import {parseLightString} from './notifications';
import {schedule} from './schedule';

/** What the stack itself decides, at any time. */
const ofStack = ({stack, questions}: Pick<Core, 'stack' | 'questions'>) => ({
  get inTurn() {
    return stack.inTurn;
  },
  get messageMs() {
    return stack.messageMs;
  },
  get lineMs() {
    return stack.lineMs;
  },
  get reach() {
    return stack.reach;
  },
  get claimAllAtOnce() {
    return batchClaim({stack, questions});
  },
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
  const questions = new Questions();
  const settings = ofStack({stack, questions});
  // The cast runs ahead of the facts: at this point the object has only the settings of the stack.
  // A factory may keep the driver, but must read its other members later, inside its methods.
  const driver = settings as typeof settings & SigDriver;
  const core = {driver, stack, queue: new CommandQueue(() => stack.inTurn), questions};
  // Assigning into settings keeps the identity that core.driver already holds and leaves the
  // accessors alive, while a spread into a new object would freeze their values. A member named
  // like an accessor without a setter, such as inTurn, would make this throw.
  const whole = Object.assign(settings, members(core)) satisfies SigDriver;
  return whole as typeof whole & SigDriver;
}

/** Drives Bluetooth SIG meshes. */
export const ChipBtSig2 = createSigMeshDriver(meshStack);
