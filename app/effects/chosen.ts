import {config} from '../configs/config';
import type {RootState} from '../store/rootReducer';
import {selectionIn} from '../store/selection';
import {viewOf} from '../store/view';

/** What the user has chosen, as the operations of the controller take it. */
export const chosenIn = (state: RootState) => ({
  ...selectionIn(viewOf(state)),
  nodesOta: state.device.meshOta,
  isSwGroup: config.swGroup,
  nonlinearEffectSpeed: config.nonlinearEffectSpeed,
});
