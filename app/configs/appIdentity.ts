import {edition} from './editions.ts';

/** Texts, effects and scanned strings are chosen by `name`; the root component is registered under it. */
export const appIdentity = Object.freeze({name: edition.displayName, displayName: edition.displayName});
