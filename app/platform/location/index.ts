import {device} from '../device';
import {phoneRadio} from '../phoneRadio';
import type {Location} from './types';

const NOT_NEEDED_SINCE = 31;

export const location: Location = {
  isOn: async () => device.facts.apiLevel >= NOT_NEEDED_SINCE || !phoneRadio || phoneRadio.isLocationOn(),
  async switchOn() {
    await phoneRadio?.askForLocation();
  },
};
