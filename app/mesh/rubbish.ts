import type {RawVendorResponse} from '../common/meshModule';
import {LOG} from '../utils/log';

const reported = new Set<string>();

/** Notes a message that makes no sense, once for each node and opcode: a broken node may send it all day. */
export function reportRubbish({opcode, meshAddress, params}: RawVendorResponse): void {
  const what = `opcode ${opcode.toString(16)} of @${meshAddress}`;
  if (reported.has(what)) return;
  reported.add(what);
  LOG.extend('MESH').warn(`Ignored: ${what} with ${params.length} bytes`);
}
