/*
 * Fills the interface with members that do nothing, and asks for no hidden headings.
 */
import type {Assistance} from './types';

const nothing = () => undefined;

export const assistance: Assistance = {beginsAtHeading: false, setLanguage: nothing, opened: nothing};
