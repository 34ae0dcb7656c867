// Requests whose answers go back to the caller, who also shows what failed. They never pass the store.

import {soundAnswer} from '../../common/serverFields';
import type {EndpointName} from '../../configs/api';
import {config} from '../../configs/config';
import type {HttpAnswer} from '../../platform/http/types';
import {asRecord} from '../../store/device/input';
import {accepted, exchange, fromUs, unread, withQuery} from '../exchange';

export interface Patience {
  /** 9000 where absent */
  msTimeout?: number;
}

const {api} = config;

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

const readBody = async (answer: HttpAnswer) => soundAnswer(await (await accepted(answer)).json());

/** Gives the whole body of a success. */
export const askForBody = (name: EndpointName, fields: object, patience?: Patience): Promise<unknown> =>
  ask(name, fields, readBody, patience).catch((failure): never => {
    throw failure instanceof SyntaxError ? unread(failure) : failure;
  });

export const askForData = async (name: EndpointName, fields: object, patience?: Patience): Promise<unknown> =>
  asRecord<{data: unknown}>(await askForBody(name, fields, patience)).data;
