// Requests whose answers go back to the caller, who also shows what failed. They never pass the store.

import type {EndpointName} from '../../configs/api';
import {config} from '../../configs/config';
import type {HttpAnswer} from '../../platform/http/types';
import {asRecord} from '../../store/device/input';
import {unread} from '../exchange';
import {ask as send} from '../httpClient';

export interface Patience {
  /** 9000 where absent */
  msTimeout?: number;
}

/** The endpoint table says how each is asked. */
export function ask<T>(
  name: EndpointName,
  fields: object,
  read?: (answer: HttpAnswer) => Promise<T>,
  {msTimeout: timeoutMs = 9000}: Patience = {},
): Promise<T> {
  const {path, method = 'get'} = config.api[name] as {path: string; method?: string};
  const manner = {read, timeoutMs};
  return method === 'get'
    ? send('GET', path, {...fields}, undefined, manner)
    : send(method.toUpperCase(), path, null, {body: JSON.stringify(fields)}, manner);
}

/** Gives the whole body of a success. */
export const askForBody = (name: EndpointName, fields: object, patience?: Patience): Promise<unknown> =>
  ask(name, fields, undefined, patience).catch((failure): never => {
    throw failure instanceof SyntaxError ? unread(failure) : failure;
  });

export const askForData = async (name: EndpointName, fields: object, patience?: Patience): Promise<unknown> =>
  asRecord<{data: unknown}>(await askForBody(name, fields, patience)).data;
