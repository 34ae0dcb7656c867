import {Outdated} from '../../../cloud/exchange';
import {HttpError} from '../../../cloud/httpClient';

/** For the log: what a server has answered stays out of it, as it may hold a token. */
export const whyFailed = (failure: unknown): string => {
  if (failure instanceof HttpError) return `${failure.res.status} ${failure.message}`;
  if (failure instanceof SyntaxError) return 'The answer is no JSON.';
  return failure instanceof Error ? failure.message : String(failure);
};

/**
 * The store shows by itself why a server refused a request, and what was asked for an earlier login concerns nobody.
 * Other failures are the caller's to tell.
 */
export const isToldByStore = (failure: unknown): boolean => failure instanceof HttpError || failure instanceof Outdated;
