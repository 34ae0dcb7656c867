import {vorentaPackets} from '../../app/mesh/packets/vorenta';
import {hexString2ByteArray} from '../../app/utils/hex';
import {answers} from './answers';
import type {Reply} from './answers/reply';
import type {Building} from './building';
import {type Device, isThere, kindOf} from './device';
import {SUBSCRIBED_MODELS} from './newDevice';
import {createCommands} from './stack/chipCommands';
import {createMembership} from './stack/chipMembership';
import {createSession} from './stack/session';

/** What a node publishes of itself; without `messages` it is not heard any more. */
export interface NodeReport {
  address: number;
  messages?: Reply[];
}

const {VD_NODE_STATIC_INFO_GET, VD_NODE_PROFILE_CFG_GET, VD_NODE_GEN_CFG_GET, VD_NODE_DYNAMIC_INFO_GET} =
  vorentaPackets;
const published = [VD_NODE_STATIC_INFO_GET, VD_NODE_PROFILE_CFG_GET, VD_NODE_GEN_CFG_GET, VD_NODE_DYNAMIC_INFO_GET];

export const publicationOf = (device: Device): Reply[] =>
  published.flatMap(({opcode}) => answers[opcode]?.(device, [], {isRefused: false}) ?? []);

/** Changes are told together when they come this close. */
const BUNCH_MS = 100;
const MOST_AT_ONCE = 100;
/** A node that falls silent without another change is missed after this time at most. */
const HEARTBEAT_MS = 2000;
/** between messages; a gateway may fill the air more than a phone */
const INTERVAL_MS = 50;
const NO_ANSWER = -1;
const NO_TID = -1;
const RETRIES = 1;

export type MeshGateway = ReturnType<typeof createGateway>;

/** The gateway as a node that sends for others. `heard` takes what the nodes of its network publish. */
export function createGateway(building: Building, gateway: Device, heard: (reports: NodeReport[]) => void) {
  const {membership} = gateway;
  if (!membership) throw new Error('The gateway belongs to no network.');
  const {netKey, appKey, address, sno} = membership;
  const session = createSession(building);
  const {sendCommand, sendCommandRsp} = createCommands(session);
  const {configNode, setNodeGroupAddr} = createMembership(session);
  session.setKeys({netKey, appKey, address, ivIndex: 0}, [], sno);
  session.link = gateway;
  session.queue.setInterval(INTERVAL_MS);
  session.events.add('saveOrUpdateJS', ({provisionerSno = sno}) => {
    membership.sno = provisionerSno;
    building.touch();
  });

  /** last told of each node, by address */
  const told = new Map<number, string>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function tell() {
    timer = undefined;
    const reports: NodeReport[] = [];
    for (const device of building.state.devices) {
      if (device.membership?.netKey !== netKey || kindOf(device) === 'gateway') continue;
      const {isOn, levels, profile, version} = device;
      const state = isThere(device) ? JSON.stringify([isOn, levels, profile, version]) : '';
      if (told.get(device.membership.address) === state) continue;
      told.set(device.membership.address, state);
      reports.push({address: device.membership.address, messages: state ? publicationOf(device) : undefined});
    }
    for (let first = 0; first < reports.length; first += MOST_AT_ONCE)
      heard(reports.slice(first, first + MOST_AT_ONCE));
  }
  const tellSoon = () => {
    timer ??= setTimeout(tell, BUNCH_MS);
  };
  const stopListening = building.listen(tellSoon);
  const heartbeat = setInterval(tellSoon, HEARTBEAT_MS);
  tellSoon();

  return {
    send: ({opcode, params}: Reply, to: number) => sendCommand(opcode, to, params, NO_ANSWER, NO_TID, true),
    /** The parameters of the answer. */
    ask: async ({opcode, params}: Reply, to: number) =>
      ((await sendCommandRsp(opcode, to, params, opcode, 0, RETRIES, NO_TID, true)) as Reply).params,
    setGroup(to: number, deviceKey: string, group: number, isRemoved: boolean) {
      session.deviceKeys.set(to, deviceKey);
      const models = SUBSCRIBED_MODELS.map((modelId) => ({elementAddr: to, modelId, isSig: modelId <= 0xffff}));
      return setNodeGroupAddr(isRemoved, to, group, models);
    },
    release: (to: number, deviceKey: string) =>
      configNode({meshAddress: to, dhmKey: hexString2ByteArray(deviceKey)}, [], 0, false),
    stop() {
      clearTimeout(timer);
      clearInterval(heartbeat);
      stopListening();
      session.stop();
    },
  };
}
