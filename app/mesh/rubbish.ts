import type {RawVendorResponse} from '../common/meshModule';
import {LOG} from '../utils/log';

const reported = new Set<string>();

/** A broken node may send the same all day. */
export function warnOnce(what: string, detail = ''): void {
  if (reported.has(what)) return;
  reported.add(what);
  LOG.extend('MESH').warn(what + detail);
}

/** Notes a message that makes no sense, once for each node and opcode. */
export function reportRubbish({opcode, meshAddress, params}: RawVendorResponse): void {
  warnOnce(`Ignored: opcode ${opcode.toString(16)} of @${meshAddress}`, ` with ${params.length} bytes`);
}
