import type {Layout} from './fields';

/** A message and its answer. */
export interface Packet {
  /** as in the opcode tables */
  opcode: number;
  request: Layout;
  /** absent where nothing comes back */
  reply?: Layout;
  /** the request's own opcode where absent */
  replyOpcode?: number;
}
