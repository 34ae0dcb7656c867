// Puts a house with peer gateways behind the doors of the app.

import {config} from '../../app/configs/config';
import type {StandIns} from '../../app/platform/backing';
import {device} from '../../app/platform/device';
import {files} from '../../app/platform/files';
import type {PackageFacts} from '../../app/platform/packageReader/types';
import {createDaliBuses, runGateway} from './gateway';
import {type HouseState, SEED} from './house';
import {createPeerNetwork, type PeerNetwork} from './network';
import {connectNode} from './remoteNode';

/** The name by which the app knows that it runs on the panel computer. */
const PANEL_COMPUTER = 'QUAD-CORE A40i OKA40i_C';

export interface OpenHouse extends HouseState {
  peers: PeerNetwork;
  /** what the root shell was told */
  lines: string[];
}

export const ownPackage: PackageFacts = {packageId: 'org.sample.house', certificate: 'aa'};

/** In place of a package any file will do that tells the same in JSON. */
const readPackage = async (path: string): Promise<PackageFacts | undefined> => {
  try {
    return JSON.parse(await files.readText(path));
  } catch {
    return undefined;
  }
};

function panelComputer(lines: string[], buses: HouseState['gateways'][number]['buses'], changed: () => void): StandIns {
  return {
    daliBus: createDaliBuses(buses, changed),
    device: {facts: {...device.facts, name: PANEL_COMPUTER}},
    packageReader: {available: true, own: async () => ownPackage, read: readPackage},
    shell: {
      available: true,
      async run(line) {
        lines.push(line);
        return line.includes('pm install') ? 'Success' : '';
      },
    },
  };
}

/**
 * `changed` is called after each change of the state. `server`: holds the network, so that apps in several browsers meet;
 * else it is in this page, with all gateways.
 */
export function openHouse(
  state: HouseState,
  changed: () => void,
  server?: string,
): {house: OpenHouse; standIns: StandIns} {
  const peers = createPeerNetwork(state.network);
  peers.listen(changed);
  const others = state.gateways.filter(({peer}) => peer !== state.own);
  if (!server) for (const gateway of others) runGateway(peers, gateway, changed);
  // Off in every edition: gateways that want it are set up for it.
  config.isCrenviaEnabled = true;
  const peerNode = server ? connectNode(server, {id: state.own, seed: SEED}) : peers.nodeOf(state.own);
  const lines: string[] = [];
  const own = state.gateways.find(({peer}) => peer === state.own);
  return {
    house: {...state, peers, lines},
    standIns: {peerNode, ...(own && panelComputer(lines, own.buses, changed))},
  };
}
