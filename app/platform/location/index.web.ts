/*
 * In browsers location counts as on, and switching it on does nothing.
 */
import type {Location} from './types';

export const location: Location = {isOn: async () => true, switchOn: async () => undefined};
