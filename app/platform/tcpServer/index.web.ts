/*
 * Nothing can listen in a browser, so listen rejects at once.
 */
import {door} from '../backing';

export const tcpServer = door('tcpServer', {
  available: false,
  listen: () => Promise.reject(new Error('Browsers let nobody connect to a page.')),
});
