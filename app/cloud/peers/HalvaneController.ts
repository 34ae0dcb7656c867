// What pages ask of gateways. Nobody waits for the answers: the service of the peers takes them when they come.

import {type PeerGateway, shortPeer} from '../../common/busNodes';
import type {MeshModule} from '../../common/meshModule';
import type {BusCommand} from '../../mesh/dali';
import {LOG} from '../../utils/log';
import {peerNode} from '../services/peerNode';
import {ANY, messageFrom, publishMessage} from './messages';

/** `threadId`: topic of the mesh; without one there is nobody to ask. */
interface Question {
  /** own peer id */
  textileIpfsPeer: string;
  threadId?: string;
  /** tells one order from the next, where it may be obeyed but once */
  tim?: number;
}

const SYNC_SECONDS = 2;
const log = LOG.extend('PEERS');

/** Tells whether the question is on its way. */
async function ask(opc: string, gtw: string, {textileIpfsPeer, threadId, tim}: Question): Promise<boolean> {
  if (!threadId) return false;
  try {
    const {p, cmd} = messageFrom(textileIpfsPeer, opc, gtw);
    await publishMessage(threadId, {p, cmd: {...(tim && {tim}), ...cmd}});
    return true;
  } catch (failure) {
    log.warn(`${opc} was not published:`, failure);
    return false;
  }
}

/** Hands a frame to a bus of this gateway. */
export const sendToOwnBus = ({sendCommand}: Pick<MeshModule, 'sendCommand'>, command: BusCommand): void =>
  (sendCommand as unknown as (command: BusCommand) => void)(command);

export const HalvaneController = {
  /** Puts a frame on every bus of one gateway, which has to be this device. */
  sendDaliCommand2Gateway({
    gatewayPeer,
    valueArray,
    gateways,
    meshModule,
  }: {
    gatewayPeer: string;
    valueArray: readonly number[];
    gateways: readonly PeerGateway[];
    meshModule: MeshModule;
  }): void {
    const gateway = gateways.find(({peer}) => peer === gatewayPeer);
    for (const bus of gateway?.buses ?? []) sendToOwnBus(meshModule, {bus, valueArray});
  },

  getAppVersion: (question: Question) => ask('getAppVer', ANY, question),
  getProp: ({gatewayPeer, ...question}: Question & {gatewayPeer: string}) =>
    ask('getProp', shortPeer(gatewayPeer), question),
  upgradeApp: ({gatewayPeer, ...question}: Question & {gatewayPeer: string}) =>
    ask('upgradeApp', shortPeer(gatewayPeer), {...question, tim: Date.now()}),

  /** Learns of threads that other nodes of the account have joined. */
  async textileAccountSync(): Promise<void> {
    await peerNode()
      .syncAccount(SYNC_SECONDS)
      .catch(() => undefined);
  },
};
