/*
 * Makes the devices that a building is furnished with, each from a serial number that also decides
 * its MAC. Every function goes through newDevice with a fixed type and then adjusts the result in
 * place.
 */
import type {Device, LightString} from './device';
import {newDevice} from './newDevice';

// Values of the device models.
export const ONE_CHANNEL = 0;
const SETTABLE = 6;
const LASER = 8;
const SENSOR = 32;
const FLEX_MODULE = 48;
const GATEWAY = 64;
/** product id */
const LIGHT_STRING = 0xfcc8;

/** driver types that decide on what a device reports */
const LASER_DRIVER = 5;
const SENSOR_DRIVER = 1;

const withDriver = (device: Device, driverType: number) => {
  // What stands on a wired bus is the usual one alone.
  Object.assign(device.profile, {driverType, rs485: undefined, modbusAddress: undefined});
  return device;
};

/**
 * One channel gives type 0, any other number type 6.
 */
export const lamp = (serial: number, channels: number) =>
  newDevice(serial, channels === 1 ? ONE_CHANNEL : SETTABLE, channels);
export const lampOfOthers = (serial: number, channels: number) =>
  Object.assign(lamp(serial, channels), {isOfOthers: true});
export const laser = (serial: number) => withDriver(newDevice(serial, LASER, 2), LASER_DRIVER);
export const sensor = (serial: number) => withDriver(newDevice(serial, SENSOR, 0), SENSOR_DRIVER);
export const flexModule = (serial: number) => newDevice(serial, FLEX_MODULE, 2);
export const gateway = (serial: number, more?: Partial<Device>) => newDevice(serial, GATEWAY, 0, more);

export function lightString(serial: number, string?: Partial<LightString>, more?: Partial<Device>): Device {
  const device = newDevice(serial, LIGHT_STRING, 1, more);
  // The string's values need a parameter of their own: newDevice sets its default string after it
  // has applied more, so a string passed in there would be overwritten.
  if (device.string) Object.assign(device.string, string);
  return device;
}
