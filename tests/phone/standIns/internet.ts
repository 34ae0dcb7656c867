// Whoever stands for the servers takes the requests of the phone.

import {pause} from './clock';

/**
 * Hands the requests of the phone to one exchangeable server function. Until `serve` sets one, and
 * again after `unplug`, they fail as without a network. `answer` picks the server after its 20 ms,
 * so a change made meanwhile counts.
 */
export interface Request {
  method: string;
  url: string;
  headers: [string, string][];
  body: string;
}
export interface Answer {
  status: number;
  headers?: Record<string, string>;
  body: string;
}

const offline = async (): Promise<Answer> => {
  throw new Error('Unable to resolve host');
};
let server: (request: Request) => Promise<Answer> = offline;

export function serve(work: typeof server): void {
  server = work;
}
export const unplug = (): void => serve(offline);

export async function answer(request: Request): Promise<Answer> {
  await pause(20);
  return server(request);
}
