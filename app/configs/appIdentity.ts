import {edition} from './editions.ts';

/** `name` is compared where editions differ in texts, effects or scan filters; the root component is registered under it. */
export const appIdentity = {name: edition.displayName, displayName: edition.displayName};
