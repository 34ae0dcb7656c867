// Requests whose answers go back to the caller, who also shows what failed. They never pass the store.

import {soundAnswer} from '../../common/serverFields';
import type {EndpointName} from '../../configs/api';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import type {HttpAnswer} from '../../platform/http/types';
import {asRecord, isRecord} from '../../store/device/input';
import {exchange, fromUs, TimeOut, withQuery} from '../exchange';

/** What a request is rejected with: the server's own words, its status alone, or why there was no answer to read. */
export type RequestFailure =
  {error: string; errorCode?: string; [more: string]: unknown} | {status: number} | {isTimeout: true} | {other: string};

export interface Patience {
  /** 9000 where absent */
  msTimeout?: number;
}

const {api} = config;

export const isSuccess = ({status}: Pick<HttpAnswer, 'status'>) => status >= 200 && status < 300;

export function ask<T>(
  name: EndpointName,
  fields: object,
  read: (answer: HttpAnswer) => Promise<T>,
  {msTimeout: timeoutMs = 9000}: Patience = {},
): Promise<T> {
  const {path, method = 'get'} = api[name] as {path: string; method?: string};
  const isGet = method === 'get';
  const url = withQuery(config.domain + api.apiPath + path, isGet ? {...fields} : undefined);
  const request = {...fromUs(url, method.toUpperCase()), ...(!isGet && {body: JSON.stringify(fields)})};
  return exchange(url, request, read, {timeoutMs});
}

const readAll = async (answer: HttpAnswer) => ({status: answer.status, body: soundAnswer(await answer.json())});

const textOf = (failure: unknown) =>
  JSON.stringify(failure instanceof Error ? {name: failure.name, message: failure.message} : failure);

/** Gives the whole body of a success, and rejects with a `RequestFailure`. */
export async function askForBody(name: EndpointName, fields: object, patience?: Patience): Promise<unknown> {
  const answer = await ask(name, fields, readAll, patience).catch((failure): never => {
    throw failure instanceof TimeOut ? {isTimeout: true} : {other: textOf(failure)};
  });
  if (isSuccess(answer)) return answer.body;
  const first: unknown = Array.isArray(answer.body) ? answer.body[0] : undefined;
  throw isRecord(first) && first.error ? first : {status: answer.status};
}

export const askForData = async (name: EndpointName, fields: object, patience?: Patience): Promise<unknown> =>
  asRecord<{data: unknown}>(await askForBody(name, fields, patience)).data;

/** Why a request has failed, as the user reads it; from keys of texts. */
export function failureText(
  failure: unknown,
  {timeout, forbidden, other}: Record<'timeout' | 'forbidden' | 'other', string>,
): string {
  const {isTimeout, status, error} = asRecord<{isTimeout: boolean; status: number; error: string}>(failure);
  if (isTimeout) return t(timeout);
  if (status === 403) return `(403)${t(forbidden)}`;
  return error || t(other);
}
