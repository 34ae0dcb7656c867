import {placeOfNetwork} from '../../common/networkKey';
import type {ActionType} from '../actionTypes';
import type {InMesh} from '../changes';
import type {DeviceCase} from './context';
import {asRecord} from './input';

/**
 * Claims take their time: the server may have closed the mesh meanwhile, so that another one is current. `network` of the
 * data is the key of the mesh that the device was let into, and the change is made there; absent, it is the current one. When
 * that mesh is gone, nothing changes: the device must not stand in a mesh that it does not hear.
 */
export const inItsMesh =
  <T extends ActionType>(change: DeviceCase<T>): DeviceCase<T> =>
  (state, context) => {
    const {network, ...rest} = asRecord<InMesh>(context.data);
    const data = rest as typeof context.data;
    const place = network === undefined ? state.current : placeOfNetwork(state.ndata, network);
    if (place === state.current) return change(state, {...context, data});
    if (place < 0) return state;
    // Selections and the driver are for the current mesh.
    const {ndata, needSave, meshUnclaimed} = change(
      {...state, current: place},
      {...context, data, after: () => undefined},
    );
    return {...state, ndata, needSave, meshUnclaimed};
  };
