// One exchange with a server, from the headers to the read answer. It ends exactly once.

import {config} from '../configs/config';
import {http} from '../platform/http';
import {NoAnswer} from '../platform/http/noAnswer';
import type {HttpAnswer, HttpRequest} from '../platform/http/types';
import {ServerFailure, serverFailure} from '../store/serverFailure';
import {eventEmitter} from '../utils/eventEmitter';
import {authorizationFor, session} from './session';

/** The answer belongs to a server or login that is no longer in use; nobody is told of it, nor of its failure. */
export class Outdated extends Error {
  name = 'Outdated';
}

export type Query = Record<string, unknown>;

/** Fields without a value are left out, and a list gives one pair for each of its entries. */
export function withQuery(url: string, query?: Query | null): string {
  if (!query) return url;
  const pairs = Object.entries(query).flatMap(([name, value]) =>
    (Array.isArray(value) ? value : [value])
      .filter((one) => one !== undefined)
      .map((one) => `${encodeURIComponent(name)}=${encodeURIComponent(one ?? '')}`),
  );
  return `${url}?${pairs.join('&')}`;
}

/** Who asks, in which language, and that both sides speak JSON. */
export const fromUs = (url: string, method: string): HttpRequest => ({
  method,
  headers: {
    ...(method !== 'GET' && {Accept: 'application/json', 'Content-Type': 'application/json'}),
    ...authorizationFor(url),
    'Accept-Language': config.locale,
  },
  cookies: true,
});

export const isSuccess = ({status}: Pick<HttpAnswer, 'status'>) => status >= 200 && status < 300;

/** The answer, if the server has done what was asked. */
export async function accepted(answer: HttpAnswer): Promise<HttpAnswer> {
  if (isSuccess(answer)) return answer;
  throw new ServerFailure({status: answer.status, body: await answer.text().catch(() => undefined)});
}

/** For whoever does not care why there is nothing to read. */
export const unread = (cause: unknown) => new ServerFailure({cause});

/**
 * Sends the request and gives what `read` makes of the answer; both must be done within the time. `isWanted` tells
 * whether anybody still waits when they are.
 */
export async function exchange<T>(
  url: string,
  request: HttpRequest,
  read: (answer: HttpAnswer) => T | Promise<T>,
  {timeoutMs = 10_000, isWanted = session()} = {},
): Promise<T> {
  const ending = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeOut = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      reject(new ServerFailure({isTimeout: true}));
      ending.abort();
    }, timeoutMs);
  });
  try {
    const result = await Promise.race([http(url, {...request, signal: ending.signal}).then(read), timeOut]);
    if (isWanted()) return result;
  } catch (failure) {
    if (isWanted()) {
      const isOurs = !!request.headers?.Authorization;
      if (isOurs && serverFailure(failure).status === 403) eventEmitter.emit('ServerForbids', undefined);
      throw failure instanceof NoAnswer ? unread(failure) : failure;
    }
  } finally {
    clearTimeout(timer);
  }
  throw new Outdated('Server or login have changed since');
}
