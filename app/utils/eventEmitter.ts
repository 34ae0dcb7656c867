import type {LinkMessage} from '../common/linkMessage';
import {LOG} from './log';

/** Events by which screens and background components hand results to each other, with their payloads. */
export interface AppEvents {
  ConnectedPeripheral: {id: string; [more: string]: unknown};
  /** `hasFailed`: it could not be found again either. The record is missing when the lost link had none. */
  DisconnectedPeripheral: {id: string; hasFailed?: boolean; [more: string]: unknown} | undefined;
  /** The user asks for another try with the device of this id. */
  ReconnectPeripheral: string;
  /** whatever a gateway says over its direct link */
  GatewayMessage: {id: string; message: LinkMessage};
  /** MAC */
  DeviceClaimedOneGateway: string;
  /** The network that was open is no longer in the account, and another one is open now. With its key. */
  NetworkGone: string;
  /** The server does not know the network that a device was to join. */
  NetworkMissed: undefined;
  /** The server has refused a request for want of a valid login, or of a right. */
  ServerForbids: undefined;
  /** The user wants to log in again, and to stay on the page. */
  LoginWanted: undefined;
  /** The server has told of something in part, or may have told of it in vain. What was read within so many ms is new enough. */
  ReportsMissed: {toleratedMs: number};
  /** The server has agreed to a command a while ago, and has to have reported something since. */
  ReportDue: undefined;
  WebSocketAreaGatewayCount: {areaId: number; onlineCnt: number; offlineCnt: number};
  WebSocketAreaStatus: {areaId: number; [more: string]: unknown};
  // What the code and tag readers hand back. Whoever opens a reader names the event in `returnResultName`.
  QrCodeDeviceClaim: string;
  QrCodeDevicesFilter: string;
  QrCodeNodesFilter: string;
  QrCodeDeviceInquiry: string;
  NfcDeviceClaim: {id?: string; [more: string]: unknown};
}

export type AppEvent = keyof AppEvents;
type Handler<E extends AppEvent> = (payload: AppEvents[E]) => void;

const handlers = new Map<AppEvent, Handler<never>[]>();
const handlersOf = (event: AppEvent) => handlers.get(event) ?? [];

export const eventEmitter = {
  on<E extends AppEvent>(event: E, handler: Handler<E>): void {
    handlers.set(event, [...handlersOf(event), handler]);
  },
  off<E extends AppEvent>(event: E, handler: Handler<E>): void {
    handlers.set(
      event,
      handlersOf(event).filter((other) => other !== handler),
    );
  },
  /** Calls the handlers that are registered now, in their order, before it returns. Tells whether there are any. */
  emit<E extends AppEvent>(event: E, payload: AppEvents[E]): boolean {
    const called = handlersOf(event) as Handler<E>[];
    for (const handler of called) {
      try {
        handler(payload);
      } catch (error) {
        LOG.error(`A listener of ${event} failed:`, error);
      }
    }
    return called.length > 0;
  },
};
