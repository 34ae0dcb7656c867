// Finds what a request asks for, checks who asks, and answers in the form of the real server.

import type {IncomingMessage, ServerResponse} from 'node:http';
import {api, type EndpointName} from '../../app/configs/api';
import {accountRoutes} from './accounts';
import {areaRoutes} from './areas';
import type {Cloud} from './cloud';
import {factoryRoutes} from './factory';
import {readRequest} from './fields';
import {groupRoutes} from './groups';
import {lightRoutes} from './lights';
import {managedRoutes} from './managed';
import {networkRoutes} from './networks';
import {nodeRoutes} from './nodes';
import {Refusal, refuse} from './refusal';
import {registrationRoutes} from './registration';
import type {Route, Routes} from './route';

/**
 * If two tables held the same name, the later one would win.
 */
const routes: Routes = {
  ...accountRoutes,
  ...areaRoutes,
  ...factoryRoutes,
  ...groupRoutes,
  ...lightRoutes,
  ...managedRoutes,
  ...networkRoutes,
  ...nodeRoutes,
  ...registrationRoutes,
};

/** These two have moved on; everything else stands in version 1. */
const VERSION_2: EndpointName[] = ['appLoginPOST', 'userInfoGET'];

/** Of an endpoint without a method its name tells it. */
const methodOf = (name: EndpointName) => {
  // For appLoginPOST the capitals at the end give POST. A name without them needs `method` in the
  // api; otherwise the result is empty and matches no request.
  const {method} = api[name] as {method?: string};
  return (method ?? /[A-Z]+$/.exec(name)?.[0] ?? '').toUpperCase();
};

/**
 * Worked out once from the routes, so an endpoint of the api without a route is not found. A path
 * that ends in "/" takes a value there, and each ":name" matches one segment, which may be empty.
 */
const doors = (Object.keys(routes) as EndpointName[]).map((name) => {
  const path = api[name].path.replace(/\/$/, '/:place').replace(/:\w+/g, '([^/]*)');
  const version = VERSION_2.includes(name) ? 2 : 1;
  return {name, method: methodOf(name), pattern: new RegExp(`^/api/v${version}${path}$`)};
});

interface Asked {
  endpoint: EndpointName;
  place: string;
}

/**
 * The first door that fits wins, in the order of the routes.
 */
export function findEndpoint(method: string, pathname: string): Asked | undefined {
  for (const door of doors) {
    const match = door.method === method && door.pattern.exec(pathname);
    // Of several values in a path just the last is handed on; a path without any gives an empty
    // text.
    if (match) return {endpoint: door.name, place: decodeURIComponent(match.slice(1).at(-1) ?? '')};
  }
  return undefined;
}

/**
 * Joins query and body into one set of fields, still unchecked; answerRequest passes them through
 * readRequest.
 */
function fieldsOf(url: URL, body: Buffer): Record<string, unknown> {
  const query = Object.fromEntries(
    [...new Set(url.searchParams.keys())].map((name) => {
      // A name that is repeated becomes a list, a single one stays a plain text: a=1&a=2 gives
      // ["1", "2"].
      const values = url.searchParams.getAll(name);
      return [name, values.length > 1 ? values : values[0]];
    }),
  );
  if (!body.length) return query;
  try {
    // Fields of the body override those of the query with the same name.
    return {...query, ...JSON.parse(body.toString())};
  } catch {
    return refuse('The request is no JSON.');
  }
}

/**
 * The token is returned even where no account belongs to it, since public routes run without one.
 */
function callerOf({state}: Cloud, {headers}: IncomingMessage) {
  const token = /^bearer (.+)$/i.exec(headers.authorization ?? '')?.[1] ?? '';
  return {token, account: state.accounts.find(({id}) => id === state.logins[token])};
}

export async function answerRequest(
  cloud: Cloud,
  {endpoint, place}: Asked,
  request: IncomingMessage,
  url: URL,
  body: Buffer,
): Promise<unknown> {
  const {fields, isPublic, isWhole, run} = routes[endpoint] as Route;
  const {token, account} = callerOf(cloud, request);
  // Comes before the fields are read, so a caller without a login hears 403 and not what is wrong
  // with the request.
  if (!account && !isPublic) throw new Refusal(403);
  const values = readRequest(fields, fieldsOf(url, body));
  // In a public route the account may be undefined in spite of the cast; publicRoute hides it from
  // the type that `run` sees.
  const data = await run(values, {cloud, place, token, account: account as NonNullable<typeof account>});
  // The empty object keeps `data` in the answer when a route returns nothing, as JSON drops
  // undefined.
  if (!isWhole) return {success: true, data: data ?? {}};
  // An object is spread beside `success`, and null adds nothing to it; a text or a number is the
  // entire body.
  return typeof data === 'object' ? {success: true, ...data} : data;
}

export function sendJson(response: ServerResponse, status: number, body: unknown) {
  response.writeHead(status, {'content-type': 'application/json; charset=utf-8'}).end(JSON.stringify(body));
}
