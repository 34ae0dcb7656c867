// Tests order here what a request is answered in place of the truth.

import type {ServerResponse} from 'node:http';
import {api, type EndpointName} from '../../app/configs/api';
import {sleepMs} from '../../app/utils/timing';
import {anyText, ms, oneOf, optional, readRequest, whole} from './fields';
import {Refusal} from './refusal';
import {fieldsIn, type Rubbish, rubbish, spoil} from './spoil';

/**
 * refuse: with an error item. forbidden: as after an expired login. silent: never. late: the truth.
 * rubbish: the login page of a hotel. spoilt: the truth, but for one field in every `each`, which hold something of this
 * `kind`.
 */
const answers = oneOf('refuse', 'forbidden', 'silent', 'late', 'rubbish', 'spoilt');

const fields = {
  /** every request where absent */
  endpoint: optional(oneOf(...(Object.keys(api) as EndpointName[]))),
  answer: answers,
  /** text of a refusal */
  error: optional(anyText),
  /** of the hotel's page; 200 where absent */
  status: optional(whole(200, 599)),
  /** until the answer comes */
  ms: optional(ms),
  kind: optional(oneOf(...(Object.keys(rubbish) as Rubbish[]))),
  each: optional(whole(1, 1000)),
  /** which of them, from 0 */
  place: optional(whole(0, 1000)),
  /** how often it holds; until the orders end where absent */
  times: optional(whole(1, 1_000_000)),
};

interface Order {
  endpoint?: EndpointName;
  answer: NonNullable<ReturnType<typeof answers.read>>;
  error?: string;
  status?: number;
  ms?: number;
  kind?: Rubbish;
  each?: number;
  place?: number;
  times?: number;
}

const HOTEL_PAGE = `<!doctype html><title>Welcome</title><style>p {margin: 1em}</style>
<form>Your room number: <input></form>${'<p>Please read our terms of use.</p>'.repeat(50)}`;
const LATE_MS = 10_000;

export function createOrders() {
  let orders: Order[] = [];
  return {
    add(order: object) {
      orders.push(readRequest(fields, order as Record<string, unknown>));
    },
    end() {
      orders = [];
    },
    /** Tells whether the request is answered with that, or never. */
    async obey(endpoint: EndpointName | undefined, response: ServerResponse): Promise<boolean> {
      const order = orders.find((each) => (each.endpoint ?? endpoint) === endpoint && each.times !== 0);
      if (!order) return false;
      if (order.times) order.times--;
      const {answer, ms = answer === 'late' ? LATE_MS : 0} = order;
      if (ms) await sleepMs(ms);
      if (order.answer === 'refuse') throw new Refusal(500, [{error: order.error ?? 'The server has refused this.'}]);
      if (order.answer === 'forbidden') throw new Refusal(403);
      if (order.answer === 'rubbish') {
        response.writeHead(order.status ?? 200, {'content-type': 'text/html'}).end(HOTEL_PAGE);
      }
      return order.answer !== 'late' && order.answer !== 'spoilt';
    },
    /** What becomes of a true answer. */
    spoil(endpoint: EndpointName | undefined, body: unknown): unknown {
      const order = orders.find((each) => each.answer === 'spoilt' && (each.endpoint ?? endpoint) === endpoint);
      if (!order) return body;
      const {kind = 'record', each = 1, place = 0} = order;
      const fields = fieldsIn(body).filter((_, i) => i % each === place);
      return spoil(body, new Set(fields), kind);
    },
  };
}
