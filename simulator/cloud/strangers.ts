// Whatever page is open in the browser can ask a server of this computer too, and send it anything.

import type {IncomingMessage} from 'node:http';
import type {Namespace} from 'socket.io';

const OURS = /^(?:[\w-]+\.)*localhost$|^127\.0\.0\.1$/;

function isOurs(address: string): boolean {
  try {
    return OURS.test(new URL(address).hostname);
  } catch {
    return false;
  }
}

/** Programs name no origin. A page of others may have its own name lead here, which the host tells. */
export const isOwnPage = ({headers: {host, origin}}: IncomingMessage): boolean =>
  isOurs(`http://${host}`) && (!origin || isOurs(origin));

type Handler = (...args: unknown[]) => unknown;

/** A message that makes no sense costs its own connection, not the server. To be called before anybody listens there. */
export function survive(namespace: Namespace, log: (line: string) => void): void {
  namespace.use((socket, next) => {
    const on = socket.on.bind(socket) as (event: string, handler: Handler) => typeof socket;
    const safely = (event: string, handler: Handler) =>
      on(event, (...args) => {
        // Who wants no answer is given none.
        if (typeof args.at(-1) !== 'function') args.push(() => undefined);
        try {
          return handler(...args);
        } catch (error) {
          log(`A message "${event}" makes no sense: ${error}`);
          socket.disconnect();
        }
      });
    Object.assign(socket, {on: safely});
    next();
  });
}
