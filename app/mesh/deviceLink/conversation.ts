import {config} from '../../configs/config';
import {bleCentral} from '../../platform/bleCentral';
import {LOG} from '../../utils/log';
import {Questions} from '../../utils/questions';
import {sleepMs} from '../../utils/timing';
import {spokenTo} from '../nearby';
import {
  answerTo,
  encodeMessage,
  type LinkMessage,
  type LinkQuestion,
  type LinkRequest,
  type LinkRequests,
  timeoutTexts,
} from './messages';
import {createReassembly} from './reassembly';

const log = LOG.extend('GATT');

const CONNECT_MS = 7000;
const ANSWER_MS = 7000;
/** holds the largest message, or a frame of firmware */
const PACKET_SIZE = 500;

const {bluetoothServiceUuid: SERVICE, bluetoothReadWriteUuid: WRITTEN, blueToothNotificationUuid: NOTIFIED} = config;

const silence = () => Promise.reject(new Error('The device does not say what it offers.'));

const write = (id: string, bytes: Uint8Array, withResponse = false): Promise<void> =>
  bleCentral.write(id, SERVICE, WRITTEN, bytes, withResponse);

/** Ends when the message is written. Pages that work over a link which another one holds speak to the device like this. */
export const sendMessage = <R extends LinkRequest>(id: string, type: R, fields: LinkRequests[R]): Promise<void> =>
  write(id, encodeMessage(type, fields));

interface Beginning {
  pauseMs?: number;
  check(): void;
  /** Phones hold several links, but make one at a time. */
  inTurn?(connect: () => Promise<void>): Promise<void>;
}

/** Speaks to one device at a time over a direct connection. */
export class Conversation {
  private readonly questions = new Questions();
  private readonly reassembly = createReassembly();
  private endMonitor?: () => void;

  /** `heard`: messages that nobody waits for, late answers too */
  constructor(private readonly heard?: (message: LinkMessage, id: string) => void) {}

  /** Throws as soon as a step fails or `check` does; then there is no connection. */
  async begin(id: string, {pauseMs = 0, check, inTurn = (work) => work()}: Beginning): Promise<void> {
    const steps = [
      () =>
        inTurn(async () => {
          check();
          await bleCentral.connect(id, {timeoutMs: CONNECT_MS});
        }),
      () => bleCentral.requestHighPriority(id),
      () => sleepMs(pauseMs),
      () => bleCentral.requestMtu(id, PACKET_SIZE),
      // Some never say what they offer.
      () => Promise.race([bleCentral.discover(id), sleepMs(ANSWER_MS).then(silence)]),
      async () => spokenTo.add(id),
    ];
    this.forget();
    try {
      for (const step of steps) {
        await step();
        check();
      }
      // It reports the end of the connection too, which whoever waits for an answer learns by the time.
      this.endMonitor = bleCentral.monitor(id, SERVICE, NOTIFIED, (bytes) => this.receive(id, bytes));
    } catch (error) {
      await this.end(id).catch(() => undefined);
      throw error;
    }
  }

  async end(id: string): Promise<void> {
    this.forget();
    await bleCentral.disconnect(id);
  }

  readonly send = sendMessage;
  readonly write = write;

  /** A message that cannot be written is one that gets no answer. */
  ask = <Q extends LinkQuestion>(id: string, type: Q, fields: LinkRequests[Q]): Promise<LinkMessage> =>
    this.questions.ask({
      opcode: answerTo(type),
      from: id,
      timeoutMs: ANSWER_MS,
      timeoutText: timeoutTexts[type],
      send: () => {
        this.send(id, type, fields).catch((error) => log.warn(`${type} could not be written:`, error));
      },
    });

  /** Writes bytes that this type of message answers. They fail at once where they cannot be written. */
  askWith = (id: string, answer: string, bytes: Uint8Array, timeoutText: string): Promise<LinkMessage> =>
    this.questions.ask({
      opcode: answer,
      from: id,
      timeoutMs: ANSWER_MS,
      timeoutText,
      send: ({fail}) => void this.write(id, bytes).catch(fail),
    });

  private receive(id: string, bytes: Uint8Array): void {
    const message = this.reassembly.take(bytes);
    if (!message) return;
    const asker = this.questions.asker<LinkMessage>({opcode: message.MsgType, from: id});
    if (asker) asker.answer(message);
    else this.heard?.(message, id);
  }

  private forget(): void {
    this.endMonitor?.();
    this.endMonitor = undefined;
    this.reassembly.drop();
    this.questions.end(new Error('The link to the device has ended.'));
  }
}
