import {ALL_NODES} from './air';
import {type Device, kindOf, PREVIOUS_LEVEL} from './device';
import {compositionOf, nodeInfoFor} from './identity';

/** Keys of a network as the app writes them, 16 characters each. */
export interface NetworkKeys {
  netKey: string;
  appKey: string;
}

const hexByte = (value: number) => (value & 0xff).toString(16).toUpperCase().padStart(2, '0');
const macOf = (serial: number) =>
  ['A4', 'C1', '38', hexByte(serial >> 16), hexByte(serial >> 8), hexByte(serial)].join(':');

/** What listens to groups: on and off, level, and the maker's own model. */
export const SUBSCRIBED_MODELS = [0x1000, 0x1002, 0x010002e5];
/** 115200 baud, 8 bits, no parity, 1 stop bit */
const USUAL_RS485 = 0x17;
const CLOSEST_RSSI = -42;
const FARTHEST_RSSI = -88;

/** `channels` 0: a device that does not shine. `serial` makes its MAC. */
export function newDevice(serial: number, type: number, channels: number, more: Partial<Device> = {}): Device {
  const device: Device = {
    mac: macOf(serial),
    type,
    version: '60',
    isPowered: true,
    isInReach: true,
    rssi: CLOSEST_RSSI - ((serial * 7) % (CLOSEST_RSSI - FARTHEST_RSSI)),
    isOn: false,
    levels: Array<number>(channels).fill(100),
    alarms: [],
    profile: {
      driverType: 0,
      channel: Math.max(1, channels),
      powerUpLevel: PREVIOUS_LEVEL,
      autoDetect: 0,
      rs485: USUAL_RS485,
      modbusAddress: 1,
    },
    ...more,
  };
  if (kindOf(device) === 'lightString') {
    // From the factory they shine white.
    const effect = [1, 0, 255, 255, 255];
    device.string = {bulbs: 200, scene: 0, speed: 0, effect, brightness: 255, files: [], chunks: []};
  }
  return device;
}

/** Device keys only have to differ from each other. */
export const deviceKeyOf = ({mac}: Pick<Device, 'mac'>) => mac.replaceAll(':', '').padStart(32, '5A');

/** Puts a device into a network, as if the app had claimed it and added it to the groups long ago. */
export function settle(device: Device, {netKey, appKey}: NetworkKeys, address: number, groups: number[] = []): Device {
  const deviceKey = deviceKeyOf(device);
  device.membership = {
    netKey,
    appKey,
    deviceKey,
    address,
    elementCnt: nodeInfoFor(compositionOf(device), address, deviceKey).elementCnt,
    groups: Object.fromEntries(
      groups.filter((group) => group !== ALL_NODES).map((group) => [group, SUBSCRIBED_MODELS]),
    ),
    heard: {},
    sno: 0,
  };
  return device;
}

/** Takes devices in, one after the other; each with the groups that it belongs to. */
export function settleAll(network: NetworkKeys, members: [Device, ...number[]][]): Device[] {
  let address = 1;
  return members.map(([device, ...groups]) => {
    settle(device, network, address, groups);
    address += device.membership?.elementCnt ?? 1;
    return device;
  });
}
