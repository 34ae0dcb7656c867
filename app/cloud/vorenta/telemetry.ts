// Readings that devices send over the mesh, as screens show them. Which layout a device uses is known only to whoever
// asked it, so that is remembered until the answer is there.

import {readFields} from '../../mesh/packets/fields';
import {telemetryLayouts as layouts} from '../../mesh/packets/vorenta';
import type {NodeReport} from '../actions/changes';
import {currentTxt, dynamicInfo2ReduxParam, voltageTxt} from '../telemetry';

type Bytes = readonly number[];

const AMPERE = 1000;
const twoDecimals = (value: number) => value.toFixed(2);

const readers: Record<string, ((bytes: Bytes) => NodeReport) | undefined> = {
  light1(bytes) {
    const {failure1, failure2, channels, inputCurrent, powerFactor, unused, ...info} = readFields(
      layouts.light1,
      bytes,
    );
    const dynamicInfo = {
      ...info,
      inputCurrent: inputCurrent / AMPERE,
      powerFactor: twoDecimals(powerFactor / 1000),
      failureMode: [failure1, failure2],
    };
    return {
      ...dynamicInfo2ReduxParam({dynamicInfo}),
      voltage: channels.map(({voltage}) => voltageTxt(voltage)),
      current: channels.map(({current}) => currentTxt(current)),
    };
  },
  light3(bytes) {
    const {channels, inputCurrent, powerFactor, ...info} = readFields(layouts.light3, bytes);
    const dynamicInfo = {
      ...info,
      inputCurrent: inputCurrent / AMPERE,
      powerFactor: twoDecimals(powerFactor / 100),
      voltage: channels.map(({voltage}) => voltage),
      current: channels.map(({current}) => current / AMPERE),
      ledPower: channels.map(({power}) => power),
      failureMode: channels.map(({failure}) => failure),
    };
    return dynamicInfo2ReduxParam({dynamicInfo});
  },
  sensor2(bytes) {
    const {humidity, temperature, CO2, illuminance} = readFields(layouts.sensor2, bytes);
    const dynamicInfo = {
      humidity: Math.round(humidity / 10),
      temperature: Math.round(temperature / 10),
      CO2,
      illuminance,
    };
    // A sensor says nothing of failures.
    const {isFailure, ...readings} = dynamicInfo2ReduxParam({dynamicInfo});
    return readings;
  },
};

const WAIT_MS = 7000;

/** names of the layouts by unicast address */
const asked = new Map<number, string>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** The next telemetry of this node is in that layout. */
export function expectTelemetry(meshAddress: number, layout: string): void {
  asked.set(meshAddress, layout);
  clearTimeout(timer);
  timer = setTimeout(() => asked.delete(meshAddress), WAIT_MS);
}

/** Nothing when nobody has asked, or when the layout is none of those known. */
export function readTelemetry(meshAddress: number, bytes: Bytes): NodeReport | undefined {
  const layout = asked.get(meshAddress) ?? '';
  clearTimeout(timer);
  asked.delete(meshAddress);
  return Object.hasOwn(readers, layout) ? readers[layout]?.(bytes) : undefined;
}
