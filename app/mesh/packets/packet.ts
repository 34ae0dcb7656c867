import type {Layout} from './fields';

/** A message and its answer. */
export interface Packet {
  /** as in the opcode tables */
  opcode: number;
  /** It changes nothing, and everybody who hears it answers. */
  isQuestion?: boolean;
  /** Lamps may shine otherwise after it. */
  isCommand?: boolean;
  request: Layout;
  /** absent where nothing comes back */
  reply?: Layout;
  /** the request's own opcode where absent */
  replyOpcode?: number;
}
