// The wired DALI buses of the panel computer. Frames come ready-made: the driver hands them to their bus, and tells what is
// seen there. Outside controllers take part over TCP.

import {type GatewayBus, groupNumbers} from '../common/busNodes';
import type {MeshModule, ParsedVendorResponse} from '../common/meshModule';
import {daliBus} from '../platform/daliBus';
import type {StackVendorMessage} from '../platform/meshStack/types';
import {tcpServer} from '../platform/tcpServer';
import type {TcpPeer} from '../platform/tcpServer/types';
import {LOG} from '../utils/log';
import {createBusDriver} from './busDriver';
import {type DaliBusDriver, type DaliBusEvent, type externalTcpDali, isFrame, LENGTH} from './externalTcpDali';

export interface BusCommand {
  /** nothing where the gateway lacks the bus that was asked for */
  bus?: Pick<GatewayBus, 'port'>;
  opcode?: number | string;
  meshAddress?: number;
  /** forward frame */
  valueArray: readonly number[];
  /** an outside controller that waits for the outcome, and what it has sent */
  sender?: string;
  externalTcpDaliData?: number[];
}

/** The runtime puts its hooks in place of the empty ones. */
type Hooks = {[M in keyof typeof externalTcpDali]: (typeof externalTcpDali)[M] | undefined};

export type DaliDriver = Omit<MeshModule, 'sendCommand'> &
  Omit<DaliBusDriver<TcpPeer>, 'sendCommand'> &
  Hooks & {
    sendCommand(command: BusCommand): void;
    getDevPathFromBusIndex(port: number): string | undefined;
  };

/** how a frame has ended */
const status = {sent: 0, failed: 1};

const log = LOG.extend('DALI');
const {driver: shared, emit} = createBusDriver({
  MESH_ADDRESS_MIN: 0,
  MESH_ADDRESS_MAX: 63,
  GROUP_ADDRESS_MIN: groupNumbers.dali[0],
  GROUP_ADDRESS_MAX: groupNumbers.dali[1],
});
let ends: (() => void)[] = [];

function tell(event: DaliBusEvent): void {
  // These records need no reading.
  emit('notificationVendorResponse', [event as unknown as StackVendorMessage]);
  DaliMeshModule.onBusForExternalTcpDali?.(event);
}

/** Frames of a controller may come in pieces, or several at once. */
function frameReader(socket: TcpPeer): (data: Uint8Array) => void {
  let rest: number[] = [];
  return (data) => {
    rest = [...rest, ...data];
    let place = 0;
    while (place + LENGTH <= rest.length) {
      const frame = rest.slice(place, place + LENGTH);
      // What is no frame is passed over, to where the next one begins.
      place += isFrame(frame) ? LENGTH : 1;
      if (isFrame(frame)) DaliMeshModule.onExternalTcpDaliData?.({data: frame, socket});
    }
    rest = rest.slice(place);
  };
}

async function serveControllers(port: number): Promise<void> {
  const readers = new Map<TcpPeer, (data: Uint8Array) => void>();
  const setSockets = () => {
    DaliMeshModule.externalTcpDaliSockets = [...readers.keys()];
  };
  const stop = await tcpServer.listen(port, {
    connected(peer) {
      readers.set(peer, frameReader(peer));
      setSockets();
    },
    received: (peer, data) => readers.get(peer)?.(data),
    closed(peer) {
      readers.delete(peer);
      setSockets();
    },
  });
  ends.push(stop);
}

export const DaliMeshModule: DaliDriver = {
  ...shared,
  GROUP_ADDRESS_MASK: 63,
  /** broadcast */
  defaultAllGroupAddress: 127,
  parseVendorResponse: (told) => told as unknown as Partial<ParsedVendorResponse>,

  externalTcpDaliPort: undefined,
  getExternalTcpDaliDataType: undefined,
  onExternalTcpDaliData: undefined,
  onBusForExternalTcpDali: undefined,
  externalTcpDaliSockets: [],
  socketWrite: ({socket, data}) => socket.write(Uint8Array.from(data)),
  get daliBusAmount() {
    return daliBus.busCount;
  },
  getDevPathFromBusIndex: (port) => daliBus.pathOf(port),

  sendCommand({bus, valueArray, sender, externalTcpDaliData}) {
    if (!bus) return log.warn('A frame for a bus that this gateway lacks was dropped.');
    const {port: busIndex} = bus;
    const end = (busStatus: number, backwordFrame = 0) => {
      if (!sender || !externalTcpDaliData) return;
      const isQuery = DaliMeshModule.getExternalTcpDaliDataType?.(externalTcpDaliData) === 'read';
      const outcome = {sender, isQuery, forwordFrame: [...valueArray], backwordFrame, busIndex, busStatus};
      tell({opcode: 'daliPassthrough', ...outcome, externalTcpDaliData});
    };
    daliBus.send(busIndex, valueArray).then(
      (answer) => end(status.sent, answer),
      (failure) => {
        log.warn(`The bus ${busIndex} took no frame:`, failure);
        end(status.failed);
      },
    );
  },

  doInit() {
    shared.doInit();
    if (!daliBus.available) return;
    const stop = daliBus.listen({
      seen: (busIndex, data) => tell({opcode: 'daliMonitor', data, busIndex}),
      shortCircuit: (busIndex) =>
        emit('notificationVendorResponse', [
          {opcode: 'daliShortCircuitWarning', busIndex} as unknown as StackVendorMessage,
        ]),
    });
    ends.push(stop);
    if (!tcpServer.available || !DaliMeshModule.externalTcpDaliPort) return;
    serveControllers(DaliMeshModule.externalTcpDaliPort).catch((failure) =>
      log.warn('Outside controllers cannot connect:', failure),
    );
  },
  doDestroy() {
    for (const end of ends) end();
    ends = [];
  },
};
