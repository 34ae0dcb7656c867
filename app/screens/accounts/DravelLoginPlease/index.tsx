/*
 * The shared start page with the bus setting, connected to the shared state.
 */
import {homeStart, onBus} from '../shared/HomeStart';

export {mapStateToProps} from '../shared/HomeStart';

export const LayoutComponent = homeStart(onBus);
