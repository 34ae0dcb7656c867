import {config} from '../configs/config';
import {selectionIn} from '../mesh/runtime/selection';
import {viewOf} from '../mesh/runtime/view';
import type {RootState} from '../store/rootReducer';

/** What the user has chosen, as the operations of the controller take it. */
export const chosenIn = (state: RootState) => ({
  ...selectionIn(viewOf(state)),
  nodesOta: state.device.meshOta,
  isSwGroup: config.swGroup,
  nonlinearEffectSpeed: config.nonlinearEffectSpeed,
});
