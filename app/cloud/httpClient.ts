import {soundAnswer, soundLongAnswer} from '../common/serverFields';
import {config} from '../configs/config';
import {http} from '../platform/http';
import type {FormField, HttpAnswer, HttpRequest} from '../platform/http/types';
import {sleepMs} from '../utils/timing';
import {early} from './early';
import {accepted, exchange, fromUs, Outdated, type Query, unread, withQuery} from './exchange';
import {needsKnownServer, untilKnown} from './knownServer';
import {session} from './session';

/** A file of the phone. */
type UploadedFile = Omit<Extract<FormField, {path: string}>, 'name'>;

const isFullUrl = (path: string) => /^https?:\/\//.test(path);

const {userInfoGET, appLoginPOST, networkListRequest, apiPath} = config.api;

/** Two endpoints have a second version. */
const apiPathOf = (method: string, path: string) =>
  (method === 'GET' && path.startsWith(userInfoGET.path)) || (method === 'POST' && path === appLoginPOST.path)
    ? '/api/v2'
    : apiPath;

/** Characters of an answer that a slow phone is busy with for longer than a finger waits. */
const LONG = 5000;

/** The screen may draw between the steps of a long answer, and before the store takes it. */
async function parse(answer: HttpAnswer) {
  const text = await (await accepted(answer)).text();
  if (text.length < LONG) return soundAnswer(JSON.parse(text));
  await sleepMs(0);
  const parsed = JSON.parse(text);
  await sleepMs(0);
  const sound = await soundLongAnswer(parsed);
  await sleepMs(0);
  return sound;
}

const always = () => true;

/** Rejects when the address of the server belongs to another one now. */
export const untilServerKnown = (): Promise<void> => untilKnown(() => ask('GET', networkListRequest.path, {}));

/**
 * A path is for the server and login in use, and the answer for nobody after them. A full address is the caller's choice,
 * who knows whether the answer still matters.
 */
export async function ask<T>(
  method: string,
  path: string,
  query?: Query | null,
  rest?: HttpRequest,
  {read = parse, timeoutMs}: {read?(answer: HttpAnswer): Promise<unknown>; timeoutMs?: number} = {},
): Promise<T> {
  const isFull = isFullUrl(path);
  const url = withQuery(isFull ? path : config.domain + apiPathOf(method, path) + path, query);
  const isWanted = isFull ? always : session();
  const known = method === 'GET' ? early.take(url) : early.forget();
  if (known) return known as Promise<T>;
  if (!isFull && needsKnownServer(method, path)) {
    await untilServerKnown();
    if (!isWanted()) throw new Outdated('Server or login have changed since');
  }
  return exchange(url, {...fromUs(url, method), ...rest}, read, {timeoutMs, isWanted}) as Promise<T>;
}

/** For a question that somebody is about to ask. A server that has to prove who it is first has enough to answer. */
export function askEarly(path: string, query: Query): void {
  if (needsKnownServer('GET', path)) return;
  early.keep(withQuery(config.domain + apiPathOf('GET', path) + path, query), ask('GET', path, query));
}

const formOf = (file: UploadedFile): FormField[] => [{name: 'file', ...file}];

/** Paths are those of the endpoint table, with their names replaced, or full addresses. */
export const httpClient = {
  get: <T = unknown>(path: string, query?: Query | null) => ask<T>('GET', path, query),
  post: <T = unknown>(path: string, body: object) => ask<T>('POST', path, null, {body: JSON.stringify(body)}),
  put: <T = unknown>(path: string, body: object) => ask<T>('PUT', path, null, {body: JSON.stringify(body)}),
  del: <T = unknown>(path: string, query?: Query | null, body?: object) =>
    ask<T>('DELETE', path, query, {body: body && JSON.stringify(body)}),
  uploadFormData: <T = unknown>(path: string, query: Query | null | undefined, file: UploadedFile) =>
    ask<T>('POST', path, query, {form: formOf(file)}),

  /** Runs in the background for as long as it takes. */
  upload(
    path: string,
    query: Query | null | undefined,
    file: UploadedFile,
    onProgress: (sent: number, total: number) => void,
    onLoad?: (text: string) => void,
    onError?: () => void,
  ): void {
    const url = withQuery(isFullUrl(path) ? path : config.domain + apiPath + path, query);
    http(url, {method: 'POST', form: formOf(file), onUploadProgress: onProgress})
      .then(accepted)
      .then((answer) => answer.text())
      .then(onLoad, () => onError?.());
  },

  /** For servers of others: they learn neither the token nor the language. */
  vendorGet: <T = unknown>(url: string, query?: Query | null): Promise<T> =>
    exchange(withQuery(url, query), {}, parse, {isWanted: always}),

  canOpenURL: (url: string): Promise<HttpAnswer> =>
    http(url).then(accepted, (cause) => {
      throw unread(cause);
    }),
};
