// Whoever stands for the servers takes the requests of the phone.

import {pause} from './clock';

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

let server: (request: Request) => Promise<Answer> = () => Promise.reject(new Error('Unable to resolve host'));

export function serve(work: typeof server): void {
  server = work;
}

export async function answer(request: Request): Promise<Answer> {
  await pause(20);
  return server(request);
}
