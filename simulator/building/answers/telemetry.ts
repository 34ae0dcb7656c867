/*
 * Makes up telemetry and static information for a simulated device, as parameters ready to be
 * sent. `telemetryOf` picks a layout by the kind of device and its driver type, and the matching
 * reading fills it. For lights, power and currents follow the present levels and running times
 * follow the MAC, so repeated questions agree as long as the device is unchanged.
 */
import {headFileNumber} from '../../../app/common/driverTypes';
import {modelLabel} from '../../../app/common/models';
import {writeFields} from '../../../app/mesh/packets/fields';
import {staticInfoLayout, telemetryLayouts} from '../../../app/mesh/packets/vorenta';
import {type Device, kindOf, levelOf} from '../device';
import {softwareOf} from '../firmware';

const MAINS_V = 230;
const MAINS_HZ = 50;
/** of one channel at full level */
const CHANNEL_W = 10;
const CHANNEL_V = 36;

const macBytes = ({mac}: Device) => mac.split(':').map((pair) => Number.parseInt(pair, 16));
/** Devices of the same type have run for different times. */
const hoursOf = (device: Device) => 100 + (macBytes(device)[5] ?? 0);

/**
 * Fractions from 0 to 1, all 0 while the device is off or without power, since the levels it keeps
 * must not count as light then.
 */
const shining = (device: Device) => device.levels.map((level) => (levelOf(device) ? level / 100 : 0));
/**
 * The sum starts at 1 W, drawn even when dark: levels [100, 50] give 1 + 10 + 5 = 16.
 */
const wattsOf = (device: Device) => shining(device).reduce((sum, level) => sum + level * CHANNEL_W, 1);

const readings = {
  light1: (device: Device) =>
    writeFields(telemetryLayouts.light1, {
      uptimeMin: hoursOf(device) * 60,
      inputVoltage: MAINS_V,
      inputCurrent: (wattsOf(device) * 1000) / MAINS_V,
      inputPower: wattsOf(device),
      inputFrequency: MAINS_HZ,
      powerFactor: 950,
      temperature: 35,
      activeEnergy: hoursOf(device) * CHANNEL_W,
      failure1: 0,
      failure2: 0,
      operativeMode: 1,
      channels: shining(device).map((level) => ({
        voltage: CHANNEL_V * 10,
        current: (level * CHANNEL_W * 100) / CHANNEL_V,
      })),
    }),
  // Takes other scales than `light1`: channel voltage is 36 here and 360 there, current at full
  // level about 278 against 28, power factor 95 against 950.
  light3: (device: Device) =>
    writeFields(telemetryLayouts.light3, {
      inputFrequency: MAINS_HZ,
      powerFactor: 95,
      inputCurrent: (wattsOf(device) * 1000) / MAINS_V,
      inputVoltage: MAINS_V,
      inputPower: wattsOf(device),
      lampOnTime: hoursOf(device),
      activeEnergy: hoursOf(device) * CHANNEL_W,
      internalTemperature: 35,
      externalTemperature: 24,
      driverOpTime: hoursOf(device) * 2,
      channels: shining(device).map((level) => ({
        voltage: CHANNEL_V,
        current: (level * CHANNEL_W * 1000) / CHANNEL_V,
        power: level * CHANNEL_W,
        failure: 0,
      })),
    }),
  sensor2: () => writeFields(telemetryLayouts.sensor2, {humidity: 250, temperature: 215, CO2: 640, illuminance: 420}),
};

/** Name of the layout in which a device of this model and driver type tells its telemetry. */
export const telemetryLayoutOf = (type: number, driverType: number) =>
  kindOf({type}) === 'sensor'
    ? 'sensor2'
    : kindOf({type}) + (headFileNumber(type, modelLabel(type) ?? '', driverType) ?? '');

/** Empty where the firmware has no layout that is known outside. */
export function telemetryOf(device: Device): number[] {
  // The name may be one without a reading, such as light2. The cast hides that from the compiler,
  // so the optional call below is needed, and [0] is sent.
  const reading = readings[telemetryLayoutOf(device.type, device.profile.driverType) as keyof typeof readings];
  return reading?.(device) ?? [0];
}

/**
 * Does not depend on the light: two channels give a maximum of 20 W whether on or off.
 */
export function staticInfoOf(device: Device): number[] {
  return writeFields(staticInfoLayout, {
    baseFamily: 0,
    baseModel: device.type,
    baseSoftware: softwareOf(device, '_BASE'),
    baseHardware: [1, 0],
    baseFlags: 0,
    series: 1,
    model: device.type,
    maxPower: CHANNEL_W * device.levels.length,
    maxVoltage: CHANNEL_V,
    channel: device.levels.length,
    commType: 0,
    proxySoftware: softwareOf(device, '_PROXY'),
    proxyHardware: [1, 0, 0, 0],
    proxyDelta: 0,
    serial: [...macBytes(device), ...macBytes(device)],
    manuDate: Date.UTC(2024, 0, 15) / 1000,
  });
}
