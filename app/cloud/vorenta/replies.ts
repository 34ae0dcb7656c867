// What devices answer. Some answers end a question that is still open; all of them may say something for the store.

import type {DriverProfile} from '../../common/driverProfile';
import type {MeshCommand, MeshModule, ParsedVendorResponse, RawVendorResponse} from '../../common/meshModule';
import {reasonText} from '../../mesh/driverFailure';
import {readDriverProfile} from '../../mesh/packets/driverProfile';
import {readFields} from '../../mesh/packets/fields';
import {lightErrors} from '../../mesh/packets/lightErrors';
import {readStaticInfo} from '../../mesh/packets/staticInfo';
import {vorentaPackets as packets} from '../../mesh/packets/vorenta';
import {reportRubbish} from '../../mesh/rubbish';
import {Questions} from '../../utils/questions';
import {say} from '../../utils/say';
import {messageTo, queued} from './messages';
import {staticInfo2ReduxParam} from './staticInfo';
import {readTelemetry} from './telemetry';

const WAIT_MS = 7000;
/** Radio loses a message now and then, and nobody should wait in vain for that. */
const AGAIN_MS = 2000;

const questions = new Questions();

const waitFor = <A>(opcode: number, from: number, name: string, send: () => void): Promise<A> =>
  questions.ask<A>({opcode, from, timeoutMs: WAIT_MS, timeoutText: `${name} timeout`, send});

/** Asks again until the node answers; what it is asked then takes nobody's turn. */
function askFor<A>(meshModule: MeshModule, name: string, message: MeshCommand): Promise<A> {
  const {opcode, meshAddress} = message;
  const askAgain = () => meshModule.sendCommand({...queued(message), topic: name});
  const again = setInterval(askAgain, AGAIN_MS);
  const answer = waitFor<A>(opcode, meshAddress, name, () => meshModule.sendCommand(message));
  return answer.finally(() => clearInterval(again));
}

/** Whoever asks the same node for the same thing gets the same answer: of several requests the last alone may go out. */
function endAll<A>(opcode: number, from: number, result: A | Error): void {
  for (let asker = questions.asker<A>({opcode, from}); asker; asker = questions.asker<A>({opcode, from})) {
    if (result instanceof Error) asker.fail(result);
    else asker.answer(result);
  }
}

interface ProfileReading {
  meshAddress: number;
  profileCfg: DriverProfile;
}
export interface GenCfgReading {
  meshAddress: number;
  genCfg: number[];
}

const {VD_NODE_PROFILE_CFG_GET, VD_NODE_PROFILE_CFG_SET, VD_NODE_GEN_CFG_GET} = packets;

/** Ends with the answer, whose content goes to the store by itself. The question waits for its turn. */
export const askForInfo = (
  meshModule: MeshModule,
  from: number,
  name: 'VD_NODE_STATIC_INFO_GET' | 'VD_NODE_DYNAMIC_INFO_GET',
) => askFor<void>(meshModule, name, queued(messageTo(from, name, {})));

export const askForProfile = (meshModule: MeshModule, from: number) =>
  askFor<ProfileReading>(meshModule, 'getNodeProfileCfg', messageTo(from, 'VD_NODE_PROFILE_CFG_GET', {}));

export const askForGenCfg = (meshModule: MeshModule, from: number) =>
  askFor<GenCfgReading>(meshModule, 'getNodeGenCfg', messageTo(from, 'VD_NODE_GEN_CFG_GET', {}));

/** The driver sends it again until the node answers; what the answer says is read here. */
export const tellProfile = (meshModule: MeshModule, meshAddress: number, valueArray: number[]) => {
  const {opcode} = VD_NODE_PROFILE_CFG_SET;
  return waitFor<void>(opcode, meshAddress, 'setNodeProfileCfg', () => {
    const command = {opcode, meshAddress, valueArray, rspOpcode: opcode, immediate: true};
    meshModule.sendCommandRsp?.(command).catch(() => undefined);
  });
};

// Codes of `lightErrors` that are none.
const NONE = 0;
const ALREADY_BLINKS = 13;

type Reader = (params: number[], meshAddress: number) => Partial<ParsedVendorResponse> | undefined;

const readers: Record<number, Reader | undefined> = {
  [packets.VD_NODE_BLINK.opcode](params) {
    const {status} = readFields(packets.VD_NODE_BLINK.reply, params);
    if (status !== NONE && status !== ALREADY_BLINKS) {
      say(reasonText(new Error(lightErrors[status] ?? `LIGHT_ERROR_${status}`)), {isError: true});
    }
    return undefined;
  },

  [packets.VD_NODE_DYNAMIC_INFO_GET.opcode](params, meshAddress) {
    const readings = readTelemetry(meshAddress, params);
    endAll(packets.VD_NODE_DYNAMIC_INFO_GET.opcode, meshAddress, undefined);
    return readings && {...readings, opcode: 'DYNAMIC_INFO', meshAddress};
  },

  [packets.VD_NODE_STATIC_INFO_GET.opcode](params, meshAddress) {
    endAll(packets.VD_NODE_STATIC_INFO_GET.opcode, meshAddress, undefined);
    return {...staticInfo2ReduxParam(readStaticInfo(params)), opcode: 'STATIC_INFO', meshAddress};
  },

  [VD_NODE_PROFILE_CFG_GET.opcode](params, meshAddress) {
    const profileCfg = readDriverProfile(params);
    const reading: ProfileReading = {meshAddress, profileCfg};
    const result = profileCfg.channel ? reading : new Error('getNodeProfileCfg no channel');
    endAll(VD_NODE_PROFILE_CFG_GET.opcode, meshAddress, result);
    return {...reading};
  },

  [VD_NODE_PROFILE_CFG_SET.opcode](params, meshAddress) {
    const {status} = readFields(VD_NODE_PROFILE_CFG_SET.reply, params);
    const isDone = status.length === 4 && status.every((byte) => byte === 0);
    endAll(VD_NODE_PROFILE_CFG_SET.opcode, meshAddress, isDone ? undefined : new Error('setNodeProfileCfg failed'));
    return undefined;
  },

  [VD_NODE_GEN_CFG_GET.opcode](params, meshAddress) {
    const reading: GenCfgReading = {meshAddress, genCfg: params};
    endAll(VD_NODE_GEN_CFG_GET.opcode, meshAddress, reading);
    return {...reading};
  },

  [packets.VD_NODE_RPL_GET.opcode](params, meshAddress) {
    const {src, flag, sno} = readFields(packets.VD_NODE_RPL_GET.reply, params);
    return flag ? {} : {opcode: 'RPL_INFO', meshAddress, snos: [{src, sno}]};
  },
};

/** Bytes without which a reply says nothing, and would wipe out what is known. Some firmware leaves out the rest. */
const leastBytes: Record<number, number | undefined> = {
  [packets.VD_NODE_STATIC_INFO_GET.opcode]: 9,
  [packets.VD_NODE_DYNAMIC_INFO_GET.opcode]: 1,
  [packets.VD_NODE_RPL_GET.opcode]: 7,
};

/** Takes the place of the driver's own parser. A record without opcode says nothing to the store. */
export function parseVendorResponse(message: RawVendorResponse): Partial<ParsedVendorResponse> | undefined {
  const {opcode, meshAddress} = message;
  const read = readers[opcode];
  if (!read) return {};
  const params = message.params.map((value) => value & 0xff);
  if (params.length >= (leastBytes[opcode] ?? 0)) return read(params, meshAddress);
  reportRubbish(message);
  return {};
}
