// What the rooms below this one do for the runtime. They put it here when they load, since imports only point upwards.

import type {MeshModule, ParsedVendorResponse, RawVendorResponse} from '../../common/meshModule';
import type {RegistrationServer} from '../../common/phoneRegistration';
import type {MeshNode} from '../../common/records';
import type {CadenceSurroundings} from '../sound/sceneCadence';

type Selected = Parameters<CadenceSurroundings['tellSelected']>[0];

export interface RuntimeServices extends RegistrationServer {
  /** Reads the vendor messages of company 0x02E5. */
  parseVendorResponse(message: RawVendorResponse): Partial<ParsedVendorResponse> | undefined;
  /** Calls an operation of the driver for each light string that is chosen on the screen. */
  tellSelected(request: Selected & Record<string, unknown>): unknown;
  /** Sends the chunks of a file that a light string has missed; an empty list says that it has got none. */
  changeSceneDatasLostChunks(request: Record<string, unknown>): Promise<unknown>;
  /** A light string has told its files, as it does when it has kept one. */
  noteFiles(meshAddress: number): void;
  sendDaliCommand2Gateway(request: {
    gatewayPeer: string;
    valueArray: number[];
    gateways: readonly MeshNode[];
    meshModule: MeshModule;
  }): unknown;
  /** Makes a thread of the peer-to-peer node. */
  addThread(name: string, key: string): Promise<{id: string}>;
}

export const services: Partial<RuntimeServices> = {};
