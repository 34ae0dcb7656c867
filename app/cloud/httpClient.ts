import {soundAnswer} from '../common/serverFields';
import {config} from '../configs/config';
import {http} from '../platform/http';
import type {FormField, HttpAnswer, HttpRequest} from '../platform/http/types';
import {exchange, fromUs, Outdated, type Query, withQuery} from './exchange';
import {session} from './session';

/** Network trouble, please check the network settings. */
const NO_ANSWER = '网络出现问题，请检查网络配置';

/** A request that was refused, or that got no answer: `res` then has the status 404 and no text to read. */
export class HttpError extends Error {
  readonly type = 'http';
  constructor(
    readonly res: Pick<HttpAnswer, 'status' | 'statusText'> & Partial<HttpAnswer>,
    cause?: unknown,
  ) {
    super(res.statusText, {cause});
  }
}

/** A file of the phone. */
export type UploadedFile = Omit<Extract<FormField, {path: string}>, 'name'>;

const isFullUrl = (path: string) => /^https?:\/\//.test(path);

const {userInfoGET, appLoginPOST, apiPath} = config.api;

/** Two endpoints have a second version. */
const apiPathOf = (method: string, path: string) =>
  (method === 'GET' && path.startsWith(userInfoGET.path)) || (method === 'POST' && path === appLoginPOST.path)
    ? '/api/v2'
    : apiPath;

const isSuccess = ({status}: HttpAnswer) => status >= 200 && status < 300;

function refuseFailure(answer: HttpAnswer): HttpAnswer {
  if (isSuccess(answer)) return answer;
  // A body can be read once, and both the toast and the control that failed want its text.
  let body: Promise<string> | undefined;
  const text = () => {
    body ??= answer.text();
    return body;
  };
  throw new HttpError({...answer, text});
}

const parse = async (answer: HttpAnswer) => soundAnswer(JSON.parse(await refuseFailure(answer).text()));

function explain(failure: unknown): unknown {
  if (failure instanceof HttpError || failure instanceof Outdated || failure instanceof SyntaxError) return failure;
  const statusText = (failure as {statusText?: string} | null)?.statusText || NO_ANSWER;
  return new HttpError({status: 404, statusText}, failure);
}

const always = () => true;

/**
 * A path is for the server and login in use, and the answer for nobody after them. A full address is the caller's choice,
 * who knows whether the answer still matters.
 */
async function ask<T>(method: string, path: string, query?: Query | null, rest?: HttpRequest): Promise<T> {
  const isFull = isFullUrl(path);
  const url = withQuery(isFull ? path : config.domain + apiPathOf(method, path) + path, query);
  try {
    return await exchange(url, {...fromUs(url, method), ...rest}, parse, {isWanted: isFull ? always : session()});
  } catch (failure) {
    throw explain(failure);
  }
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
      .then((answer) => refuseFailure(answer).text())
      .then(onLoad, () => onError?.());
  },

  /** For servers of others: they learn neither the token nor the language. */
  vendorGet: <T = unknown>(url: string, query?: Query | null): Promise<T> =>
    exchange(withQuery(url, query), {}, parse, {isWanted: always}).catch((failure) => {
      throw explain(failure);
    }),

  canOpenURL: (url: string): Promise<HttpAnswer> =>
    http(url)
      .then(refuseFailure)
      .catch((failure) => {
        throw explain(failure);
      }),
};
