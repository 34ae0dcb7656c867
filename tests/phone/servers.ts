// The rules of the stand-in cloud server, without its network: the phone asks them directly.

import {Buffer} from 'node:buffer';
import type {IncomingMessage} from 'node:http';
import type {Namespace} from 'socket.io';
import type {Cloud} from '../../simulator/cloud/cloud';
import {acceptGateways} from '../../simulator/cloud/gateways';
import {Refusal} from '../../simulator/cloud/refusal';
import {answerRequest, findEndpoint} from '../../simulator/cloud/requests';
import {firstState} from '../../simulator/cloud/seed';
import {aside} from './standIns/clock';
import {fail} from './standIns/engine';
import type {Answer, Request} from './standIns/internet';

// Answers a request of the phone within the same engine. Method and path pick an endpoint, the
// simulator's own request code works on the one `cloud` object, and what it gives or refuses
// becomes a plain answer. The state is made once, so a later request sees what an earlier one has
// changed.
Object.assign(globalThis, {Buffer});

const nothing = () => undefined;
const state = firstState();
/** no gateway is connected, and nobody listens to news */
const cloud: Cloud = {
  state,
  heard: new Set(),
  changed: nothing,
  log: nothing,
  push: {report: () => true, isHeard: () => false, end: nothing},
  gateways: acceptGateways({on: nothing} as unknown as Namespace, state, {changed: nothing, reported: nothing}),
};

export async function answerAsCloud({method, url, headers, body}: Request): Promise<Answer> {
  const address = new URL(url);
  const asked = findEndpoint(method, address.pathname);
  if (!asked) return {status: address.pathname === '/' ? 200 : 404, body: '{}'};
  // Node.js hands over header names in lower case, and code written for its requests looks them up
  // that way.
  const lower = Object.fromEntries(headers.map(([name, value]) => [name.toLowerCase(), value]));
  try {
    const given = await answerRequest(cloud, asked, {headers: lower} as IncomingMessage, address, Buffer.from(body));
    // Writing the JSON is the server's work, so its time is kept out of what the engine is
    // measured by.
    return {status: 200, headers: {'content-type': 'application/json'}, body: aside(() => JSON.stringify(given))};
  } catch (error) {
    // A refusal is a regular answer with its own status. Any other error is recorded as a failure
    // of the run, and the app sees a 500.
    if (error instanceof Refusal) return {status: error.status, body: JSON.stringify(error.items)};
    fail(`the stand-in server at ${asked.endpoint}`, error);
    return {status: 500, body: '{}'};
  }
}
