import {door} from '../backing';

// Browsers let a page connect to one device that the user picks from a list of theirs, but never scan.
const missing = () => new Error('This device has no Bluetooth for the app.');
const reject = () => Promise.reject(missing());
const nothing = () => () => undefined;

export const bleCentral = door('bleCentral', {
  state: async () => 'unsupported',
  onState(handler) {
    handler('unsupported');
    return () => undefined;
  },
  enable: reject,
  scan({failed}) {
    failed(missing());
    return () => undefined;
  },
  connect: reject,
  disconnect: async () => undefined,
  isConnected: async () => false,
  onDisconnected: nothing,
  discover: reject,
  requestMtu: reject,
  requestHighPriority: reject,
  write: reject,
  read: reject,
  monitor: nothing,
});
