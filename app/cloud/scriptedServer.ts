// A server for tests: it notes what is asked, and answers as the test has it.

import {provide} from '../platform/backing';
import {NoAnswer} from '../platform/http/noAnswer';
import type {HttpAnswer, HttpRequest} from '../platform/http/types';

export interface Asked extends HttpRequest {
  url: string;
  /** of the body */
  json?: unknown;
  answer(body: unknown, status?: number): void;
  fail(failure?: unknown): void;
}

export const answerOf = (body: unknown, status = 200): HttpAnswer => {
  const text = typeof body === 'string' ? body : JSON.stringify(body);
  return {
    status,
    statusText: `Status ${status}`,
    header: () => null,
    text: async () => text,
    json: async () => JSON.parse(text),
    bytes: async () => new TextEncoder().encode(text),
  };
};

/** Without `reply` a request waits until the test answers it. */
export function scriptServer(reply?: (asked: Asked) => unknown) {
  const asked: Asked[] = [];
  const end = provide({
    http: (url, request = {}) =>
      new Promise((resolve, reject) => {
        const one: Asked = {
          ...request,
          url,
          json: typeof request.body === 'string' ? JSON.parse(request.body) : undefined,
          answer: (body, status) => resolve(answerOf(body, status)),
          fail: (failure = new NoAnswer('unreached')) => reject(failure),
        };
        asked.push(one);
        if (reply) one.answer(reply(one));
      }),
  });
  return {asked, end};
}
