// Puts a house with peer gateways behind the doors of the app.

import {PANEL_COMPUTER} from '../../app/configs/config';
import type {StandIns} from '../../app/platform/backing';
import {device} from '../../app/platform/device';
import {files} from '../../app/platform/files';
import {serveLan} from '../lan';
import {createDaliBuses, type GatewayState, runGateway} from './gateway';
import {type HouseState, SEED} from './house';
import {createPeerNetwork, ipOf, type PeerNetwork} from './network';
import {connectNode} from './remoteNode';
import {ownPackage, readPackage} from './uploads';

export interface OpenHouse extends HouseState {
  peers: PeerNetwork;
  /** what the root shell was told */
  lines: string[];
}

/** On phones too: the app looks into a package before it sends it. */
const packageReader: StandIns['packageReader'] = {
  available: true,
  own: async () => ownPackage,
  read: async (path) => readPackage(await files.readText(path).catch(() => '')),
};

interface Panel {
  gateway: GatewayState;
  lines: string[];
  changed(): void;
  server?: string;
}

function panelComputer({gateway, lines, changed, server}: Panel): StandIns {
  return {
    daliBus: createDaliBuses(gateway.buses, changed),
    device: {facts: {...device.facts, name: PANEL_COMPUTER}},
    tcpServer: {
      available: !!server,
      listen: async (port, handlers) => serveLan(server ?? '', `${ipOf(gateway.peer)}:${port}`, handlers),
    },
    shell: {
      available: true,
      async run(line) {
        lines.push(line);
        return line.includes('pm install') ? 'Success' : '';
      },
    },
  };
}

interface Surroundings {
  /** the stand-in server */
  server?: string;
  /** It holds the network, so that apps in several browsers meet; else that is in this page, with all gateways. */
  isShared: boolean;
  /** Called after each change of the state. */
  changed(): void;
}

export function openHouse(
  state: HouseState,
  {server, isShared, changed}: Surroundings,
): {house: OpenHouse; standIns: StandIns} {
  const peers = createPeerNetwork(state.network);
  peers.listen(changed);
  const others = state.gateways.filter(({peer}) => peer !== state.own);
  if (!isShared) for (const gateway of others) runGateway(peers, gateway, changed, server);
  const peerNode = server && isShared ? connectNode(server, {id: state.own, seed: SEED}) : peers.nodeOf(state.own);
  const lines: string[] = [];
  const gateway = state.gateways.find(({peer}) => peer === state.own);
  return {
    house: {...state, peers, lines},
    standIns: {peerNode, packageReader, ...(gateway && panelComputer({gateway, lines, changed, server}))},
  };
}
