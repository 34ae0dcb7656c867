import {NoAnswer} from './noAnswer';
import type {CheckBody} from './request';

/**
 * When the connection breaks, or the request is ended, the phone hands over what has come until then as if it were
 * everything. It names no length for what it has unpacked.
 */
export const checkBody: CheckBody = ({headers}, read) => {
  const length = headers.get('content-length');
  if (length === null) return;
  const came = typeof read === 'string' ? new TextEncoder().encode(read).length : read.byteLength;
  if (came < Number(length)) throw new NoAnswer('cutOff', `${came} of ${length} bytes have come.`);
};
