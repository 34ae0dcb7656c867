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
import {sleepMs} from '../../utils/timing';
import {peerNode} from '../services/peerNode';
import {areLinksExpected, untilThere} from './connected';
import {type GatewayMessage, tellInTurn} from './gatewayQueues';
import {sendToOwnBus} from './HalvaneController';
import {type PeerCommandMessage, publishMessage} from './messages';

export interface BusFrame {
  valueArray: readonly number[];
  /** radio buses only */
  opcode?: number;
}

export interface BusRoad {
  /** those that are switched on; nobody else is told anything */
  gateways: readonly PeerGateway[];
  /** own peer id; like the topic it may be known only some moments after the start of the app */
  readonly ownPeer: string;
  /** of the mesh, see `topicOfHouse` */
  readonly topic: string | undefined;
  /** The phone is in the mesh, as gateways with radio buses want it. */
  readonly isLinked?: boolean;
  /** Gateways with radio buses are looked for before they are told anything, as those with wired buses always are. */
  looksFirst?: boolean;
  driver: Pick<MeshModule, 'sendCommand' | 'defaultAllGroupAddress'>;
  /** Called with true when a message to a gateway begins its way, and with false when it ends. */
  setBusy?(isBusy: boolean): void;
  /** `text` for the user, which takes the place of the one before: it names all that this press has missed so far. */
  notReached?(text: string, gateway?: PeerGateway): void;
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

const RETRY_MS = 500;

const hasNodes = ({length}: GatewayBus) => length !== 0;
const isOwn = ({ownPeer}: BusRoad, {peer}: PeerGateway) => shortPeer(peer) === shortPeer(ownPeer);
/** Without a thread nobody would hear it. */
export const isRadioReady = ({topic, isLinked}: BusRoad) => !!topic && !!isLinked;
const radioOf = ({type, pan, chn}: GatewayBus) => (type === 'lora' ? {pan, chn} : {});

function targetOf({gateways}: BusRoad, address: unknown): Target | undefined {
  const place = parseBusNodeAddress(address);
  const gateway = place && gatewayWith(gateways, place.p);
  const bus = gateway?.buses.find(({port}) => port === place?.b);
  return place && gateway && bus && {gateway, bus, place};
}

/** Why there is no such target: somebody has taken the bus away, or the gateway is switched off. */
const obstacleOf = ({gateways}: BusRoad, address: unknown) =>
  t(gatewayWith(gateways, parseBusNodeAddress(address)?.p ?? '') ? 'BusGone' : 'DeviceOffline');

/** Over a relay, since phone and gateway are seldom in one network. */
async function connectTo(peer: string): Promise<void> {
  for (;;) {
    try {
      return await peerNode().connect(`/p2p-circuit/p2p/${peer}`);
    } catch (failure) {
      if (!areLinksExpected()) throw failure;
      await sleepMs(RETRY_MS);
    }
  }
}

const publish = async ({topic}: BusRoad, message: PeerCommandMessage): Promise<void> => {
  if (!topic) throw new Error('The mesh has no thread.');
  await publishMessage(topic, message);
};

interface Delivery extends Pick<GatewayMessage, 'lamps' | 'kind'> {
  /** what a message needs */
  isReady(): boolean;
  /** for the own buses */
  toBuses(): void;
  connect(): Promise<void>;
  publish(): Promise<void>;
}

/**
 * Puts the frames onto the own buses, or has a message tell the gateway of them. Right after the start it may have to wait
 * for its turn until this node knows who it is; from the press on the user sees that something is under way.
 */
async function deliver(
  road: BusRoad,
  gateway: PeerGateway,
  {isReady, toBuses, connect, publish, ...which}: Delivery,
): Promise<void> {
  const isHere = () => !!road.ownPeer && isOwn(road, gateway);
  const isForOthers = !isHere();
  if (isForOthers) road.setBusy?.(true);
  try {
    await tellInTurn(gateway.peer, {
      ...which,
      async connect() {
        await untilThere(() => isHere() || (!!road.ownPeer && isReady()));
        if (!isHere()) await connect();
      },
      publish: async () => (isHere() ? toBuses() : publish()),
    });
  } finally {
    if (isForOthers) road.setBusy?.(false);
  }
}

/** Names each gateway that a press does not reach, with those before it. */
function missedOn(road: BusRoad) {
  const names = new Set<string>();
  return (gateway: PeerGateway, failure: unknown) => {
    LOG.extend('PEERS').warn('A gateway was not reached:', failure);
    names.add(gateway.name);
    road.notReached?.(`${t('Gateway')} ${[...names].join(', ')} ${t('NotConnect')}`, gateway);
  };
}

/** For DALI buses, whose frames hold the address of the lamp. Radio buses get it beside the frame. */
export function wiredBuses(road: BusRoad): BusSender {
  const miss = missedOn(road);

  /** `given` and `more`: what the message holds beside its head. */
  async function send(
    gateway: PeerGateway,
    {given, more, ...which}: Pick<Delivery, 'lamps' | 'toBuses'> & {given: object; more?: object},
  ): Promise<void> {
    const head = () => ({tim: Date.now(), src: shortPeer(road.ownPeer), gtw: shortPeer(gateway.peer)});
    try {
      await deliver(road, gateway, {
        ...which,
        isReady: () => !!road.topic,
        connect: () => connectTo(gateway.peer),
        publish: () => publish(road, {p: 'tc', cmd: {...head(), ...given}, ...more}),
      });
    } catch (failure) {
      miss(gateway, failure);
    }
  }

  return {
    async toOne(address, {valueArray, opcode}) {
      const target = targetOf(road, address);
      if (!target) return road.notReached?.(obstacleOf(road, address));
      const {gateway, bus, place} = target;
      const radio = bus.type === 'lora' && {dst: place.a, opc: opcode};
      await send(gateway, {
        lamps: String(address),
        toBuses: () => sendToOwnBus(road.driver, {bus, meshAddress: place.a, opcode, valueArray}),
        given: {bus: place.b, opd: valueArray, ...radio},
        more: radioOf(bus),
      });
    },

    async toAll({valueArray}) {
      const toGateway = (gateway: PeerGateway) => {
        const buses = gateway.buses.filter(hasNodes);
        return send(gateway, {
          toBuses: () => buses.forEach((bus) => void sendToOwnBus(road.driver, {bus, valueArray})),
          given: {opc: 'dalis', opd: buses.map(({port}) => ({bus: port, val: valueArray}))},
        });
      };
      await Promise.all(road.gateways.filter(({buses}) => buses.length).map(toGateway));
    },
  };
}

/** For LoRa buses, as their gateways know it: a message a bus. */
export function radioBuses(road: BusRoad): BusSender {
  const miss = missedOn(road);

  async function send(gateway: PeerGateway, lamps: string | undefined, targets: Target[], frame: BusFrame) {
    const {valueArray, opcode} = frame;
    try {
      await deliver(road, gateway, {
        lamps,
        kind: opcode,
        isReady: () => isRadioReady(road),
        toBuses: () =>
          targets.forEach(({bus, place}) => {
            sendToOwnBus(road.driver, {bus, meshAddress: place.a, opcode, valueArray});
          }),
        async connect() {
          if (!isRadioReady(road)) road.notReached?.(t('NotConnect'), gateway);
          else if (road.looksFirst) await connectTo(gateway.peer);
        },
        async publish() {
          for (const {bus, place} of isRadioReady(road) ? targets : []) {
            const cmd = {gtw: place.p, bus: place.b, dst: place.a, opc: opcode, opd: valueArray};
            await publish(road, {p: 'tc', cmd, ...radioOf(bus)});
          }
        },
      });
    } catch (failure) {
      if (road.looksFirst) miss(gateway, failure);
      // Whoever is told nothing of it tries again.
      else LOG.extend('PEERS').warn('A command was not published:', failure);
    }
  }

  return {
    async toOne(address, frame) {
      const target = targetOf(road, address);
      if (!target) return road.notReached?.(obstacleOf(road, address));
      await send(target.gateway, String(address), [target], frame);
    },
    async toAll(frame) {
      const a = road.driver.defaultAllGroupAddress ?? 0;
      const toGateway = (gateway: PeerGateway) => {
        const p = shortPeer(gateway.peer);
        const targets = gateway.buses.filter(hasNodes).map((bus) => ({gateway, bus, place: {p, b: bus.port, a}}));
        return send(gateway, undefined, targets, frame);
      };
      await Promise.all(road.gateways.filter(({buses}) => buses.some(hasNodes)).map(toGateway));
    },
  };
}
