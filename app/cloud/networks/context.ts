import type {RootState} from '../../store/rootReducer';
import type {Actions} from '../actions';

/** What work on networks has around it. */
export interface NetworkContext {
  getState(): RootState;
  actions: Actions;
}
