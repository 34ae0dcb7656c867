import type {UnclaimedNode} from '../../common/records';
import {CompositionData} from '../../mesh/compositionData';
import {PrivateDevice} from '../../mesh/deviceCompositions';

/** Known before the claim for light strings alone. */
export const compositionOf = ({t}: Pick<UnclaimedNode, 't'>): number[] => PrivateDevice.filterWithPid(t)?.cpsData ?? [];

/** A device takes one address for each. */
export const elementsOf = (device: Pick<UnclaimedNode, 't'>): number =>
  CompositionData.from(compositionOf(device)).elements?.length || 1;
