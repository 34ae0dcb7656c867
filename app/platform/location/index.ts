/*
 * Answers whether location is on: from API level 31, or without `phoneSystem`, it says true
 * without asking the phone.
 */
import {device} from '../device';
import {phoneSystem} from '../phoneSystem';
import type {Location} from './types';

const NOT_NEEDED_SINCE = 31;

export const location: Location = {
  isOn: async () => device.facts.apiLevel >= NOT_NEEDED_SINCE || !phoneSystem || phoneSystem.isLocationOn(),
  async switchOn() {
    await phoneSystem?.askForLocation();
  },
};
