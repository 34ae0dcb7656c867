// The push channel. An app hears of the projects that it has named, if they are those of its login.

import type {Server} from 'socket.io';
import type {Account, State} from './state';

interface ClientHello {
  platform?: string;
  pid?: unknown[];
}

export type Push = ReturnType<typeof acceptApps>;

const roomOf = (projectId: number) => `project ${projectId}`;

export function acceptApps(io: Server, {accounts, logins}: State) {
  const accountOf = (token: unknown): Account | undefined =>
    typeof token === 'string' ? accounts.find(({id}) => id === logins[token]) : undefined;

  io.use((socket, next) => {
    next(accountOf(socket.handshake.auth.token) ? undefined : new Error('The login has expired.'));
  });
  io.on('connection', (socket) => {
    socket.on('message', ({platform, pid}: ClientHello = {}) => {
      // The login may have ended since.
      const account = accountOf(socket.handshake.auth.token);
      const isKnown = platform === 'app' && Array.isArray(pid) && account && pid.includes(account.projectId);
      if (isKnown) socket.join(roomOf(account.projectId));
    });
  });

  return {
    report: (projectId: number, type: string, fields: object) =>
      io.to(roomOf(projectId)).emit('message', {cmd: 'REPORT', payload: {type, ...fields}}),
    /** Whether an app hears of the project. */
    isHeard: (projectId: number) => io.of('/').adapter.rooms.has(roomOf(projectId)),
    /** Ends the connections of a login that is over. */
    end(token: string) {
      for (const socket of io.of('/').sockets.values()) if (socket.handshake.auth.token === token) socket.disconnect();
    },
  };
}
