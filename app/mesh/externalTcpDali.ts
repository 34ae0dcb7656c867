// Outside controllers reach the wired DALI buses of a panel computer over TCP, in frames of 10 bytes. The bus driver
// owns sockets and buses; it calls these hooks with itself as `this`.

import {config} from '../configs/config';

type Frame = ArrayLike<number>;

interface Peer {
  remoteAddress: string;
  remotePort: number;
}

interface DaliCommand {
  bus: {port: number};
  valueArray: number[];
  /** peer that waits for the outcome */
  sender: string;
  externalTcpDaliData: number[];
}

export interface DaliBusDriver<P extends Peer = Peer> {
  externalTcpDaliSockets: P[];
  socketWrite(message: {socket: P; data: number[]}): void;
  daliBusAmount: number;
  sendCommand(command: DaliCommand): void;
}

export type DaliBusEvent =
  | {
      /** outcome of a peer's frame */
      opcode: 'daliPassthrough';
      /**
       * Address and port as senderOf joins them; the outcome finds its way back to the socket by
       * this text alone.
       */
      sender: string;
      isQuery: boolean;
      forwordFrame: number[];
      backwordFrame: number;
      busIndex: number;
      busStatus: number;
      externalTcpDaliData: number[];
    }
  | {opcode: 'daliMonitor'; data: number[]; busIndex: number};

export const LENGTH = 10;
const START = 0x55;
const END = 0x66;
const command = {echo: 0xe0, answer: 0xe1, query: 0xf0, forward: 0xf1, monitor: 0xf2};
// How many bytes a frame on the bus has.
const THREE_BYTES = 0xbb;
const TWO_BYTES = 0xcc;
/**
 * One and three bytes share this mark, and unused places are 0, so a peer cannot tell a seen
 * [0x12] from [0x12, 0, 0].
 */
const ONE_OR_THREE_SEEN = 0xee;
const REPLY = 0xaa;

/**
 * Seven places lie between kind and end. Missing bytes become 0, further ones are dropped, and
 * each is cut to its low eight bits, so the frame always has ten bytes.
 */
const frame = (kind: number, bytes: number[]) => [
  START,
  kind,
  ...Array.from({length: LENGTH - 3}, (_, i) => (bytes[i] ?? 0) & 0xff),
  END,
];
/**
 * Works on a copy; apart from the kind in byte 1 the peer gets back exactly what it sent.
 */
const echoOf = (data: number[]) => data.map((byte, i) => (i === 1 ? command.echo : byte));
const senderOf = ({remoteAddress, remotePort}: Peer) => `${remoteAddress}:${remotePort}`;
/**
 * The port plays no part here, and the list is read anew on each call, so a changed configuration
 * counts from the next frame on.
 */
const isAllowed = ({remoteAddress}: Peer) => config.externalTcpDaliAllowedPeers.includes(remoteAddress);

/** What peers may ask, by sub-command. */
const replies: Record<number, ((driver: DaliBusDriver) => number[]) | undefined> = {
  // Three parts fill the places that are left after the question and the reply mark. A part that
  // is no number goes out as 0, because NaN & 0xff is 0.
  1: () => config.package.version.split('.').map(Number),
  2: () => [0, 0, 0x8b],
  3: ({daliBusAmount}) => [0, 0, daliBusAmount],
};

/** Whether a frame begins here. */
export const isFrame = (data: Frame) => data[0] === START && data[LENGTH - 1] === END;

export const externalTcpDali = {
  externalTcpDaliPort: 7171,

  // Byte 7 is the last one before the end mark; any value but 1 counts as a write.
  getExternalTcpDaliDataType: (data: Frame) => (data[7] === 1 ? 'read' : 'write'),

  onExternalTcpDaliData<P extends Peer>(this: DaliBusDriver<P>, {data, socket}: {data: Frame; socket: P}): void {
    // A refused peer and a malformed frame are both dropped in silence. The length is checked as
    // well as the marks, because isFrame looks at bytes 0 and 9 only and would accept a longer
    // chunk.
    if (!isAllowed(socket) || data.length !== LENGTH || !isFrame(data)) return;
    const [, kind, first, second, third, size, port] = Array.from(data);
    if (kind === command.query) {
      const reply = replies[first]?.(this as DaliBusDriver);
      if (reply) this.socketWrite({socket, data: frame(command.query, [first, 0, 0, REPLY, ...reply])});
    } else if (kind === command.forward) {
      // Only the mark for three bytes brings the third one along; any other size sends two. The
      // whole frame travels with the command, since the echo is made from it later.
      this.sendCommand({
        bus: {port},
        valueArray: size === THREE_BYTES ? [first, second, third] : [first, second],
        sender: senderOf(socket),
        externalTcpDaliData: Array.from(data),
      });
    }
  },

  onBusForExternalTcpDali<P extends Peer>(this: DaliBusDriver<P>, event: DaliBusEvent): void {
    if (event.opcode === 'daliPassthrough') {
      const socket = this.externalTcpDaliSockets.find((peer) => senderOf(peer) === event.sender);
      // The peer has gone, or has come back from another port, so the outcome is dropped.
      if (!socket) return;
      const {forwordFrame: sent, busIndex, busStatus, backwordFrame, externalTcpDaliData} = event;
      // Taken from the bytes that were really sent, not from the size the peer named.
      const size = sent.length === 2 ? TWO_BYTES : THREE_BYTES;
      const answer = frame(command.answer, [sent[0], sent[1], sent[2], size, busIndex, busStatus, backwordFrame]);
      this.socketWrite({socket, data: event.isQuery ? answer : echoOf(externalTcpDaliData)});
    } else if (event.opcode === 'daliMonitor') {
      const {data: seen, busIndex} = event;
      // A frame has room for three bytes of bus traffic. An empty one or a longer one is left out
      // rather than cut.
      if (seen.length < 1 || seen.length > 3) return;
      const size = seen.length === 2 ? TWO_BYTES : ONE_OR_THREE_SEEN;
      const data = frame(command.monitor, [seen[0], seen[1], seen[2], size, busIndex]);
      // One frame is built and goes to each connected peer on the list, whether or not it ever
      // sent a command.
      for (const socket of this.externalTcpDaliSockets.filter(isAllowed)) this.socketWrite({socket, data});
    }
  },
};
