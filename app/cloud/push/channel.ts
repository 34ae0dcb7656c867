// The connection on which the server reports by itself. Socket.IO establishes it again after a drop.

import type {Socket} from 'socket.io-client';
import {config} from '../../configs/config';
import {device} from '../../platform/device';
import {network} from '../../platform/network';
import type {NetworkState} from '../../platform/network/types';
import {uptime} from '../../platform/uptime';
import {eventEmitter} from '../../utils/eventEmitter';
import {isHouseAddress} from '../../utils/houseAddress';
import {LOG} from '../../utils/log';
import {untilServerKnown} from '../httpClient';

const log = LOG.extend('UTILS');

/**
 * The server waits on the usual port of the scheme, whatever port its other services have. The token goes there too, so this
 * connection is as safe as the address that the user has given, or safer.
 */
export function socketAddress(server: string): string {
  const isPlain = server.startsWith('http:') && isHouseAddress(server);
  return `${isPlain ? 'ws' : 'wss'}:${server.replace(/^https?:/, '').replace(/:\d+/, '')}`;
}

/** ms; whoever is connected later than that after reading the state may have missed a report */
export const LATE_MS = 3000;
/** before a server that was not known is looked at again */
const AGAIN_MS = 3000;

/** ms; a command takes that long at most until it is answered and reported */
const SILENT_MS = 12_000;
/** ms between two looks, as a server may have nothing to report */
const LOOK_MS = 60_000;

interface Listener {
  /** projects of which the app wants to hear */
  pids(): readonly (number | string)[];
  message(message: unknown): void;
  /** The connection is there again, or came late; what was reported in the meantime is lost. */
  resumed(): void;
}

async function connect({pids, message, resumed}: Listener, since: number): Promise<Socket> {
  const {io} = await import('socket.io-client');
  const socket = io(socketAddress(config.domain), {
    path: '/ws',
    transports: ['websocket', 'polling'],
    tryAllTransports: true,
    forceNew: true,
    // At each connection anew: the phone may be in another network.
    auth(give) {
      const {engine} = socket.io;
      const failed = (error: unknown) => {
        log.warn('The push channel waits for its server:', error);
        // The server would wait much longer for a word, and the next connection asks again.
        setTimeout(() => engine.close(), AGAIN_MS);
      };
      void untilServerKnown().then(() => give({token: config.token}), failed);
    },
  });
  let hasBeenUp = false;
  const changed = () => {
    log.debug('Push channel:', socket.connected ? socket.io.engine.transport.name : '-');
    socket.emit('message', {platform: 'app', pid: pids()});
  };
  socket.on('disconnect', changed);
  socket.on('connect', () => {
    changed();
    socket.io.engine.on('upgrade', ({name}) => log.debug('Push channel:', name));
    if (hasBeenUp || uptime() - since > LATE_MS) resumed();
    hasBeenUp = true;
  });
  socket.on('message', message);
  return socket;
}

/** Connects as soon as there is a network. Returns how to end the connection. */
export function openChannel(listener: Listener): () => void {
  let socket: Socket | undefined;
  const since = uptime();
  let heardAt = since;
  let lookedAt = Number.NEGATIVE_INFINITY;
  let isAsked = false;
  let isClosed = false;
  const close = () => {
    socket?.off();
    socket?.disconnect();
  };

  /** The connection may have died without a sign. */
  const connectAgain = () => socket?.disconnect().connect();

  const hear = (message: unknown) => {
    heardAt = uptime();
    listener.message(message);
  };
  const reportDue = () => {
    const now = uptime();
    if (now - heardAt < SILENT_MS || now - lookedAt < LOOK_MS) return;
    lookedAt = now;
    log.debug('Push channel: nothing was reported of a command.');
    connectAgain();
  };
  eventEmitter.on('ReportDue', reportDue);

  let lastType: NetworkState['type'] | undefined;
  async function open({type}: NetworkState) {
    const isOther = lastType !== type && lastType !== undefined;
    lastType = type;
    if (type === 'none') return;
    if (isOther) connectAgain();
    if (isAsked || isClosed) return;
    isAsked = true;
    try {
      socket = await connect({...listener, message: hear}, since);
      if (isClosed) close();
    } catch (error) {
      log.warn('The push channel did not open:', error);
      isAsked = false;
    }
  }

  const endNetwork = network.onChange(open);
  void network.state().then(open);

  let wasAway = false;
  const endAppState = device.onAppState((state) => {
    if (state === 'background') wasAway = true;
    if (state !== 'active' || !wasAway) return;
    wasAway = false;
    connectAgain();
  });

  return () => {
    isClosed = true;
    endNetwork();
    endAppState();
    eventEmitter.off('ReportDue', reportDue);
    close();
  };
}
