import {headFileNumber} from './driverTypes';
import {getModelIdStringType, modelOf} from './nodeKinds';
import type {MeshNode} from './records';

/** Names the layout in which the device tells its readings. */
export function headFileOf(node: MeshNode, driverType?: number): string {
  const kind = getModelIdStringType({node});
  // Sensors have a single one.
  return kind === 'sensor' ? 'sensor2' : `${kind}${headFileNumber(node.t, modelOf(node), driverType) ?? ''}`;
}
