import {ServerFailure} from '../store/serverFailure';
import {say} from '../utils/say';
import {Outdated} from './exchange';

/**
 * The store shows by itself why a server refused a request, and what was asked for an earlier login concerns nobody.
 * Other failures are the caller's to tell.
 */
export const isToldByStore = (failure: unknown): boolean =>
  failure instanceof ServerFailure || failure instanceof Outdated;

/** A hotel, say, has answered with a page of its own. `about`: name of the lamp or group. */
export function tellUntold(failure: unknown, about?: string): void {
  if (!isToldByStore(failure)) say('NetworkLinkError', {isError: true, about});
}
