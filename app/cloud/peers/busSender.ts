// The way of a command to the lamps on a bus: straight onto it where this device is the gateway that has it, else as a message
// to that gateway.

import {
  type BusNodeAddress,
  type GatewayBus,
  gatewayWith,
  type PeerGateway,
  parseBusNodeAddress,
  shortPeer,
} from '../../common/busNodes';
import type {MeshModule} from '../../common/meshModule';
import {t} from '../../configs/t';
import {LOG} from '../../utils/log';
import {peerNode} from '../services/peerNode';
import {sendToOwnBus} from './HalvaneController';
import {type PeerCommandMessage, publishMessage} from './messages';

export interface BusFrame {
  valueArray: readonly number[];
  /** radio buses only */
  opcode?: number;
}

export interface BusRoad {
  /** Commands for others are dropped without a word. */
  gateways: readonly PeerGateway[];
  /** own peer id */
  ownPeer: string;
  /** of the mesh, see `topicOfMesh` */
  topic: string | undefined;
  driver: Pick<MeshModule, 'sendCommand' | 'defaultAllGroupAddress'>;
  /** Called with true when a message to a gateway begins its way, and with false when it ends. */
  setBusy?(isBusy: boolean): void;
  /** `text` for the user. */
  notReached?(text: string, gateway: PeerGateway): void;
}

export interface BusSender {
  /** To a lamp or group, by the text that is its address. */
  toOne(address: unknown, frame: BusFrame): Promise<void>;
  /** To every bus that has lamps. */
  toAll(frame: BusFrame): Promise<void>;
}

interface Target {
  gateway: PeerGateway;
  bus: GatewayBus;
  place: BusNodeAddress;
}

const hasNodes = ({length}: GatewayBus) => length !== 0;
const isOwn = ({ownPeer}: BusRoad, {peer}: PeerGateway) => shortPeer(peer) === shortPeer(ownPeer);
const radioOf = ({type, pan, chn}: GatewayBus) => (type === 'lora' ? {pan, chn} : {});

function targetOf({gateways}: BusRoad, address: unknown): Target | undefined {
  const place = parseBusNodeAddress(address);
  const gateway = place && gatewayWith(gateways, place.p);
  const bus = gateway?.buses.find(({port}) => port === place?.b);
  return place && gateway && bus && {gateway, bus, place};
}

/** Over a relay, since phone and gateway are seldom in one network. */
async function tellGateway(road: BusRoad, gateway: PeerGateway, message: PeerCommandMessage): Promise<void> {
  road.setBusy?.(true);
  try {
    await peerNode().connect(`/p2p-circuit/p2p/${gateway.peer}`);
    if (!road.topic) throw new Error('The mesh has no thread.');
    await publishMessage(road.topic, message);
  } catch (failure) {
    LOG.extend('PEERS').warn('A gateway was not reached:', failure);
    road.notReached?.(`${t('Gateway')} ${gateway.name} ${t('NotConnect')}`, gateway);
  } finally {
    road.setBusy?.(false);
  }
}

/** For DALI buses, whose frames hold the address of the lamp. Radio buses get it beside the frame. */
export function wiredBuses(road: BusRoad): BusSender {
  const head = (gateway: PeerGateway) => ({
    tim: Date.now(),
    src: shortPeer(road.ownPeer),
    gtw: shortPeer(gateway.peer),
  });
  return {
    async toOne(address, {valueArray, opcode}) {
      const target = targetOf(road, address);
      if (!target) return;
      const {gateway, bus, place} = target;
      if (isOwn(road, gateway)) return sendToOwnBus(road.driver, {bus, meshAddress: place.a, opcode, valueArray});
      const radio = bus.type === 'lora' && {dst: place.a, opc: opcode};
      const cmd = {...head(gateway), bus: place.b, opd: valueArray, ...radio};
      await tellGateway(road, gateway, {p: 'tc', cmd, ...radioOf(bus)});
    },

    async toAll({valueArray}) {
      for (const gateway of road.gateways) {
        const buses = gateway.buses.filter(hasNodes);
        if (isOwn(road, gateway)) for (const bus of buses) sendToOwnBus(road.driver, {bus, valueArray});
        else if (gateway.buses.length) {
          const opd = buses.map(({port}) => ({bus: port, val: valueArray}));
          await tellGateway(road, gateway, {p: 'tc', cmd: {...head(gateway), opc: 'dalis', opd}});
        }
      }
    },
  };
}

/** For LoRa buses, as their gateways know it: published without looking for them first, a message a bus. */
export function radioBuses(road: BusRoad): BusSender {
  async function send({gateway, bus, place}: Target, {valueArray, opcode}: BusFrame): Promise<void> {
    if (isOwn(road, gateway)) return sendToOwnBus(road.driver, {bus, meshAddress: place.a, opcode, valueArray});
    if (!road.topic) throw new Error('The mesh has no thread.');
    const cmd = {gtw: place.p, bus: place.b, dst: place.a, opc: opcode, opd: valueArray};
    await publishMessage(road.topic, {p: 'tc', cmd, ...radioOf(bus)});
  }
  /** Whoever is told nothing of it tries again. */
  const quietly = (work: Promise<void>) =>
    work.catch((failure) => LOG.extend('PEERS').warn('A command was not published:', failure));

  return {
    async toOne(address, frame) {
      const target = targetOf(road, address);
      if (target) await quietly(send(target, frame));
    },
    toAll: (frame) =>
      quietly(
        (async () => {
          const a = road.driver.defaultAllGroupAddress ?? 0;
          for (const gateway of road.gateways) {
            const p = shortPeer(gateway.peer);
            for (const bus of gateway.buses.filter(hasNodes)) {
              await send({gateway, bus, place: {p, b: bus.port, a}}, frame);
            }
          }
        })(),
      ),
  };
}
