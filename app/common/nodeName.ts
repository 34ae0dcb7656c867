import type {MeshNode} from './records';

const SENSOR_MARK = '〒';

/** Sensors are known by the mark before their names: they keep it, and nobody else gets it. */
export function nameAfter(before: string, typed: string): string {
  const name = typed.trimStart();
  return name.startsWith(SENSOR_MARK) === before.startsWith(SENSOR_MARK) ? name : before;
}

/** Why no device can be called so beside these. */
export function refusalOfNodeName(
  name: string,
  others: readonly Pick<MeshNode, 'n'>[],
): 'DeviceNameNotEmpty' | 'DeviceNameExisted' | undefined {
  if (!name) return 'DeviceNameNotEmpty';
  return others.some(({n}) => n === name) ? 'DeviceNameExisted' : undefined;
}
