/*
 * Answers the messages of `vorentaPackets` for devices other than light strings. `toAnswer` ties a
 * packet's opcode to its entry in `acts`: the parameters are read by the request layout, the act
 * changes the device or collects bytes, and those bytes go out under the same opcode. An act that
 * returns undefined sends nothing. The raw parameters are passed along too, because the layout of
 * a profile depends on their length.
 */
import {cbc} from '@noble/ciphers/aes.js';
import {type Layout, readFields, type Values, writeFields} from '../../../app/mesh/packets/fields';
import {vorentaPackets as packets, profileForm, profileLayouts} from '../../../app/mesh/packets/vorenta';
import {type Device, isLaser, kindOf, levelOf, restart, setLevels} from '../device';
import type {Answer, Circumstances} from './reply';
import {staticInfoOf, telemetryOf} from './telemetry';

const FAILED = 1;
const ALREADY_BLINKS = 13;

type PacketName = keyof typeof packets;
type RequestOf<N extends PacketName> = Values<(typeof packets)[N]['request']>;
type Act<N extends PacketName> = (
  device: Device,
  request: RequestOf<N>,
  circumstances: Circumstances,
  params: number[],
) => number[] | undefined;

const profileOf = ({profile, isOld}: Device) => {
  const {channel, driverType, ...rest} = profile;
  return isOld
    ? writeFields(profileLayouts.old, {channel})
    : writeFields(profileLayouts.current, {channel, driverType, ...rest});
};

function setProfile(device: Device, params: number[]) {
  const written = Object.entries(readFields(profileLayouts[profileForm(params.length)] as Layout, params));
  // Fields that were read as undefined are skipped, so a short form does not wipe what the profile
  // holds.
  Object.assign(device.profile, Object.fromEntries(written.filter(([, value]) => value !== undefined)));
  const {channel} = device.profile;
  // Levels follow the number of channels: [80, 40] becomes [80, 40, 100] with three and [80] with
  // one.
  device.levels = Array.from({length: channel}, (_, index) => device.levels[index] ?? 100);
}

/**
 * A list that does not have one level for each channel is ignored as a whole.
 */
function setFittingLevels(device: Device, levels: number[], transitionMs?: number) {
  if (levels.length === device.levels.length) setLevels(device, levels, transitionMs);
}

/**
 * The text must be four digits, two for each level: 8040 gives [80, 40], so 99 is the highest.
 * Other text gives undefined, and so does a wrong padding or key length, which makes the cipher
 * throw.
 */
function decipher(key: number[], ciphertext: number[], iv: number[]): number[] | undefined {
  try {
    const text = String.fromCharCode(
      ...cbc(Uint8Array.from(key), Uint8Array.from(iv)).decrypt(Uint8Array.from(ciphertext)),
    );
    return /^\d{4}$/.test(text) ? [Number(text.slice(0, 2)), Number(text.slice(2))] : undefined;
  } catch {
    return undefined;
  }
}

const shines = ({levels}: Device) => levels.length > 0;

const acts: {[N in PacketName]: Act<N>} = {
  VD_NODE_STATIC_INFO_GET: staticInfoOf,
  VD_NODE_DYNAMIC_INFO_GET: telemetryOf,
  // The first byte is what shines now, the others what is kept: a device that is off with [80, 40]
  // tells [0, 80, 40].
  VD_NODE_GEN_CFG_GET: (device) => [levelOf(device), ...device.levels],
  VD_NODE_LEVELS_SET: (device, {levels, transitionMs}, {isRefused}) => {
    if (!isRefused) setFittingLevels(device, levels, transitionMs);
    return undefined;
  },
  VD_NODE_CHANNELS_SET: (device, {channels}, {isRefused}) => {
    if (!isRefused && shines(device)) setLevels(device, channels.slice(0, device.levels.length));
    return undefined;
  },
  VD_NODE_BLINK: (device, {period, count}, {isRefused}) => {
    if (isRefused || !shines(device)) return [FAILED];
    // A second order does not prolong the first; it is turned down until that has ended.
    if ((device.blinksUntil ?? 0) > Date.now()) return [ALREADY_BLINKS];
    device.blinksUntil = Date.now() + period * count;
    return [0];
  },
  VD_NODE_PROFILE_CFG_GET: profileOf,
  VD_NODE_PROFILE_CFG_SET: (device, _request, {isRefused}, params) => {
    if (!isRefused) setProfile(device, params);
    return [0, 0, 0, Number(isRefused)];
  },
  VD_NODE_LASER_LEVELS_SET: (device, {ciphertext, iv}, {laserKey}) => {
    const levels = isLaser(device) && laserKey && decipher(laserKey, ciphertext, iv);
    if (levels) setFittingLevels(device, levels);
    return undefined;
  },
  VD_NODE_REBOOT: (device, _request, {isRefused}) => {
    if (!isRefused) restart(device);
    return undefined;
  },
  VD_NODE_RPL_GET: ({membership}, {src}) => {
    // The device's own counter is in `sno`, those of other sources are in `heard`; flag 1 tells
    // that no number is known. The mask cuts off the IV index above the 24 bits: 0x01000005 is
    // told as 5.
    const sno = src === membership?.address ? membership.sno : membership?.heard[src];
    return writeFields(packets.VD_NODE_RPL_GET.reply, {
      src,
      flag: Number(sno === undefined),
      sno: (sno ?? 0) & 0xffffff,
    });
  },
  VD_NODE_RPL_SET: ({membership}, {src, sno}) => {
    if (src === membership?.address) membership.sno = sno;
    else if (membership) membership.heard[src] = sno;
    return undefined;
  },
};

const toAnswer = <N extends PacketName>(name: N): [number, Answer] => {
  const {opcode, request} = packets[name];
  const act: Act<N> = acts[name];
  return [
    opcode,
    (device, params, circumstances) => {
      if (kindOf(device) === 'lightString') return undefined;
      const reply = act(device, readFields(request as Layout, params) as RequestOf<N>, circumstances, params);
      return reply && {opcode, params: reply};
    },
  ];
};

export const vorentaAnswers: Record<number, Answer> = Object.fromEntries(
  (Object.keys(packets) as PacketName[]).map(toAnswer),
);
